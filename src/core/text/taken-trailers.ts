import {isClosedByPoster} from './closing-words';
import {extractPhoneNumbers} from './phone-numbers';
import {hasNarrowRideCue, isRideLike} from './ride-cues';
import {normalizeRideText} from './ride-text';
import {notAfter, notBefore, wholeWord} from './words';

/** A line, a paragraph or a piece of one, trimmed and never empty, with its ride form. */
export interface Item {
  raw: string;
  ride: string;
}

/** Takes the closing lines off that say that the rides are gone. Thanks below them are dropped. */
export function peelTrailingTakenLines<T extends Item>(items: readonly T[]) {
  const bodyItems = [...items];
  const takenTrailers: string[] = [];
  for (let last = bodyItems.at(-1); last; last = bodyItems.at(-1)) {
    const before = bodyItems.at(-2);
    if (isTakenTrailer(last)) takenTrailers.unshift(last.raw);
    else if (!before || !isTakenTrailer(before) || isRideLike(last.ride) || extractPhoneNumbers(last.ride).length)
      break;
    bodyItems.pop();
  }
  return {bodyItems, takenTrailers};
}

/** Each offer ends with the closing lines, so that it is read as taken by itself. */
export const appendTakenTrailers = (offers: string[], trailers: readonly string[]) =>
  trailers.length > 0 ? offers.map(offer => [offer, ...trailers].join(' ')) : propagateInlineWholeMessageTaken(offers);

/** "... 3. hp ve hn 300k het cuoc": the last offer speaks for those before it. */
export function propagateInlineWholeMessageTaken(offers: string[]): string[] {
  const taken = normalizeRideText(offers.at(-1) ?? '').match(WHOLE_MESSAGE_TAKEN)?.[0];
  if (!taken) return offers;
  return offers.map((offer, i) =>
    i === offers.length - 1 || TAKEN.test(normalizeRideText(offer)) ? offer : `${offer} ${taken}`,
  );
}

/** Some ride is gone: this one, or another that the text speaks of. */
export const saysTaken = (ride: string) => TAKEN.test(ride) || isClosedByPoster(ride);

/** "cuoc 2 chot xong" is about one offer, "cuoc 2 chot het" about all. */
const isTakenTrailer = ({ride}: Item) =>
  saysTaken(ride) && !hasNarrowRideCue(ride) && (!NUMBERED_OFFER.test(ride) || ALL.test(ride));

/** Pattern source: some driver takes the ride; not who takes a parcel at its end, nor "bác nào có xe nhắn em". */
export const SOMEBODY_TAKES = `${notAfter('nao|ai', 'co (?:anh|bac|xe|tai|nguoi(?<!\\bgui\\b.{0,80})) nhan')}${notBefore('o|tai|hang|do|tan')}`;

const WHOLE_MESSAGE = [
  '(?:da )?(?:chot|huy) (?:het|ca)',
  '(?:da )?nhan ca',
  'da nhan het',
  'nhan het roi',
  'full het',
  'het (?:cuoc|keo|chuyen)',
];
const WHOLE_MESSAGE_TAKEN = wholeWord(...WHOLE_MESSAGE);

const TAKEN = wholeWord(
  ...WHOLE_MESSAGE,
  'het khach',
  'chot xong',
  'da chot roi',
  'chot (?:don|keo) roi',
  '(?:full|done|du xe|xong het|huy) roi',
  'done het',
  'da xong het',
  'co (?:xe|tai) roi',
  `da (?:co|du) (?:xe|tai${notBefore('khoan')})`,
  'kin xe',
  'xe da nhan',
  SOMEBODY_TAKES,
  '(?:khach|bao|da) huy',
  'huy (?:cuoc|chuyen|keo)',
);

const NUMBERED_OFFER = /\b(?:cuoc|keo|chuyen|don) ?[1-9]\b/;
const ALL = /\b(?:ca|het)\b/;
