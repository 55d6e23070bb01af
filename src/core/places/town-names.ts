import {searchOffer} from '../text/places/place-context';
import {leadsOn} from '../text/places/route-structure';
import {namesPlace} from '../text/places/spots';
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
  // Each town is measured against each place: an offer may name the same one a thousand times.
  const others = [...new Map(places.map(place => [place.locationId, place])).values()];
  return listTownNames(text, rawText, dictionary).flatMap(({namesakes, ...name}) => {
    const {locationId, name: spot} = chooseTown(namesakes, others, dictionary) ?? {};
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
export function findUnclearEnd(
  text: string,
  rawText: string,
  places: readonly Position[],
  dictionary: LocationDictionary,
): Town | undefined {
  const isApart = (one: Position, other: Position) =>
    one.endIndex <= other.startIndex || other.endIndex <= one.startIndex;
  const isLinked = (name: Position, place: Position) => {
    const gap = text.slice(Math.min(name.endIndex, place.endIndex), Math.max(name.startIndex, place.startIndex));
    return SHORT_GAP.test(gap) && (leadsOn(gap) || OTHER_CUES.test(gap));
  };
  const names = listTownNames(text, rawText, dictionary).filter(name => places.every(place => isApart(name, place)));
  const isEnd = (name: TownName) =>
    places.some(place => isLinked(name, place)) && namesPlace(searchOffer(text, rawText), name); // Not "anh Hùng Vương"
  return names.find(isEnd)?.namesakes[0];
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
    const blanks = [-1]; // One before each word, and one behind the last.
    for (let at = phrase.indexOf(' '); at > 0; at = phrase.indexOf(' ', at + 1)) blanks.push(at);
    const count = blanks.push(phrase.length) - 1;
    if (count === 1 && isPlain) continue; // "thang" is "tháng" rather than "Thắng".
    if (count > 2 && getNamedSpots().has(phrase)) continue; // "Tôn Đức Thắng" is a street, and no Đức Thắng.
    const lookFor = (first: number, length: number) => {
      const start = (blanks[first] ?? 0) + 1;
      look(phrase.slice(start, blanks[first + length]), index + start);
    };
    for (const length of count > 2 ? [3, 2] : [count]) {
      lookFor(count - length, length);
      if (count > length) lookFor(0, length);
    }
  }
  return found;
}

/** Words that part a place from what else an offer tells. */
const PARTING = 've|di|len|xuong|ra|vao|sang|toi|den|don|khach|xe|nguoi|ghep';
const WORD = `(?!(?:${PARTING})\\b)[a-z]+`;
const PHRASE = new RegExp(`\\b${WORD}(?: ${WORD})*\\b`, 'g');
