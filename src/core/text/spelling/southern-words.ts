import {joinAccents, typedWord} from '../words';

/** An offer or talk, as typed, in the words that all readers know: half the country says "rước" for "đón". */
export const speakNorthern = (typed: string): string =>
  joinAccents(typed).replace(SOUTHERN, word => NORTHERN.get(word.toLowerCase()) ?? word);

/** Most of them are other words without their accents: "hong" is a name, "lien he" to call. */
const NORTHERN = new Map(
  'rước đón, ruoc don, hông không, hổng không, liền ngay, mơi mai, dìa về, dô vô, dzô vô, dzo vo'
    .split(', ')
    .map(pair => pair.split(' ') as [southern: string, northern: string]),
);
const SOUTHERN = typedWord(`(?:${[...NORTHERN.keys()].join('|')})`, 'giu');
