import {getDefaultLocationDictionary, type LocationDictionary} from '../places/location-dictionary';

/** An end of a filter that names no place. */
export const ANY_PLACE_LABEL = 'mọi nơi';

/** An end of an offer that was not understood. */
export const UNKNOWN_PLACE_LABEL = 'chưa rõ';

/** A place that the dictionary lacks is told by its id: "Ben Tre" for "ben_tre". */
export function formatLocationLabel(id: string | null, dictionary: LocationDictionary): string {
  if (!id) return UNKNOWN_PLACE_LABEL;
  return dictionary.byId.get(id)?.name || spellOut(id);
}

const spellOut = (id: string) =>
  id
    .split('_')
    .filter(Boolean)
    .map(word => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ');

/** For sentences that do without a place where none is known. */
export const namePlace = (id: string | null) => id && formatLocationLabel(id, getDefaultLocationDictionary());

export const formatLocationList = (ids: readonly string[], dictionary: LocationDictionary) =>
  ids.map(id => formatLocationLabel(id, dictionary)).join(' / ') || ANY_PLACE_LABEL;
