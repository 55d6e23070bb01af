import {lastOnly, remember} from '../../base/remember';
import {stripVietnameseDiacritics} from '../text/ride-text';
import type {GeoPlace} from './address-atlas';
import {normalizeVnGeoText, stripLeadingAdminWord} from './geo-text';
import {VN_GEO_ABBREVIATIONS} from './geo-words';

/** By folded name, the larger areas first. */
export type PlacesByKey = ReadonlyMap<string, readonly GeoPlace[]>;

/** The places that a few words of a text name: as they stand, else written out or without their administrative word. */
export const findNamedPlaces = (byKey: PlacesByKey, words: string): readonly GeoPlace[] =>
  byKey.get(words) ?? byKey.get(VN_GEO_ABBREVIATIONS.get(words) ?? stripLeadingAdminWord(words)) ?? [];

/** What a place is compared by; all but the name without their administrative word, empty where there is none. */
export const getPlaceKeys = remember(
  new WeakMap<GeoPlace, {name: string; bareName: string; district: string; province: string}>(),
  ({name, districtName = '', provinceName = ''}) => {
    const folded = normalizeVnGeoText(name);
    return {
      name: folded,
      bareName: stripLeadingAdminWord(folded),
      district: stripLeadingAdminWord(normalizeVnGeoText(districtName)),
      province: stripLeadingAdminWord(normalizeVnGeoText(provinceName)),
    };
  },
);

/** The first places that differ: of two with one name within some 4 km, only the first. */
export function dedupePlaces(places: Iterable<GeoPlace>, limit = Infinity): GeoPlace[] {
  const kept = new Map<string, GeoPlace>();
  for (const place of places) {
    if (kept.size >= limit) break;
    const spot = `${getPlaceKeys(place).name}@${Math.round(place.lat * 25)},${Math.round(place.lng * 25)}`;
    if (!kept.has(spot)) kept.set(spot, place);
  }
  return [...kept.values()];
}

export interface RatedPlace {
  place: GeoPlace;
  points: number;
}

/** The best first, of equally good ones the larger areas. */
export const pickBest = (rated: RatedPlace[], limit: number) =>
  dedupePlaces(
    rated.sort((a, b) => b.points - a.points || a.place.level - b.place.level).map(({place}) => place),
    limit,
  );

/** A place with all that it can be found by, folded. */
export interface FoldedPlace {
  place: GeoPlace;
  normName: string;
  normFull: string;
  aliases: readonly string[];
}

/** The aliases come folded, and the full name begins with the name. */
export function foldPlace(place: GeoPlace, aliases: readonly string[] = []): FoldedPlace {
  const name = stripVietnameseDiacritics(place.name);
  const {plain} = stripAreas(place.fullName.slice(place.name.length));
  return {place, normName: normalizeVnGeoText(name), normFull: normalizeVnGeoText(name + plain), aliases};
}

/** Taking off the accents is what costs, and the full names of all wards of a district end alike. */
const stripAreas = remember(lastOnly<string, {plain: string}>(), areas => ({plain: stripVietnameseDiacritics(areas)}));
