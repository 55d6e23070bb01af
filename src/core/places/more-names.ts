import moreNames from '../../data/vn-more-names.json';
import {stripVietnameseDiacritics} from '../text/ride-text';

/** A street, an estate, a hospital or a town that the dictionary lacks. It counts as the place of the dictionary around it. */
interface NamedSpot {
  /** For the driver. */
  name: string;
  locationId: string;
}

let spots: ReadonlyMap<string, NamedSpot> | undefined;

/** By folded name. */
export function getNamedSpots(): ReadonlyMap<string, NamedSpot> {
  if (spots) return spots;
  const all = Object.entries(moreNames).flatMap(([locationId, names]) =>
    names.flatMap(name => [name, ...shortenKind(name)]).map(name => ({name, locationId})),
  );
  const folded = stripVietnameseDiacritics(all.map(({name}) => name).join('\n')).split('\n'); // One by one takes longer.
  spots = new Map(all.map((spot, i) => [folded[i] ?? '', spot]));
  return spots;
}

export const findSpot = (name: string) => getNamedSpots().get(stripVietnameseDiacritics(name));

/** "BV Nhi" is as good as "Bệnh viện Nhi". */
const shortenKind = (name: string) =>
  SHORT_KINDS.flatMap(([kind, short]) => (name.startsWith(kind) ? name.replace(kind, short) : []));
const SHORT_KINDS = [
  ['Bệnh viện ', 'BV '],
  ['Đại học ', 'ĐH '],
  ['Học viện ', 'HV '],
] as const;
