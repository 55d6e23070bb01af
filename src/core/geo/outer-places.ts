import type {GeoPlace, VnOldAddressAtlas} from './address-atlas';
import {
  type CompiledCorridorPlaceIndex,
  findCorridorIndexedPlacesInSpan,
  GENERIC_PLACE_NAMES,
} from './corridor-place-index';
import {normalizeVnGeoText} from './geo-text';
import {getPlaceKeys} from './place-keys';

/** What the first and the last place name of a text may mean, for offers whose two sides cannot be told apart. */
export function findOuterPlaces(
  text: string,
  atlas: VnOldAddressAtlas,
  index: CompiledCorridorPlaceIndex,
): [first: GeoPlace[], last: GeoPlace[]] {
  const areaNames = new Set(Array.from(normalizeVnGeoText(text).matchAll(GENERIC_AREA), ([, name]) => name));
  const isMeant = (place: GeoPlace) => {
    const {name} = getPlaceKeys(place);
    return place.precision === 'province' || !GENERIC_PLACE_NAMES.has(name) || areaNames.has(name);
  };
  const listed = atlas.findPlacesInSpan(text).flatMap(span => {
    const candidates = span.candidates.filter(isMeant);
    return candidates.length > 0 ? {...span, candidates} : [];
  });

  const names: {endIdx: number; places: Set<GeoPlace>}[] = [];
  const spans = [...findCorridorIndexedPlacesInSpan(text, index, false), ...listed];
  for (const {startIdx, endIdx, candidates} of spans.sort((a, b) => a.startIdx - b.startIdx)) {
    const last = names.at(-1);
    if (last && startIdx < last.endIdx) {
      last.endIdx = Math.max(last.endIdx, endIdx);
      for (const place of candidates) last.places.add(place);
    } else {
      names.push({endIdx, places: new Set(candidates)});
    }
  }
  const [first, ...others] = names;
  return [[...(first?.places ?? [])], [...(others.at(-1)?.places ?? [])]];
}

/** "binh minh" is a road in every town, "xa binh minh" is a place. */
const GENERIC_AREA = new RegExp(
  `\\b(?:xa|phuong|thi tran|huyen|quan|duong|pho) (?=(${[...GENERIC_PLACE_NAMES].join('|')})\\b)`,
  'g',
);
