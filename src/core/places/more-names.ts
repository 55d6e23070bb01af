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
    names.flatMap(name => [name, shortenKind(name)]).map(name => ({name, locationId})),
  );
  const folded = stripVietnameseDiacritics(all.map(({name}) => name).join('\n')).split('\n'); // One by one takes longer.
  spots = new Map(all.map((spot, i) => [folded[i] ?? '', spot]));
  return spots;
}

const shortenKind = (name: string) =>
  name.replace(/^(?:Bệnh viện|Đại học|Học viện) /, kind => SHORT_KINDS[kind] ?? kind);
const SHORT_KINDS: Record<string, string> = {'Bệnh viện ': 'BV ', 'Đại học ': 'ĐH ', 'Học viện ': 'HV '};
