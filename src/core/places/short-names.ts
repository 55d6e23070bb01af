import {foldWords} from '../text/ride-text';
import type {LocationEntry} from './location-dictionary';

/** How drivers shorten the names of towns, provinces and airports, by alias: "noi bai" is "nbai". */
export const shortenNames = (entries: readonly LocationEntry[]): ReadonlyMap<string, string> =>
  new Map(
    entries
      .filter(({kind}) => TOWN_KINDS.has(kind))
      .flatMap(({name, aliases}) => aliases.filter(alias => ` ${foldWords(name)} `.includes(` ${alias} `)))
      .map(alias => [alias, alias.replace(/^(.)\S* (?=\S+$)/, '$1')] as const)
      .filter(([alias, short]) => alias !== short && !LIKE_WORD.test(short) && !OTHER_SHORTS.has(short)),
  );

const TOWN_KINDS: ReadonlySet<string> = new Set(['city', 'province', 'airport'] satisfies LocationEntry['kind'][]);

/** "thoa", "lan" */
const LIKE_WORD = /^(?:[b-z]|[cgknpt]h|ng|tr)[aeiouy]/;
/** Chuẩn bị, gửi lại, vị trí. */
const OTHER_SHORTS = new Set(['cbi', 'glai', 'vtri']);
