import {remember} from '../../base/remember';
import type {LocationHit} from '../text/places/location-hits';
import {findAirportOf} from '../text/places/town-airports';
import {stripVietnameseDiacritics} from '../text/ride-text';
import type {LocationDictionary, LocationEntry} from './location-dictionary';
import {findDistrictOf} from './more-names';
import {getOwnAreas, writeArea} from './own-areas';
import {findDistrict, findDistrictAround, type Town} from './towns';

/**
 * All that a named place is and lies in, itself first: Phú Mỹ Hưng is an estate in Quận 7 in Sài Gòn. Wherever two places are
 * compared, one is or lies in the other if it has the first area of that.
 */
export const listAreas = (
  {matchedAlias, spot, locationId}: Pick<LocationHit, 'matchedAlias' | 'spot' | 'locationId'>,
  dictionary: LocationDictionary,
): readonly string[] => getReader(dictionary)(`${locationId}/${spot ? stripVietnameseDiacritics(spot) : matchedAlias}`);

/** The same of a town that only the map knows. */
export function listAreasOfTown({areas, locationId}: Town, dictionary: LocationDictionary): readonly string[] {
  const [name = '', ...around] = areas;
  if (!locationId) return areas.map(area => writeArea(area, areas.at(-1) ?? ''));
  const provinceId = [...dictionary.getAncestorsAndSelf(locationId)].at(-1) ?? '';
  const own = listAreas({matchedAlias: name, locationId}, dictionary);
  return [...own, ...around.map(area => writeArea(area, provinceId))];
}

/** Any airport is "sân bay". */
export const AIRPORT = 'san bay';

const getReader = remember(new WeakMap<LocationDictionary, (path: string) => readonly string[]>(), dictionary => {
  const {byId, getAncestorsAndSelf} = dictionary;
  return remember(new Map<string, readonly string[]>(), path => {
    const [placeId = '', written = ''] = path.split('/');
    const name = written.replace(/^(?:sb|bx|bv)(?= )/, kind => KINDS.get(kind) ?? kind);
    const around = [...getAncestorsAndSelf(placeId)];
    const cityId = around.at(-1) ?? '';
    /** "Đa" is short for Đông Anh, but not in "Đống Đa". */
    const nameEnding = (ending: string) => (ending.includes(' ') ? nameArea(ending) : writeArea(ending, cityId));
    const nameArea = (area: string) => getOwnAreas(dictionary).get(`${cityId}/${area}`) ?? writeArea(area, cityId);

    const districts: string[] = [];
    let district =
      around.length > 1 ? undefined : (findDistrictOf(name, cityId) ?? findDistrictAround(name, cityId, dictionary));
    while (district) {
      districts.push(district);
      district = findDistrictOf(district, cityId);
    }
    const isPlaced = districts.length > 0 || (around.length > 1 && byId.get(placeId)?.kind !== 'industrial_zone');
    // "Vinhomes Smart City" is "Smart City", but "Hiệp Bình Chánh" of Thủ Đức is no Bình Chánh.
    const endings = listEndings(name).filter(ending => !isPlaced || !findDistrict(ending, cityId, dictionary));
    const areas = [nameArea(name), ...endings.map(nameEnding), ...districts.map(nameArea)];
    if (isAirport(name, byId.get(placeId), dictionary)) areas.push(AIRPORT);
    return [...new Set([...areas, ...around])];
  });
});

const KINDS = new Map([
  ['sb', 'san bay'],
  ['bx', 'ben xe'],
  ['bv', 'benh vien'],
]);

const listEndings = (name: string) => {
  const words = name.split(' ');
  return words.slice(1).map((_, i) => words.slice(i + 1).join(' '));
};

/** People ride from Huế to "Phú Bài" for its airport; "Đồng Hới" is the town itself. */
function isAirport(name: string, place: LocationEntry | undefined, dictionary: LocationDictionary): boolean {
  const town = stripVietnameseDiacritics(place?.name ?? '');
  if (!place || /^san bay\b/.test(town) || /^san bay\b/.test(name)) return true;
  const airport = stripVietnameseDiacritics(findAirportOf(place.id, dictionary)?.spot ?? '');
  return airport === `san bay ${name}` && !town.includes(name);
}
