import {remember} from '../../base/remember';
import type {GeoPlace, PlaceQuery} from './address-atlas';
import {haversineApproxKm} from './geo-math';
import {normalizeVnGeoText, stripLeadingAdminWord} from './geo-text';
import {CONTEXT_VN_ABBREVIATIONS, VN_GEO_ABBREVIATIONS, VN_GEO_STOP_WORDS} from './geo-words';
import {findNamedPlaces, getPlaceKeys, type PlacesByKey, pickBest} from './place-keys';

/**
 * Whole phrases that are a name come first, unless words of the phrase name a place and others its district or
 * province: then only such places count.
 */
export function resolveCandidates(
  byKey: PlacesByKey,
  text: string,
  {limit = 20, nearPoint}: PlaceQuery = {},
): GeoPlace[] {
  const phrase = normalizeVnGeoText(text);
  if (phrase.length < 2) return [];
  const scores = new Map<GeoPlace, number>();
  const score = (place: GeoPlace, points: number) => {
    if (points > (scores.get(place) ?? 0)) scores.set(place, points);
  };
  for (const key of new Set([phrase, stripLeadingAdminWord(phrase)])) {
    for (const place of byKey.get(key) ?? []) score(place, EXACT[place.level]);
  }

  const words = phrase.split(' ');
  const standsBeside = createContext(words);
  let hasContext = false;
  for (let length = Math.min(4, words.length); length > 0; length--) {
    for (let start = 0; start + length <= words.length; start++) {
      const window = words.slice(start, start + length).join(' ');
      if (window.length < 2 || VN_GEO_STOP_WORDS.has(window)) continue;
      for (const place of findNamedPlaces(byKey, window)) {
        const {district, province} = getPlaceKeys(place);
        const isNamed = (area: string) => area !== '' && area !== window && standsBeside(area, start, start + length);
        const context = (isNamed(district) ? 140 : 0) + (isNamed(province) ? 110 : 0);
        if (context > 0) {
          hasContext = true;
          score(place, 100 + context + 18 * length + IN_CONTEXT[place.level]);
        } else if (length > 1 && scores.size === 0) {
          score(place, ALONE[place.level] + 8 * length);
        }
      }
    }
  }

  const rated = [...scores]
    .filter(([, points]) => !hasContext || points >= 200)
    .map(([place, points]) => ({
      place,
      points: points - (nearPoint ? Math.min(45, 0.15 * haversineApproxKm(nearPoint, place)) : 0),
    }));
  return pickBest(rated, Math.max(1, limit));
}

/** By level. */
const EXACT = [120, 115, 108, 96] as const;
const IN_CONTEXT = [10, 10, 18, 24] as const;
const ALONE = [85, 80, 75, 62] as const;

/**
 * Tells whether a name stands in the words around some of them, these with all that they may be short for. A phrase
 * may repeat one name a thousand times, so each name is looked for once and not around each of its windows.
 */
function createContext(words: readonly string[]) {
  const starts: number[] = [];
  let text = ' ';
  for (const word of words) {
    starts.push(text.length);
    text += `${CONTEXT_VN_ABBREVIATIONS.get(word) ?? VN_GEO_ABBREVIATIONS.get(word) ?? word} `;
  }
  const find = remember(new Map<string, {phrase: string; first: number; last: number}>(), name => {
    const phrase = ` ${name} `;
    return {phrase, first: text.indexOf(phrase), last: text.lastIndexOf(phrase)};
  });
  return (name: string, start: number, end: number): boolean => {
    const {phrase, first, last} = find(name);
    const [before, behind] = [starts[start] ?? 0, starts[end] ?? text.length];
    if ((first >= 0 && first + phrase.length <= before) || last >= behind - 1) return true;
    const seam = text.slice(Math.max(0, before - phrase.length), before) + text.slice(behind, behind + phrase.length);
    return seam.includes(phrase);
  };
}
