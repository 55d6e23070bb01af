/*
 * Builds a binary dictionary in memory: a header of twelve numbers, the texts with a zero byte
 * after each, the table of where they start, and then the tables of words with one reading and
 * with two.
 */
import {concatBytes, utf8ToBytes} from '@noble/hashes/utils.js';

/** For tests and measurements: the file that `SeaDictionary` reads. A word has one reading or two. */
export function writeDictionaryFile(words: readonly (readonly [word: string, ...readings: string[]])[]): Uint8Array {
  const sorted = [...words].sort(([a], [b]) => (a < b ? -1 : 1));
  const singles = sorted.filter(({length}) => length === 2);
  const pairs = sorted.filter(({length}) => length === 3);
  // Each word is followed directly by its readings, the singles before the pairs. Counting the
  // texts through therefore fills both word tables: two numbers or 8 bytes for a single, three for
  // a pair.
  const texts = [...singles, ...pairs].flat();
  const bytes = utf8ToBytes(texts.map(text => `${text}\0`).join(''));

  let end = 0;
  const starts = texts.map(() => {
    // Counted in bytes from the first text, not in characters, since a letter may take several
    // bytes in UTF-8.
    const start = end;
    end = bytes.indexOf(0, start) + 1;
    return start;
  });
  // The header's twelve numbers take 4 bytes each, hence 48.
  const stringTable = 48 + bytes.length;
  const singleTable = stringTable + texts.length * 4;
  const pairTable = singleTable + singles.length * 8;
  const header = [0, 2, texts.length, singles.length, pairs.length, stringTable, singleTable, pairTable, 0, 0, 0, 0];
  const file = concatBytes(toBytes(header), bytes, toBytes(starts), toBytes([...texts.keys()]));
  // Takes the place of the header's first number, which was 0 to keep these four bytes free.
  file.set(utf8ToBytes('SEAP'));
  return file;
}

const toBytes = (numbers: number[]) => new Uint8Array(Uint32Array.from(numbers).buffer);
