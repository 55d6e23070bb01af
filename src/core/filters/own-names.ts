import {remember} from '../../base/remember';
import type {LocationDictionary, LocationEntry} from '../places/location-dictionary';
import {foldTerm} from '../places/unique-terms';
import {expandFreeTextTermVariants} from './term-hits';

/**
 * The place whose own name a term is: "Hà Nội", "Q.Cầu Giấy", "SBNB". "Ocean Park" and "Hạ Long" are parts of one, and
 * "sân bay" may be any airport.
 */
export function findPlacesNamed(term: string, dictionary: LocationDictionary): readonly string[] {
  const places = getOwnNames(dictionary);
  const names = expandFreeTextTermVariants(term.replace('.', '. '));
  return names.map(name => places.get(name.replace('.', ''))).find(ids => ids !== undefined) ?? [];
}

const getOwnNames = remember(new WeakMap<LocationDictionary, ReadonlyMap<string, readonly string[]>>(), ({entries}) => {
  const airports = entries.filter(({name}) => name.startsWith('Sân bay ')).map(({id}) => id);
  const names = new Map([
    ['san bay', airports],
    ['sb', airports],
  ]);
  for (const place of entries) for (const name of listOwnNames(place)) names.set(name, [place.id]);
  return names;
});

/** Of the aliases only those that mean the whole place: its main name, the first alias, and the initials of both. */
function listOwnNames({name, aliases}: LocationEntry): string[] {
  const [mainName = '', fullName = ''] = [name.split(' / ')[0] ?? '', name].map(written => foldTerm(written).ride);
  const names = [mainName, aliases[0] ?? ''].map(withoutKind);
  const own = new Set([...names, ...names.map(initialsOf)]);
  return [fullName, ...aliases.filter(alias => own.has(withoutKind(alias)) && !isShared(alias))];
}

const withoutKind = (name: string) => name.replace(/^(?:san bay|sb|thanh pho|tp\.?) */, '');
const initialsOf = (name: string) => name.replace(/\B\w+| /g, '');

const isShared = (alias: string) => SHORT_ALIASES.has(alias) || alias === 'qn'; // Also Quảng Nam.

/** Each stands for several places. Only the others that an offer names tell which is meant. */
export const SHORT_ALIASES: ReadonlySet<string> = new Set('tp tt dh hh th vt hd ct'.split(' '));
