import {getDefaultLocationDictionary} from '../places/location-dictionary';
import {findDistrictOf, findSpot} from '../places/more-names';
import {stripVietnameseDiacritics} from '../text/ride-text';
import type {GeoPlace, PlacePrecision, VnOldAddressAtlas} from './address-atlas';
import {type AreaKeys, getAreaKeys, getProvinceNameSet, hasWholeWordPhrase, normalizeDistrictKey} from './admin-keys';
import {type CompiledCorridorPlaceIndex, findCorridorIndexedPlacesInSpan} from './corridor-place-index';
import {normalizeVnGeoText} from './geo-text';
import {VN_GEO_ABBREVIATIONS} from './geo-words';
import {getPlaceKeys} from './place-keys';
import {tellsWhere} from './place-spans';

/** All that one side of an offer may mean: as the road knows the name, else the atlas, else the parser of the offer. */
export function resolvePlaceCandidatesForSide(
  explicitText: string | null,
  parsedId: string,
  phrase: string | null,
  atlas: VnOldAddressAtlas,
  index: CompiledCorridorPlaceIndex,
): GeoPlace[] {
  const texts = [explicitText, phrase].flatMap(text => text?.trim() || []);
  const [sideText = ''] = texts;
  const scope = extractExplicitSideScope(sideText, parsedId, atlas);
  const narrow = (places: Iterable<GeoPlace>) => filterCandidatesByScope([...new Set(places)], scope);

  const onRoad = findCorridorIndexedPlacesInSpan(sideText, index, true).flatMap(span => span.candidates);
  const pinned = onRoad.filter(({id}) => index.kindById.get(id) === 'custom');
  const meant = pinned.length > 0 ? findMeantPins(pinned, sideText, atlas) : [];
  if (meant.length > 0) return meant;

  const inTown = findInTown(sideText, onRoad, atlas);
  if (inTown.length > 0) return inTown;

  let found = narrow(onRoad);
  for (const text of texts) {
    if (found.length === 0) found = narrow(atlas.resolveCandidates(text, {limit: 16}));
  }
  if (found.length === 0 && phrase) {
    found = pickMostSpecific(atlas.findPlacesInSpan(phrase).map(span => narrow(span.candidates)));
  }

  const parsed = scope.parsedFallbackPlace;
  const isNamesake = (place: GeoPlace) =>
    parsed !== null && getAreaKeys(place).district !== getAreaKeys(parsed).district;
  const isKnown = parsed?.precision === 'district' && texts.some(text => findSpot(text)?.locationId === parsedId);
  if (isKnown && found.every(isNamesake)) return [parsed]; // "Văn Phú" is an estate in Hà Đông, and a village elsewhere.
  const isProvinceOnly = found.every(({precision}) => precision === 'province');
  if (parsed && (found.length === 0 || (isProvinceOnly && parsed.precision === 'poi')) && mayLieIn(parsed, scope)) {
    return [parsed];
  }
  const entry = getDefaultLocationDictionary().byId.get(parsedId);
  return found.length === 0 && entry ? narrow(atlas.resolveCandidates(entry.name, {limit: 12})) : found;
}

/**
 * Of the places that a spot of a city may be, those in its district, else the district. The atlas knows Phú Mỹ Hưng only as
 * a village, far from the estate in Quận 7.
 */
export function settleInDistrict(
  places: GeoPlace[],
  spot: string,
  cityId: string,
  atlas: VnOldAddressAtlas,
  index?: CompiledCorridorPlaceIndex,
): GeoPlace[] {
  const district = findDistrictOf(stripVietnameseDiacritics(spot), cityId);
  if (!district) return places;
  const districts = [district, findDistrictOf(district, cityId) ?? district].map(normalizeDistrictKey); // Quận 2 is in Thủ Đức now.
  const isThere = (place: GeoPlace) =>
    index?.kindById.get(place.id) === 'custom' ||
    (place.level === 2 && place.name === spot) ||
    districts.includes(getAreaKeys(place).district);
  const inside = places.filter(isThere);
  if (inside.length > 0) return inside;
  const city = getDefaultLocationDictionary().byId.get(cityId)?.name;
  const namesakes = atlas.resolveCandidates(`${district}, ${city}`, {limit: 12}).filter(isThere);
  const around = namesakes.find(({level}) => level === 2) ?? namesakes[0];
  return around ? [around] : places;
}

/** "pham ngu lao hai duong": a street that the atlas does not know in that town lies there all the same. */
function findInTown(text: string, onRoad: readonly GeoPlace[], atlas: VnOldAddressAtlas): GeoPlace[] {
  const [street, town] = atlas.findPlacesInSpan(text).slice(-2);
  if (!street || street.endIdx !== town?.startIdx || tellsWhere(street)) return [];
  const towns = town.candidates.filter(({level}) => level === 1 || level === 2);
  const areas = towns.map(getAreaKeys);
  const streets = onRoad.filter(place => {
    const {province, district} = getAreaKeys(place);
    return areas.some(one => (one.district ? one.district === district : one.province === province));
  });
  return streets.length > 0 ? [...new Set(streets)] : towns;
}

/** What the driver pinned counts before all guesses, unless the text names another province. */
function findMeantPins(pinned: readonly GeoPlace[], sideText: string, atlas: VnOldAddressAtlas): GeoPlace[] {
  const written = extractExplicitSideScope(sideText, '', atlas);
  const provinces = getProvinceNameSet(atlas);
  const isMeant = (place: GeoPlace) => !provinces.has(getAreaKeys(place).province) || mayLieIn(place, written);
  return [...new Set(pinned.filter(isMeant))];
}

/** The areas that one side of an offer names. */
export interface SideScope {
  /** None: anywhere. */
  requiredProvinces: ReadonlySet<string>;
  preferredDistricts: ReadonlySet<string>;
  /** What the parser of the offer understood. */
  parsedFallbackPlace: GeoPlace | null;
}

export function extractExplicitSideScope(text: string | null, parsedId: string, atlas: VnOldAddressAtlas): SideScope {
  const parsedFallbackPlace = findParsedPlace(parsedId, atlas);
  const parsed = parsedFallbackPlace ? getAreaKeys(parsedFallbackPlace) : area();
  const folded = normalizeVnGeoText(text ?? '');
  const words = folded.replace(TOWERS, '').split(' ');
  const named = words.flatMap(word => SCOPE_ABBREVIATIONS.get(word) ?? []);
  const unclear = words.flatMap(word => AMBIGUOUS_SCOPE_ABBREVIATIONS.get(word) ?? []);
  const wards = findWardsWithArea(folded, atlas);
  if (wards.length > 0) named.push(...wards.map(getAreaKeys));
  else if (parsed.province && hasWholeWordPhrase(folded, parsed.district)) named.push(parsed);
  if ([...named, ...unclear].every(({district}) => district === '')) {
    const provinces = [...getProvinceNameSet(atlas)].filter(province => hasWholeWordPhrase(folded, province));
    named.push(...provinces.map(province => area(province)));
  }

  const agree = (areas: readonly AreaKeys[]) => areas.some(({province}) => province === parsed.province);
  let areas = [parsed];
  if (named.length > 0) areas = parsed.province === '' || agree(named) ? [...named, parsed] : named;
  else if (unclear.length > 0 && !agree(unclear)) areas = unclear;
  return {
    requiredProvinces: new Set(areas.flatMap(({province}) => province || [])),
    preferredDistricts: new Set(areas.flatMap(({district}) => district || [])),
    parsedFallbackPlace,
  };
}

/** The towers of Linh Đàm are called "HH", as Hưng Hà is. */
const TOWERS = /\bhh (?=linh dam\b)/;

/** "tan minh thuong tin": the wards that stand with their district or province, and so name both. */
const findWardsWithArea = (folded: string, atlas: VnOldAddressAtlas) =>
  atlas
    .findPlacesInSpan(folded)
    .flatMap(({matchedText, candidates}) =>
      candidates.filter(place => place.level === 3 && matchedText.startsWith(`${getPlaceKeys(place).name} `)),
    );

function findParsedPlace(parsedId: string, atlas: VnOldAddressAtlas): GeoPlace | null {
  const place = atlas.getById(`cur_${parsedId}`);
  const entry = getDefaultLocationDictionary().byId.get(parsedId);
  if (place || !entry) return place ?? null;
  const [only = null, ...others] = atlas.resolveCandidates(entry.name, {limit: 4});
  return others.length === 0 ? only : null;
}

/** The places in the provinces that were named, of these rather those in a district that was named. */
export function filterCandidatesByScope(candidates: readonly GeoPlace[], scope: SideScope): GeoPlace[] {
  const {requiredProvinces, preferredDistricts} = scope;
  if (requiredProvinces.size === 0) return [...candidates];
  const inProvince = candidates.filter(place => requiredProvinces.has(getAreaKeys(place).province));
  const inDistrict = inProvince.filter(place => preferredDistricts.has(getAreaKeys(place).district));
  return inDistrict.length > 0 ? inDistrict : inProvince;
}

/** Nội Bài and some other places of the dictionary lie in no province that it knows. */
function mayLieIn(place: GeoPlace, {requiredProvinces}: SideScope): boolean {
  const {province} = getAreaKeys(place);
  return requiredProvinces.size === 0 || province === '' || requiredProvinces.has(province);
}

/** Of "tan lap hung yen" the wards called Tân Lập, those in Hưng Yên. */
function pickMostSpecific(spans: readonly GeoPlace[][]): GeoPlace[] {
  const rank = (places: readonly GeoPlace[]) => Math.max(0, ...places.map(specificityRank));
  const highest = rank(spans.flat());
  const picked = [...new Set(spans.filter(places => rank(places) === highest).flat())];
  const areas = spans.flat().map(place => ({...getAreaKeys(place), precision: place.precision}));
  const provinces = new Set(areas.filter(({precision}) => precision === 'province').map(({province}) => province));
  const districts = new Set(areas.filter(({precision}) => precision === 'district').map(({district}) => district));
  const inside = picked.filter(place => {
    const {province, district} = getAreaKeys(place);
    return districts.has(district) || provinces.has(province);
  });
  return inside.length > 0 ? inside : picked;
}

export const specificityRank = ({precision}: GeoPlace): number => SPECIFICITY[precision];

const SPECIFICITY: Record<PlacePrecision, number> = {poi: 4, ward: 3, district: 2, province: 1};

const area = (province = '', district = ''): AreaKeys => ({province, district});

const provinces = (words: string) =>
  words.split(' ').map(word => [word, area(VN_GEO_ABBREVIATIONS.get(word))] as const);

const districts = (province: string, words: string) =>
  words.split(' ').map(word => [word, area(province, VN_GEO_ABBREVIATIONS.get(word))] as const);

/** The areas that one word of a text can name. */
export const SCOPE_ABBREVIATIONS: ReadonlyMap<string, AreaKeys> = new Map([
  ...provinces('hn hnoi hp hphong tb tbinh hy nd ndinh nbinh hnam qn qninh bn bninh bg bgiang vp vphuc sg hcm tphcm'),
  ...provinces('pt tn ls lc sl yb hb cb hg tq thoa na ht qb qt dn'),
  ...districts('ha noi', 'btl ntl cg lb hdong txuan hmai hbt hkiem danh'),
  ['md', area('ha noi', 'nam tu liem')],
  ...districts('thai binh', 'kx dh hh qp tt'),
  ['tptb', area('thai binh', 'thai binh')],
  ...districts('hung yen', 'mhao vgiang'),
  ...districts('ha nam', 'dtien'),
]);

export const AMBIGUOUS_SCOPE_ABBREVIATIONS: ReadonlyMap<string, readonly AreaKeys[]> = new Map([
  ['th', [area('thai binh', 'tien hai'), area('thanh hoa')]],
  ['hd', [area('ha noi', 'ha dong'), area('hai duong')]],
  ['vt', [area('thai binh', 'vu thu'), area('ba ria vung tau', 'vung tau')]],
  ['nb', [area('ninh binh'), area('ha noi', 'soc son')]],
]);
