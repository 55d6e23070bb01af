/*
 * Measures how long it takes to read ride offers: finding places in the normalized texts, and
 * cutting and parsing whole posts. Recorded offers serve as ordinary input. Posts built from
 * awkward repeated pieces are set against an ordinary one of the same length, so that a cost
 * growing faster than the length shows.
 */
import {messages} from '../peers/messenger/group-messages.json';
import {getDefaultLocationDictionary} from '../src/core/places/location-dictionary';
import {splitTripMessage} from '../src/core/text/cutting/split-trip-message';
import {parseTripSegment} from '../src/core/text/parse-trip-segment';
import {extractLocationHits} from '../src/core/text/places/location-hits';
import {normalizeRideText} from '../src/core/text/ride-text';
import {type Comparison, makeHostile, renew} from './harness';

const POST_LENGTH = 9500; // Hardly more is read.

const dictionary = getDefaultLocationDictionary();
export const offers = messages.filter(({kind}) => kind === 'offer').map(({text}) => text);
const rideTexts = offers.map(normalizeRideText);
/**
 * The offers are joined by line breaks and cut at the limit, possibly in the middle of one.
 */
export const ordinaryPost = offers.join('\n').slice(0, POST_LENGTH);

const readPost = (post: string) => splitTripMessage(renew(post)).map(offer => parseTripSegment(offer, dictionary));

/**
 * Triples for makeHostile, which turns them into a text and a name for it.
 */
const hostilePosts = [
  [`hn - hp${' hn'.repeat(17)}:\n`, '5h 1k\n', ''], // Each line repeats the first one.
  ['hn hp 350', ' ++1', 'x'],
  ['', '350 ', 'x'],
  ['', '2ve ', ''],
  ['', 'hp ', ''],
  ['hn ', '-', ' hp'],
  ['hn', ' ', 'hp'],
  ['hn', '> ', 'hp'],
  ['', 'vé\n\n', ''],
  ['', '1h\n\n', ''],
  ['hn ', 'cuốc 1: ', 'x'],
  ['', 'huệ ', ''],
] as const;

export default [
  {
    what: 'find the places of all offers',
    run: () => rideTexts.map(text => extractLocationHits(text, dictionary)),
    against: 'indexOf for each alias',
    // Goes through the whole alias list for each text, so its cost is the number of texts times
    // that of aliases.
    other: () => rideTexts.map(text => dictionary.aliasIndex.filter(({alias}) => text.indexOf(alias) >= 0).length),
    atMost: 0.1,
  },
  ...hostilePosts.map(parts => {
    const {text, name} = makeHostile(parts, POST_LENGTH);
    return {
      what: `read ${name}`,
      run: () => readPost(text),
      against: 'an ordinary post of that length',
      other: () => readPost(ordinaryPost),
      atMost: 10,
    };
  }),
] satisfies Comparison[];
