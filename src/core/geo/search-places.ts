/*
 * Ranks places for a name that is still being typed. What the atlas makes of the text as it stands
 * gets the most points; places and then landmarks whose names match in part are added only while
 * the limit is not reached. All end up in one rated list, which pickBest sorts, rids of repeats
 * and cuts. Landmarks are folded on first use and kept for later calls.
 */
import type {GeoPlace, PlaceQuery, VnOldAddressAtlas} from './address-atlas';
import {haversineApproxKm} from './geo-math';
import {normalizeVnGeoText, stripLeadingAdminWord} from './geo-text';
import {getVnFolkLandmarks} from './landmarks';
import {type FoldedPlace, foldPlace, pickBest, type RatedPlace} from './place-keys';

/** What the text means as it stands; then, while there is room, places that it may become, and curated landmarks. */
export function searchPlaces(
  atlas: Pick<VnOldAddressAtlas, 'resolveCandidates'>,
  all: readonly FoldedPlace[],
  text: string,
  {limit: asked = 12, nearPoint}: PlaceQuery = {},
): GeoPlace[] {
  const typed = normalizeVnGeoText(text);
  if (typed.length < 2) return [];
  const bare = stripLeadingAdminWord(typed);
  const limit = Math.max(1, asked);

  const meant = atlas.resolveCandidates(text, {limit, nearPoint});
  // At the default limit of 12 the last of these has 500 - 55 = 445 points, still above the 310 of
  // a landmark's exact name.
  const found: RatedPlace[] = meant.map((place, rank) => ({place, points: 500 - 5 * rank}));
  const known = new Set(meant);
  const fillUp = (places: readonly FoldedPlace[], rate: (folded: FoldedPlace) => number) => {
    // Tested once per pass and not per place: a pass that starts adds all its matches, so that the
    // best of them win and not the first.
    if (found.length >= limit) return;
    for (const folded of places) {
      const {place} = folded;
      const points = known.has(place) ? 0 : rate(folded);
      if (points === 0) continue;
      const distance = nearPoint ? haversineApproxKm(nearPoint, place) : 0;
      // Distance costs a point per 10 km, at most 35: a place 120 km away loses 12.
      found.push({place, points: points - Math.min(35, 0.1 * distance)});
    }
  };
  fillUp(all, ({place, normName, normFull}) => {
    if (normName.startsWith(bare) || normName.startsWith(typed)) return 180 + BY_LEVEL[place.level];
    // The full name begins with the name, so this is for text that has run on into the district or
    // province.
    if (normFull.startsWith(typed)) return 160 + BY_LEVEL[place.level];
    return normName.includes(bare) || normFull.includes(typed) ? 120 + BY_LEVEL[place.level] : 0;
  });
  fillUp(getFoldedLandmarks(), ({normName, normFull, aliases}) => {
    const names = [normName, ...aliases];
    if (names.includes(typed) || names.includes(bare)) return 310;
    if (names.some(one => one.startsWith(bare))) return 175;
    return [normFull, ...aliases].some(one => one.includes(bare)) ? 115 : 0;
  });
  return pickBest(found, limit);
}

const BY_LEVEL = [35, 30, 20, 0] as const;

let landmarks: readonly FoldedPlace[] | undefined;

function getFoldedLandmarks(): readonly FoldedPlace[] {
  landmarks ??= getVnFolkLandmarks().map(({id, name, contextName, lat, lng, aliases}) => {
    const areas = contextName?.split(',').map(area => area.trim()) ?? [];
    // A single area is taken for the province; a district is set only where at least two are
    // given.
    const [districtName, provinceName] = [areas.length > 1 && areas[0], areas.at(-1)];
    const place: GeoPlace = {
      id,
      name,
      fullName: [name, ...areas].join(', '),
      ...(districtName && {districtName}),
      ...(provinceName && {provinceName}),
      level: 0,
      precision: 'poi',
      lat,
      lng,
    };
    return foldPlace(place, aliases.map(normalizeVnGeoText));
  });
  return landmarks;
}
