/*
 * Finds words by binary search directly in the file's bytes, decoding only the strings it meets.
 * Construction checks the header and the bounds of three tables: string offsets, words with one
 * reading and words with two. A record holds string ids, which lead through the offsets to text
 * that ends with a zero byte. Lookups change nothing, so their order doesn't matter.
 */
import {bytesToUtf8, utf8ToBytes} from '../base/utf8';
import type {PronunciationLookup} from './pronunciations';

/** Looks words up in the bytes of a dictionary file, which is all that it keeps. */
export class SeaDictionary implements PronunciationLookup {
  private readonly view: DataView;
  private readonly strings: Table;
  private readonly singles: Table;
  private readonly pairs: Table;

  constructor(private readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    // The length comes first: reading the version from a shorter file could run past its end.
    if (bytes.length < HEADER_SIZE || String.fromCharCode(...bytes.subarray(0, 4)) !== 'SEAP' || this.u32(4) !== 2) {
      throw new Error('A pinned SEAP v2 dictionary is required.');
    }
    this.strings = {count: this.u32(8), offset: this.u32(20), width: 4};
    this.singles = {count: this.u32(12), offset: this.u32(24), width: 8};
    this.pairs = {count: this.u32(16), offset: this.u32(28), width: 12};
    for (const {count, offset, width} of [this.strings, this.singles, this.pairs]) {
      // Checked once here, so that later reads of records stay within the file. A table may end
      // exactly at the file's end.
      if (offset + count * width > bytes.length) throw new Error('Invalid SEAP index bounds.');
    }
  }

  lookup(word: string, secondReading = false): string | null {
    // The keys must be stored in this same form, lowercased and composed, or the comparison misses
    // them.
    const key = word.toLowerCase().normalize('NFC');
    const pair = this.search(key, this.pairs);
    // A record with two readings holds the word's id, then the first reading at 4 and the second
    // at 8. This table goes first, so it wins over a single reading of the same word.
    if (pair !== null) return this.string(this.u32(pair + (secondReading ? 8 : 4)));
    const single = this.search(key, this.singles);
    // With just one reading, the wish for a second is ignored.
    return single === null ? null : this.string(this.u32(single + 4));
  }

  /** Where the record of a key stands. */
  private search(key: string, {count, offset, width}: Table): number | null {
    // The records must be sorted by the string order of JavaScript, which compares UTF-16 units.
    // An empty table starts with high at -1, so the loop is skipped and the answer is null.
    let [low, high] = [0, count - 1];
    while (low <= high) {
      const middle = (low + high) >>> 1;
      const record = offset + middle * width;
      const found = this.string(this.u32(record));
      if (found === key) return record;
      if (found < key) low = middle + 1;
      else high = middle - 1;
    }
    return null;
  }

  private string(id: number): string {
    if (id >= this.strings.count) throw new Error('Invalid dictionary string ID.');
    // Offsets of strings count from the end of the header, unlike those of the tables, which count
    // from the start of the file.
    const start = HEADER_SIZE + this.u32(this.strings.offset + id * this.strings.width);
    const end = this.bytes.indexOf(0, start);
    // No zero byte up to the file's end, or one too far away, means a damaged string.
    if (end < 0 || end - start > MAX_STRING_BYTES) throw new Error('Invalid dictionary string.');
    const bytes = this.bytes.subarray(start, end);
    const text = bytesToUtf8(bytes);
    // The sign that stands for a broken character may also have been written as such.
    const isBroken = text.includes('\ufffd') && utf8ToBytes(text).some((byte, at) => byte !== bytes[at]);
    if (isBroken) throw new TypeError('Invalid dictionary text.');
    return text;
  }

  private u32(offset: number): number {
    // The numbers are little-endian on each platform, and DataView needs no alignment, so the file
    // may begin anywhere in its buffer.
    return this.view.getUint32(offset, true);
  }
}

interface Table {
  count: number;
  offset: number;
  /** Of one record, in bytes. */
  width: number;
}

const HEADER_SIZE = 48;
const MAX_STRING_BYTES = 4096;
