import {remember} from '../../base/remember';
import {foldWords} from '../text/ride-text';
import {type LocationDictionary, type LocationEntry, positionOf} from './location-dictionary';
import {findDistrict, findMainTown, listDistrictsNear, listProvinces} from './towns';
import {shorten} from './written-names';

/**
 * Of a place's many names those that mean all of it, by city and name: "Cầu Giấy", "CG", but not "Trung Hòa". Where the
 * dictionary calls a province by its town, "Nha Trang" means the town, and "Khánh Hòa" the province.
 */
export const getOwnAreas = remember(new WeakMap<LocationDictionary, ReadonlyMap<string, string>>(), dictionary => {
  const areas = new Map<string, string>();
  for (const place of dictionary.entries) {
    const cityId = [...dictionary.getAncestorsAndSelf(place.id)].at(-1) ?? '';
    const [mainName = '', ...otherNames] = listNames(place);
    const own = listForms([mainName, withoutKind(place.aliases[0] ?? ''), '']); // A mere "TP" is the town, too.
    const province = listForms(findProvinceNames(place));
    const main = province.size > 0 ? writeArea(mainName, cityId) : place.id;
    const isDistrict = (alias: string) => place.id !== cityId && findDistrict(alias, cityId, dictionary);
    const fullName = foldWords(place.name);
    const findArea = (alias: string) => {
      if (province.has(alias) || (otherNames.length > 0 && alias === fullName)) return place.id;
      // "SBNB" of "Sân bay Nội Bài", "bx mien dong" of "BX Miền Đông Mới"
      const isOfKind = KIND.test(fullName);
      if (own.has(isOfKind ? withoutKind(alias) : alias.replace(CITY, '')) || (isOfKind && KIND.test(alias)))
        return main;
      if (isDistrict(alias)) return place.id;
      const name = otherNames.find(other => alias === initialsOf(other)); // "HL" of "Quảng Ninh / Hạ Long"
      return name && writeArea(name, cityId);
    };
    for (const alias of [fullName, ...place.aliases, initialsOf(mainName)]) {
      const area = findArea(alias);
      const path = `${cityId}/${alias}`;
      if (area && !areas.has(path)) areas.set(path, area);
    }
  }
  return areas;
});

/** The districts around each town by which the dictionary calls a province: who drives there also takes rides from them. */
export const getSurroundings = remember(
  new WeakMap<LocationDictionary, ReadonlyMap<string, readonly string[]>>(),
  dictionary => {
    const towns = dictionary.entries.filter(place => findProvinceNames(place).length > 0);
    return new Map(
      towns.map(place => {
        const at = positionOf(place);
        const districts = at ? listDistrictsNear(at, place.id, NEARBY_KM, dictionary) : [];
        const own = getOwnAreas(dictionary);
        const areas = districts.map(name => own.get(`${place.id}/${name}`) ?? writeArea(name, place.id));
        return [writeArea(listNames(place)[0] ?? '', place.id), areas];
      }),
    );
  },
);

/** Half an hour by road. */
const NEARBY_KM = 20;

/** By province its main town, which people may mean by its name: Pleiku for "Gia Lai". Nobody calls a district by its city. */
export const getMainTowns = remember(new WeakMap<LocationDictionary, ReadonlyMap<string, string>>(), dictionary => {
  const provinces = dictionary.entries.filter(place => place.kind !== 'city' || findProvinceNames(place).length > 0);
  const towns = provinces.flatMap(({id}) => {
    const town = findMainTown(id, dictionary);
    return town ? [[id, writeArea(town, id)] as const] : [];
  });
  return new Map(towns);
});

/** "Sa Pa" is "Sapa", "Mĩ Đình" "Mỹ Đình", and "TP Vinh" "Vinh". */
export const writeArea = (name: string, cityId: string) =>
  `${name.replace(CITY, '').replaceAll(' ', '').replaceAll('y', 'i')} ${cityId}`;

/** "Đồng Hới" of "Quảng Bình / Đồng Hới", "Nha Trang" of "Nha Trang / Cam Ranh". */
export const listTowns = (place: LocationEntry): string[] =>
  listNames(place).slice(0, findProvinceNames(place).length > 0 ? 1 : undefined);

/** Where the place is called by a town. */
function findProvinceNames(place: LocationEntry): string[] {
  const provinces = getProvinces();
  const isCalledSo = place.parentId !== undefined || provinces.has(listNames(place)[0] ?? '');
  return isCalledSo ? [] : place.aliases.filter(alias => provinces.has(alias));
}

let provinces: ReadonlySet<string> | undefined;

function getProvinces(): ReadonlySet<string> {
  provinces ??= listProvinces();
  return provinces;
}

const listNames = ({name}: LocationEntry) => name.split(' / ').map(foldWords).map(withoutKind);
const KIND = /^(?:san bay|sb|ben xe|bx|khu cong nghiep|kc[ng]) /;
const CITY = /^(?:thanh pho|tp|thi xa|tx) */;
const withoutKind = (name: string) => name.replace(/^(?:san bay|sb|thanh pho|tp) */, '');
const initialsOf = (name: string) => name.replace(/\B\w+| /g, '');
/** "HN" and "hnoi" */
const listForms = (names: string[]) => new Set(names.flatMap(name => [name, initialsOf(name), shorten(name)]));
