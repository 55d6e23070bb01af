import {leadsOn} from '../text/places/route-structure';
import {isTypedAs, TYPED_ACCENT} from '../text/spelling/typed-accents';
import {findAll, joinAccents} from '../text/words';
import type {AliasOccurrence} from './alias-trie';
import type {LocationDictionary} from './location-dictionary';
import {getNamedSpots} from './more-names';
import {chooseTown, findTowns, type Town} from './towns';

/**
 * "Thất Khê về Hà Nội": where the places of the dictionary don't tell both ends of a ride, all towns and villages of the
 * country count, if only one can be meant. Takes a ride form and the offer as typed; of names that overlap the first is
 * the likeliest.
 */
export function findTownNames(
  text: string,
  rawText: string,
  places: readonly AliasOccurrence[],
  dictionary: LocationDictionary,
): AliasOccurrence[] {
  if (rawText === '' || !mayLackEnd(text, places, dictionary)) return [];
  return listTownNames(text, rawText, dictionary).flatMap(({namesakes, ...name}) => {
    const {locationId, name: spot} = chooseTown(namesakes, places, dictionary) ?? {};
    return locationId ? {...name, locationId, spot} : [];
  });
}

/** Mostly two towns are told, and there is nothing to look for. */
function mayLackEnd(text: string, places: readonly AliasOccurrence[], {byId}: LocationDictionary): boolean {
  const towns = new Set(places.map(({locationId}) => byId.get(locationId)?.parentId ?? locationId));
  return towns.size === 1 || (towns.size === 0 && /\d/.test(text));
}

/**
 * "Nội Bài về Bắc Kạn", "Tân Thanh về Hà Nội": the end of a ride whose province the dictionary lacks, or that shares its name
 * with many others. It must stand right where the way leads to the places that are known, or from them.
 */
export function nameUnclearEnd(
  text: string,
  rawText: string,
  places: readonly Position[],
  dictionary: LocationDictionary,
): string | undefined {
  const isApart = (one: Position, other: Position) =>
    one.endIndex <= other.startIndex || other.endIndex <= one.startIndex;
  const isLinked = (name: Position, place: Position) => {
    const gap = text.slice(Math.min(name.endIndex, place.endIndex), Math.max(name.startIndex, place.startIndex));
    return SHORT_GAP.test(gap) && (leadsOn(gap) || OTHER_CUES.test(gap));
  };
  const names = listTownNames(text, rawText, dictionary).filter(name => places.every(place => isApart(name, place)));
  return names.find(name => places.some(place => isLinked(name, place)))?.namesakes[0]?.name;
}

const SHORT_GAP = /^[^,.;]{1,16}$/;
const OTHER_CUES = /\b(?:tra|tu)\b/;

type Position = Pick<AliasOccurrence, 'startIndex' | 'endIndex'>;

interface TownName extends Pick<AliasOccurrence, 'alias' | 'startIndex' | 'endIndex'> {
  /** All that may be meant. */
  namesakes: readonly Town[];
}

/** Most are called like people or everyday words, so they must stand first or last between the words that tell the way. */
function listTownNames(text: string, rawText: string, dictionary: LocationDictionary): TownName[] {
  const isPlain = !TYPED_ACCENT.test(joinAccents(rawText));
  const found: TownName[] = [];
  const look = (alias: string, startIndex: number) => {
    const towns = findTowns(alias, dictionary);
    if (towns.length === 0 || (isPlain && getNamedSpots().get(alias)?.needsAccents)) return;
    const namesakes = isPlain ? towns : towns.filter(({name}) => isTypedAs(name, rawText, false));
    if (namesakes.length > 0) found.push({alias, startIndex, endIndex: startIndex + alias.length, namesakes});
  };
  for (const {0: phrase, index} of findAll(PHRASE, text)) {
    if (isPlain && !phrase.includes(' ')) continue; // "thang" is "tháng" rather than "Thắng".
    const [last2, last3] = [lastWords(phrase, 2), lastWords(phrase, 3)];
    const end = index + phrase.length;
    if (last3 !== last2) {
      look(last3, end - last3.length);
      if (last3 !== phrase) look(firstWords(phrase, 3), index);
    }
    look(last2, end - last2.length);
    if (last2 !== phrase) look(firstWords(phrase, 2), index);
  }
  return found;
}

/** Words that part a place from what else an offer tells. */
const PARTING = 've|di|len|xuong|ra|vao|sang|toi|den|don|khach|xe|nguoi|ghep';
const WORD = `(?!(?:${PARTING})\\b)[a-z]+`;
const PHRASE = new RegExp(`\\b${WORD}(?: ${WORD})*\\b`, 'g');

function firstWords(phrase: string, count: number): string {
  let end = -1;
  for (let left = count; left > 0; left--) {
    end = phrase.indexOf(' ', end + 1);
    if (end < 0) return phrase;
  }
  return phrase.slice(0, end);
}

function lastWords(phrase: string, count: number): string {
  let start = phrase.length;
  for (let left = count; left > 0; left--) {
    start = phrase.lastIndexOf(' ', start - 1);
    if (start < 0) return phrase;
  }
  return phrase.slice(start + 1);
}
