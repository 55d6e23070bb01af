import {remember} from '../../base/remember';
import {stripLeadingAdminWord} from '../geo/geo-text';
import type {LocationHit} from '../text/places/location-hits';
import {findAirportOf} from '../text/places/town-airports';
import {foldWords, stripVietnameseDiacritics} from '../text/ride-text';
import {isTypedAs} from '../text/spelling/typed-accents';
import type {LocationDictionary, LocationEntry} from './location-dictionary';
import {findDistrictOf, getNamedSpots} from './more-names';
import {getOwnAreas, listTowns, writeArea} from './own-areas';
import {findDistrict, findDistrictAround, type Town} from './towns';

/** All that a place is and lies in. One place is another, or lies in it, if it has its own area. */
export interface PlaceAreas {
  own: string;
  /** The closest that it is known to lie in: a district, or a province. */
  around: string;
  province: string;
  all: readonly string[];
}

/** Phú Mỹ Hưng is an estate in Quận 7 in Sài Gòn. Wherever two places are compared, these are. */
export const listAreas = (
  {matchedAlias, spot, locationId}: Pick<LocationHit, 'matchedAlias' | 'spot' | 'locationId'>,
  dictionary: LocationDictionary,
): PlaceAreas => getReader(dictionary)(`${locationId}/${spot ? stripVietnameseDiacritics(spot) : matchedAlias}`);

/** The same of a town that only the map knows. */
export function listAreasOfTown({areas, locationId}: Town, dictionary: LocationDictionary): PlaceAreas {
  const [name = ''] = areas;
  const known = locationId ? listAreas({matchedAlias: name, locationId}, dictionary) : undefined;
  const all = areas.map(area => writeArea(area, known?.province ?? areas.at(-1) ?? ''));
  const [own = '', around = own] = all;
  return known ? {...known, all: [...known.all, ...all]} : {own, around, province: all.at(-1) ?? own, all};
}

/** Those of all streets, estates and towns of one name: every town has a Lê Lợi. */
export function listNamesakes(typed: string, dictionary: LocationDictionary): readonly PlaceAreas[] {
  const name = stripLeadingAdminWord(stripVietnameseDiacritics(typed));
  const spot = getNamedSpots().get(name);
  if (!spot || !isTypedAs(spot.written, typed)) return [];
  const {name: fullName, locationId, elsewhere} = spot;
  return [locationId, ...elsewhere].map(id =>
    listAreas({matchedAlias: name, locationId: id, spot: fullName}, dictionary),
  );
}

/** Any airport is "sân bay". */
export const AIRPORT = 'san bay';

const getReader = remember(new WeakMap<LocationDictionary, (path: string) => PlaceAreas>(), dictionary => {
  const {byId, getAncestorsAndSelf} = dictionary;
  return remember(new Map<string, PlaceAreas>(), path => {
    const [placeId = '', written = ''] = path.split('/');
    const place = byId.get(placeId);
    const name = written.replace(/^[a-z]+(?= )/, word => KINDS.get(word) ?? word);
    const around = [...getAncestorsAndSelf(placeId)];
    const province = around.at(-1) ?? '';
    const nameArea = (area: string) => getOwnAreas(dictionary).get(`${province}/${area}`) ?? writeArea(area, province);
    /** "Đa" is short for Đông Anh, but not in "Đống Đa". */
    const nameEnding = (ending: string) => (ending.includes(' ') ? nameArea(ending) : writeArea(ending, province));

    const districts: string[] = [];
    let district =
      around.length > 1
        ? undefined
        : (findDistrictOf(name, province) ?? findDistrictAround(name, province, dictionary));
    while (district) {
      districts.push(district);
      district = findDistrictOf(district, province);
    }
    const outwards = [...districts.map(nameArea), ...around];
    const isPlaced = outwards.length > 1 && place?.kind !== 'industrial_zone';
    // "Vinhomes Smart City" is "Smart City", but "Hiệp Bình Chánh" of Thủ Đức is no Bình Chánh.
    const endings = listEndings(name).filter(ending => !isPlaced || !findDistrict(ending, province, dictionary));
    // "Mỹ Hào HY" is "Mỹ Hào".
    const beginnings = endings
      .filter(ending => nameArea(ending) === province)
      .map(ending => name.slice(0, -ending.length - 1));
    const airport = isAirport(name, place, dictionary) ? [AIRPORT, nameArea(`san bay ${name}`)] : [];
    // "Sân bay Long Thành" is "Long Thành".
    const town = place?.kind === 'airport' ? [nameArea(foldWords(place.name).replace('san bay ', ''))] : [];
    const own = getOwnAreas(dictionary).get(`${province}/${written}`) ?? nameArea(name); // "sb tsn"
    const all = [own, ...outwards, ...beginnings.map(nameArea), ...endings.map(nameEnding), ...airport, ...town];
    return {own, around: outwards.find(area => area !== own) ?? own, province, all};
  });
});

const KINDS = new Map([
  ['sb', 'san bay'],
  ['bx', 'ben xe'],
  ['bv', 'benh vien'],
  ['vin', 'vinhomes'],
]);

const listEndings = (name: string) => {
  const words = name.split(' ');
  return words.slice(1).map((_, i) => words.slice(i + 1).join(' '));
};

/** People ride from Huế to "Phú Bài" for its airport; "Đồng Hới" is the town itself. */
function isAirport(name: string, place: LocationEntry | undefined, dictionary: LocationDictionary): boolean {
  if (!place || place.name.startsWith('Sân bay ') || /^san bay\b/.test(name)) return true;
  const airport = stripVietnameseDiacritics(findAirportOf(place.id, dictionary)?.spot ?? '');
  return airport === `san bay ${name}` && !listTowns(place).includes(name);
}
