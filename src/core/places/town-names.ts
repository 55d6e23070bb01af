import {isTypedAs, TYPED_ACCENT} from '../text/spelling/typed-accents';
import {findAll, joinAccents} from '../text/words';
import type {AliasOccurrence} from './alias-trie';
import type {LocationDictionary} from './location-dictionary';
import {getNamedSpots} from './more-names';
import {chooseTown, findTowns} from './towns';

/**
 * "Thất Khê về Hà Nội": where the places of the dictionary don't tell both ends of a ride, all towns and villages of the
 * country count. Most are called like people or everyday words, so they must stand first or last between the words that
 * tell the way. Takes a ride form and the offer as typed; of names that overlap the first is the likeliest.
 */
export function findTownNames(
  text: string,
  rawText: string,
  places: readonly AliasOccurrence[],
  dictionary: LocationDictionary,
): AliasOccurrence[] {
  if (rawText === '' || !mayLackEnd(text, places, dictionary)) return [];
  const isPlain = !TYPED_ACCENT.test(joinAccents(rawText));
  const found: AliasOccurrence[] = [];
  const look = (alias: string, startIndex: number) => {
    const namesakes = findTowns(alias, dictionary);
    if (namesakes.length === 0 || (isPlain && getNamedSpots().get(alias)?.needsAccents)) return;
    const typed = isPlain ? namesakes : namesakes.filter(({name}) => isTypedAs(name, rawText, false));
    const {locationId, name: spot} = chooseTown(typed, places, dictionary) ?? {};
    if (locationId) found.push({alias, locationId, spot, startIndex, endIndex: startIndex + alias.length});
  };
  for (const {0: phrase, index} of findAll(PHRASE, text)) {
    const words = phrase.split(' ');
    if (words.length === 1 && isPlain) continue; // "thang" is "tháng" rather than "Thắng".
    for (const length of words.length > 2 ? [3, 2] : [2]) {
      const last = words.slice(-length).join(' ');
      look(last, index + phrase.length - last.length);
      look(words.slice(0, length).join(' '), index);
    }
  }
  return found;
}

/** Words that part a place from what else an offer tells. */
const PARTING = 've|di|len|xuong|ra|vao|sang|toi|den|don|khach|xe|nguoi|ghep';
const WORD = `(?!(?:${PARTING})\\b)[a-z]+`;
const PHRASE = new RegExp(`\\b${WORD}(?: ${WORD})*\\b`, 'g');

/** Mostly two towns are told, and there is nothing to look for. */
function mayLackEnd(text: string, places: readonly AliasOccurrence[], {byId}: LocationDictionary): boolean {
  const towns = new Set(places.map(({locationId}) => byId.get(locationId)?.parentId ?? locationId));
  return towns.size === 1 || (towns.size === 0 && /\d/.test(text));
}
