import {remember} from '../../base/remember';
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

/** A place with all that it can be found by, folded. */
export interface FoldedPlace {
  place: GeoPlace;
  name: string;
  fullName: string;
  aliases: readonly string[];
}

/** The aliases are folded already. */
export function foldPlace(place: GeoPlace, aliases: readonly string[] = NONE): FoldedPlace {
  const plainName = stripVietnameseDiacritics(place.name);
  const plainAreas = getPlainAreas(place.fullName.slice(place.name.length));
  return {
    place,
    name: normalizeVnGeoText(plainName),
    fullName: normalizeVnGeoText(plainName + plainAreas),
    aliases,
  };
}

const NONE: readonly string[] = [];

/** Taking off accents is what costs, and all wards of a district end alike. */
const plainAreasByName = new Map<string, string>();
function getPlainAreas(areas: string): string {
  const plain = plainAreasByName.get(areas) ?? stripVietnameseDiacritics(areas);
  plainAreasByName.set(areas, plain);
  return plain;
}
