import {saysGone} from '../is-it-a-ride/gone';
import {extractPhoneNumbers} from '../people-and-cars/phone-numbers';
import {normalizeRideText} from '../ride-text';
import {wholeWord} from '../words';
import {hasNarrowRideCue, isRideLike} from './ride-cues';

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
function propagateInlineWholeMessageTaken(offers: string[]): string[] {
  const taken = normalizeRideText(offers.at(-1) ?? '').match(WHOLE_MESSAGE_TAKEN)?.[0];
  if (!taken) return offers;
  return offers.map((offer, i) =>
    i === offers.length - 1 || saysGone(normalizeRideText(offer)) ? offer : `${offer} ${taken}`,
  );
}

/** "cuoc 2 chot xong" is about one offer, "cuoc 2 chot het" about all. */
const isTakenTrailer = ({ride}: Item) =>
  saysGone(ride) && !hasNarrowRideCue(ride) && (!NUMBERED_OFFER.test(ride) || ALL.test(ride));

const WHOLE_MESSAGE_TAKEN = wholeWord(
  ...['(?:da )?(?:chot|huy) (?:het|ca)', '(?:da )?nhan ca', 'da nhan het', 'nhan het roi', 'full het'],
  'het (?:cuoc|keo|chuyen)',
);

const NUMBERED_OFFER = /\b(?:cuoc|keo|chuyen|don) ?[1-9]\b/;
const ALL = /\b(?:ca|het)\b/;
