import {GROUPED, HUNDREDS, MILLIONS, THOUSANDS} from '../money/price-forms';
import {ADDRESS_WORDS, NUMBERED_NAMES, outsidePlaceNames} from '../places/address-words';
import {rewriteOnce} from '../ride-text';
import {type Replacements, replaceTyped} from '../spelling/typed-accents';
import {anyOf, endsWith, findAll, joinAccents, LETTER, textBefore, typedWord} from '../words';

/** The offer counts its passengers in tickets: "2 vé". */
export function detectVePassengerToken(text: string, rawText?: string): boolean {
  if (rawText === undefined) return hasTicket(text);
  if (!DIGIT_AND_V.test(rawText)) return false;
  const raw = joinAccents(rawText);
  return raw.search(TYPED_TICKET) >= 0 || hasTicket(rewriteOnce(raw.replace(TYPED_DIRECTION, `$1${MARKED_VE}`)));
}

/**
 * Whether the digit and "ve" from start to end of a ride form are a ticket ("vé") and not a direction ("về"): no address
 * stands before them, and a way is told behind them. Who asks for many of one text finds its last cue once.
 */
export const isQualifiedUnaccentedVeMatch = (
  text: string,
  start: number,
  end: number,
  lastCue = findLastRouteCue(text),
): boolean => lastCue >= end && !NUMBERED_PLACE.test(textBefore(text, start, 24));

/** Overwrites seats ("ghế") and tickets ("vé") of equal length, so that "ghe" is left as a stop and "ve" as a direction. */
export function maskSeatGheForWaypoints(text: string, rawText?: string): string {
  if (!GHE_OR_TICKET.test(text)) return text;
  const typed = replaceTyped(text, rawText, SEATS_AND_TICKETS);
  // Differs from `typed` where the raw text says "về" or "ghé": these stay, whatever stands around them.
  const kept = replaceTyped(typed, rawText, WAYS_AND_STOPS);
  const lastCue = findLastRouteCue(typed);
  return typed
    .replace(TICKETS, (ticket, at: number) =>
      kept.startsWith(ticket, at) && isQualifiedUnaccentedVeMatch(typed, at, at + ticket.length, lastCue)
        ? ticket.slice(0, -2) + MARKED_VE
        : ticket,
    )
    .replace(COUNTED_SEATS, `$1${MARKED_GHE}`)
    .replace(OFFERED_SEATS, `$1${MARKED_GHE}`)
    .replace(DESCRIBED_SEATS, (ghe, at: number) => (kept.startsWith(ghe, at) ? MARKED_GHE : ghe));
}

function hasTicket(text: string): boolean {
  const tickets = findAll(TICKETS, text);
  if (!tickets.length) return false;
  const lastCue = findLastRouteCue(text);
  return tickets.some(({index, 0: ticket}) =>
    isQualifiedUnaccentedVeMatch(text, index, index + ticket.length, lastCue),
  );
}

function findLastRouteCue(text: string): number {
  let last = -1;
  for (const {index} of findAll(ROUTE_CUES, text)) last = index;
  return last;
}

/** As long as the words they stand for. */
const MARKED_GHE = 'xgh';
const MARKED_VE = 'xv';

const TICKETS = /(?<![a-z\d.,])[1-4] *ve\b/g;
const GHE_OR_TICKET = /ghe\b(?<![a-z_]ghe)|ve\b(?<=\d *ve)/;
const DIGIT_AND_V = /[1-4]\s*v/i;

const typedAfterDigit = (word: string) => new RegExp(`(?<![${LETTER}\\d.,])([1-4]\\s*)${word}(?!${LETTER})`, 'giu');
const TYPED_TICKET = typedAfterDigit('vé');
const TYPED_DIRECTION = typedAfterDigit('v[èềẻẽẹêểễệ]');
const SEATS_AND_TICKETS: Replacements = [
  [typedWord('gh[ếềểễệ]', 'giu'), MARKED_GHE],
  [TYPED_TICKET, `$1${MARKED_VE}`],
];
const WAYS_AND_STOPS: Replacements = [
  [TYPED_DIRECTION, `$1${MARKED_VE}`],
  [typedWord('ghé', 'giu'), MARKED_GHE],
];

const NUMBERED_PLACE = endsWith(
  outsidePlaceNames(
    ...ADDRESS_WORDS,
    ...'ga sanh cs kcn vd ql tl dt ct tuyen xe ben tram chot ca ngay thang thu tuan vien bv'.split(' '),
  ),
  ...NUMBERED_NAMES,
);

const ROUTE_CUES =
  /->|[a-z\d](?= *- *[a-z])|\b(?:ve|len|xuong|sang|di(?! +(?:ngay|luon|chung|kem|cung|duoc|nua|ve|lai)\b))\b/g;

const COUNTED_SEATS = /(\b\d{1,2} *)ghe\b/g;
const OFFERED_SEATS =
  /(\b(?:con|dat|ghep|bao|het|kin|full|trong|gia|moi|mot|hai|ba|bon) +)ghe\b(?! +(?:qua|them|don|tra|bat|vao)\b)/g;

/** "ghe sau", "ghe 300k": also the beginnings of longer words count. */
const DESCRIBED_SEATS = new RegExp(
  '\\bghe(?= +(?:trong|dau|sau|truoc|phu|ngoi|di|ve|len|xuong|sang|ra|le|ghep|rieng|' +
    `${anyOf([THOUSANDS, MILLIONS, HUNDREDS, GROUPED])}\\b))`,
  'g',
);
