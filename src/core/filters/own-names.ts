import {remember} from '../../base/remember';
import type {LocationDictionary, LocationEntry} from '../places/location-dictionary';
import {foldTerm} from '../places/unique-terms';
import {expandFreeTextTermVariants} from './free-text-route';

/** The place whose own name a term is: "Hà Nội", "Q.Cầu Giấy", "SBNB". "Ocean Park" and "Hạ Long" are parts of one. */
export function findPlaceNamed(term: string, dictionary: LocationDictionary): string | undefined {
  const places = getOwnNames(dictionary);
  const names = expandFreeTextTermVariants(term.replace('.', '. '));
  return names.map(name => places.get(name.replace('.', ''))).find(id => id !== undefined);
}

const getOwnNames = remember(
  new WeakMap<LocationDictionary, ReadonlyMap<string, string>>(),
  ({entries}) => new Map(entries.flatMap(place => listOwnNames(place).map(name => [name, place.id]))),
);

/** Of the aliases only those that mean the whole place: its main name, the first alias, and the initials of both. */
function listOwnNames({name, aliases}: LocationEntry): string[] {
  const [mainName = '', fullName = ''] = [name.split(' / ')[0] ?? '', name].map(written => foldTerm(written).ride);
  const names = [mainName, aliases[0] ?? ''].map(withoutKind);
  const own = new Set([...names, ...names.map(initialsOf)]);
  return [fullName, ...aliases.filter(alias => own.has(withoutKind(alias)) && !SHARED_INITIALS.has(alias))];
}

const withoutKind = (name: string) => name.replace(/^(?:san bay|sb|thanh pho|tp\.?) */, '');
const initialsOf = (name: string) => name.replace(/\B\w+| /g, '');

/** What else the offer names tells which of several places they mean. */
const SHARED_INITIALS: ReadonlySet<string> = new Set('tt dh hh th vt hd ct qn'.split(' '));
