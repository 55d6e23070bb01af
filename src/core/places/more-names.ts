import moreNames from '../../data/vn-more-names.json';
import {stripVietnameseDiacritics} from '../text/ride-text';
import {getDefaultLocationDictionary, getIdsByAlias} from './location-dictionary';
import {chooseTown, findTowns} from './towns';

/**
 * A street, an estate, a hospital or a town that the dictionary lacks, or has no name for. It counts as the place of the
 * dictionary around it.
 */
interface NamedSpot {
  /** For the driver. */
  name: string;
  /** As posters write it: the list has "GV=Gò Vấp". */
  written: string;
  locationId: string;
  /** In a city that the dictionary has for a single place. */
  district: string | undefined;
  /** Other places that have one of that name. */
  elsewhere: string[];
  /** Without them it is everyday words: "mai làm" is no "Mai Lâm". The list marks it by a star. */
  needsAccents: boolean;
  /** A street that any town may have: it counts only beside other places of its city. Marked by a plus. */
  isEverywhere: boolean;
}

let spots: ReadonlyMap<string, NamedSpot> | undefined;
const districts = new Map<string, string>();

/** By folded name. */
export function getNamedSpots(): ReadonlyMap<string, NamedSpot> {
  if (spots) return spots;
  const all = Object.entries(moreNames).flatMap(([area, names]) => {
    const [locationId = '', district] = area.split('/'); // "tp_hcm/Quận 7", or "tp_hcm/" for no sure one
    return names.flatMap(marked => {
      const [written = '', name] = marked.replace(/[*+]+$/, '').split('=');
      const marks = {needsAccents: marked.includes('*'), isEverywhere: marked.endsWith('+')};
      const ways = [written, ...shortenKind(written)];
      return ways.map(way => ({name: name ?? way, written: way, locationId, district, elsewhere: [], ...marks}));
    });
  });
  const folded = stripVietnameseDiacritics(all.map(({written}) => written).join('\n')).split('\n'); // One by one takes longer.
  const byName = new Map<string, NamedSpot>();
  for (const [i, spot] of all.entries()) {
    const name = folded[i] ?? '';
    if (spot.district !== undefined) {
      districts.set(`${spot.locationId}/${name}`, stripVietnameseDiacritics(spot.district));
    }
    const namesake = byName.get(name);
    if (namesake) namesake.elsewhere.push(spot.locationId);
    else byName.set(name, spot);
  }
  spots = byName;
  return spots;
}

/** The district around a spot of a city, folded: "quan 7" for "phu my hung". Empty for a street that leads through several. */
export function findDistrictOf(name: string, cityId: string): string | undefined {
  getNamedSpots();
  return districts.get(`${cityId}/${name}`);
}

/** In full, also what the dictionary has as another name of the city around it: "Quận 7" for "quan 7", "Gò Vấp" for "gv". */
export function nameDistrict(alias: string, locationId: string): string | undefined {
  const district = getNamedSpots().get(alias);
  return district?.locationId === locationId ? district.name : undefined;
}

/** What the dictionary knows in Hà Nội, as "Nguyễn Trãi", is also a street in Sài Gòn. */
export const isAlsoInSaigon = (alias: string, locationId: string) =>
  locationId !== 'tp_hcm' && getNamedSpots().get(alias)?.locationId === 'tp_hcm';

/** "Trường Chinh Kiến An": the name is known, but elsewhere. */
export function isNamesake(alias: string, locationId: string): boolean {
  const spot = getNamedSpots().get(alias);
  const inDictionary = getIdsByAlias(getDefaultLocationDictionary()).get(alias);
  return spot !== undefined && ![spot.locationId, ...spot.elsewhere, inDictionary].includes(locationId);
}

/** The place of that name, or a town of the map where the accents tell which. */
export function findSpot(name: string): Pick<NamedSpot, 'name' | 'locationId'> | undefined {
  const folded = stripVietnameseDiacritics(name);
  const spot = getNamedSpots().get(folded);
  if (spot || folded === name) return spot;
  const dictionary = getDefaultLocationDictionary();
  const namesakes = findTowns(folded, dictionary).filter(town => town.name === name);
  const {locationId} = chooseTown(namesakes, [], dictionary) ?? {};
  return locationId ? {name, locationId} : undefined;
}

/** "BV Nhi" is as good as "Bệnh viện Nhi". */
const shortenKind = (name: string) =>
  SHORT_KINDS.flatMap(([kind, short]) => (name.startsWith(kind) ? name.replace(kind, short) : []));
const SHORT_KINDS = [
  ['Bệnh viện ', 'BV '],
  ['Đại học ', 'ĐH '],
  ['Học viện ', 'HV '],
  ['Vinhomes ', 'Vin '],
] as const;
