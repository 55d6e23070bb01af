import vnLocations from '../../../data/vn-locations.json';
import {getNamedSpots} from '../../places/more-names';
import {anyOf} from '../words';

/** A number behind one of these is that of a house, a lane or a floor. */
export const ADDRESS_WORDS = 'ngo ngach so toa nha phong cong cua cot lan quay lo tang khu block hem duong'.split(' ');

/** Several places have each of these names, told apart by a number: "dong van 2". */
export const NUMBERED_NAMES = ['dong van', 'bach mai', 'vanh dai'];

const PLACE_NAMES = [...vnLocations.locations.flatMap(({aliases}) => aliases), ...getNamedSpots().keys()];

/** Pattern source for any of the words, unless it ends the name of a place: "phong 300", but not "hai phong 300". */
export function outsidePlaceNames(...words: string[]): string {
  const endings = words.map(word => ` ${word}`); // Before all names: the app waits for it whenever it starts.
  const names = PLACE_NAMES.filter(name => endings.some(ending => name.endsWith(ending)));
  return `${anyOf(words)}(?<!\\b${anyOf(names)})`;
}
