import {foldWords} from '../text/ride-text';
import type {NameList} from './alias-trie';
import type {LocationAliasEntry, LocationEntry} from './location-dictionary';
import {getNamedSpots} from './more-names';

export interface WrittenName extends LocationAliasEntry {
  /** Of what only lies in the place: its name for the driver. */
  spot?: string | undefined;
  /** As it stands in a ride form. */
  written: string;
  /** The lower, the sooner it is taken. */
  rank: number;
}

/** The names of a list in all the ways in which drivers write them: "linhdam", "eco park", "nbai" and "q7", too. */
export function writeNames({aliasIndex, entries = []}: NameList): WrittenName[] {
  const otherNames = new Map([
    ...entries.flatMap(shortenNames),
    ['ecopark', 'eco park'],
    ['tp nam dinh', 'tpnd'],
    ['hoi an', 'ha'],
    ['bien hoa', 'bh'],
  ]);
  const aliases = new Set(aliasIndex.map(({alias}) => alias));
  const longestFirst: Omit<WrittenName, 'written' | 'rank'>[] = [...aliasIndex, ...listSpots(entries)];
  longestFirst.sort((a, b) => b.alias.length - a.alias.length);
  const names = longestFirst.flatMap((entry, rank) => {
    const {alias, spot} = entry;
    if (spot) return {...entry, rank, written: alias};
    const ways = [alias.replaceAll(' ', ''), otherNames.get(alias) ?? alias];
    const others = new Set([...ways, alias.replace(LONG_I, 'i'), alias.replace(/^vinhomes /, 'vin ')]);
    for (const way of others) if (aliases.has(way)) others.delete(way); // "tphcm" is an alias itself.
    return [alias, ...others].map(written => ({...entry, rank, written}));
  });
  return entries.some(({id}) => id === 'tp_hcm') ? names.concat(DISTRICTS) : names;
}

/** "Mĩ Đình", "Phủ Lí"; but "hi" alone is no "HY". */
const LONG_I = /(?<=\b[hklmst])y(?= )|(?<= [hklmst])y\b/g;

function listSpots(entries: readonly LocationEntry[]): Omit<WrittenName, 'written' | 'rank'>[] {
  const ids = new Set(entries.map(({id}) => id));
  const spots = Array.from(getNamedSpots(), ([alias, {written, locationId}]) => ({alias, locationId, spot: written}));
  return spots.filter(({alias, locationId}) => ids.has(locationId) && !NUMBERED_DISTRICTS.includes(alias));
}

/** Of towns, provinces and airports the first letter and the last word stay, by alias. */
const shortenNames = ({kind, name, aliases}: LocationEntry) =>
  SHORTENED.has(kind)
    ? aliases
        .filter(alias => ` ${foldWords(name)} `.includes(` ${alias} `))
        .map(alias => [alias, shorten(alias)] as const)
        .filter(([, short]) => !LIKE_WORD.test(short) && !OTHER_SHORTS.has(short))
    : [];

/** "hnoi" */
export const shorten = (name: string) => name.replace(/^(.)\S* (?=\S+$)/, '$1');

const SHORTENED: ReadonlySet<string> = new Set(['city', 'province', 'airport'] satisfies LocationEntry['kind'][]);
/** "thoa", "lan" */
const LIKE_WORD = /^(?:[b-z]|[cgknpt]h|ng|tr)[aeiouy]/;
/** Chuẩn bị, gửi lại, vị trí. */
const OTHER_SHORTS = new Set(['cbi', 'glai', 'vtri']);

/** Hồ Chí Minh City alone numbers its districts. */
export const NUMBERED_DISTRICTS = Array.from({length: 12}, (_, i) => `quan ${i + 1}`);
const DISTRICTS = NUMBERED_DISTRICTS.flatMap(alias =>
  ['quan ', 'quan', 'q', 'q ', 'q.', 'q. '].map(word => ({
    alias,
    locationId: 'tp_hcm',
    rank: Infinity, // "Văn Quán 1 khách"
    written: alias.replace('quan ', word),
  })),
);
