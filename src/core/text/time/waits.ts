import {rewriteHalfHours} from '../ride-text';
import {type Replacements, replaceTyped} from '../spelling/typed-accents';
import {DAY_PERIODS, decimal, endsWithSpaced, findAll, joinAccents, MINUTE_UNIT, textBefore, typedWord} from '../words';

/** A phrase that says how long to wait. Its numbers are no departure times. */
export interface WaitSpan {
  start: number;
  /** Just past the last character. */
  end: number;
}

/** Finds every "cho 2 tieng" and "doi 30p"; the hours are those of the first that can be meant. */
export function collectWaitDurationSpans(text: string, rawText?: string) {
  const waitSpans: WaitSpan[] = [];
  let waitHours: number | null = null;
  if (!ANY_WAIT.test(text)) return {waitSpans, waitHours};

  const masked = maskNonWaitChoDoiTokens(text, rawText);
  const saysWait = rawText !== undefined && WAIT_WORD.test(joinAccents(rawText));
  for (const [pattern, readHours] of FORMS) {
    for (const match of findAll(pattern, masked)) {
      const hours = readHours(match, saysWait);
      if (hours === null) continue;
      waitSpans.push({start: match.index, end: match.index + match[0].length});
      if (hours > 0 && hours <= 24) waitHours ??= Math.round(hours * 100) / 100;
    }
  }
  return {waitSpans, waitHours};
}

export const extractWaitHours = (text: string, rawText?: string) =>
  collectWaitDurationSpans(rewriteHalfHours(text), rawText).waitHours;

/** Without accents "chỗ" (seat) and "đổi" (change) look like "chờ" and "đợi" (wait): takes them out by the raw text. */
export const maskNonWaitChoDoiTokens = (text: string, rawText?: string) => replaceTyped(text, rawText, NO_WAITS);

const NO_WAITS: Replacements = [
  [typedWord('ch[ỗổởợớóòỏõọôốồộ]', 'giu'), 'xch'],
  [typedWord('đ[ổốồộòóỏõọôờớởỡ]i', 'giu'), 'xdi'],
];
const WAIT_WORD = typedWord('(?:chờ|đợi)');

const WAIT = '\\b(doi|cho) +(?:(?:khach|them|tam|khoang|toi da) +)?';
/** Hardly any offer holds one, and all that follows is dear. */
const ANY_WAIT = new RegExp(`${WAIT}\\d`);
const HOURS = '(\\d{1,2}(?:[.,]\\d)?)';
/** "cho 7h30 toi" names a clock time. */
const REST_OF_CLOCK_TIME = `(?:(?:\\d| *\\d{2})(?: *${MINUTE_UNIT})?)? *(?:${DAY_PERIODS})\\b`;
/** "cho 2h 4 khach" and "cho 2h 2 chieu" name no minutes. */
const COUNTED = '(?<= \\d{1,2}) *(?:khach|nguoi|ghe|cho|chieu)\\b';

/** A word before "cho" that makes it a seat: "4 cho", "bao cho". */
const SEAT_BEFORE = endsWithSpaced('\\d{1,2}', ...'bao ngoi het du them con dat can tim thue loai xe'.split(' '));
const isSeat = ({1: word, index, input}: RegExpExecArray, saysWait: boolean) =>
  word === 'cho' && !saysWait && SEAT_BEFORE.test(textBefore(input, index, 16));

/** The hours of a phrase; null where it is no wait. */
type ReadHours = (match: RegExpExecArray, saysWait: boolean) => number | null;

const FORMS: readonly (readonly [RegExp, ReadHours])[] = [
  [
    new RegExp(`${WAIT}${HOURS} *tieng(?: *(ruoi))?\\b`, 'g'),
    ([, , hours = '', half]) => decimal(hours) + (half ? 0.5 : 0),
  ],
  [
    new RegExp(
      `${WAIT}${HOURS} *[hg](?!${REST_OF_CLOCK_TIME})(?: *(\\d{1,2})(?!${COUNTED})(?: *${MINUTE_UNIT})?)?\\b`,
      'g',
    ),
    (match, saysWait) => {
      const [, word, digits = '', extra = '0'] = match;
      const minutes = /\D/.test(digits) ? 0 : Number(extra);
      const hours = decimal(digits) + minutes / 60;
      if (isSeat(match, saysWait) || decimal(digits) === 0 || minutes > 59) return null;
      return word === 'cho' && hours > 12 && !saysWait ? null : hours;
    },
  ],
  [
    new RegExp(`${WAIT}(\\d{1,3}) *${MINUTE_UNIT}\\b`, 'g'),
    (match, saysWait) => {
      const minutes = Number(match[2]);
      return isSeat(match, saysWait) || minutes === 0 || minutes > 720 ? null : minutes / 60;
    },
  ],
];
