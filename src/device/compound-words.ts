import {adaptReading, LETTER_READINGS, PRONUNCIATIONS, type PronunciationLookup} from './pronunciations';

/** How a word such as "VinFast", "check-in" or "speedtest" is read in English; null unless each of its parts can be. */
export function compoundReading(word: string, dictionary: PronunciationLookup): string | null {
  const parts = word.split(PART_BORDER).filter(Boolean);
  if (parts.length < 2) return gluedReading(word, dictionary);
  const readings = parts.map(part => partReading(part, dictionary));
  return readings.includes(null) ? null : readings.join(' ');
}

const PART_BORDER = /-|(?<=\p{Ll})(?=\p{Lu})|(?<=\p{Lu})(?=\p{Lu}\p{Ll})/u;

function partReading(part: string, dictionary: PronunciationLookup): string | null {
  if (/^[A-Z]{2,}$/.test(part)) {
    return Array.from(part.toLowerCase(), letter => LETTER_READINGS.get(letter)).join(' ');
  }
  const entry = findEntry(part, dictionary);
  if (entry?.startsWith('<en>')) return adaptReading(entry, part);
  const glued = gluedReading(part, dictionary);
  return glued === null && entry !== null && /^[a-z]+$/i.test(part) ? adaptReading(`<en>${entry}`, part) : glued;
}

/** Splits a word written in one into the fewest English words, of three letters at least. */
function gluedReading(word: string, dictionary: PronunciationLookup): string | null {
  const letters = word.toLowerCase();
  if (!/^[a-z]{6,24}$/.test(letters)) return null;
  /** How the first n letters are read, piece by piece. */
  const splits: (string[] | undefined)[] = [[]];
  for (let end = 3; end <= letters.length; end++) {
    for (let start = 0; start <= end - 3; start++) {
      const before = splits[start];
      if (!before || before.length + 1 >= (splits[end]?.length ?? Number.POSITIVE_INFINITY)) continue;
      const piece = letters.slice(start, end);
      const entry = findEntry(piece, dictionary);
      if (entry?.startsWith('<en>')) splits[end] = [...before, adaptReading(entry, piece)];
    }
  }
  const pieces = splits[letters.length] ?? [];
  return pieces.length > 1 ? pieces.join(' ') : null;
}

const findEntry = (word: string, dictionary: PronunciationLookup) =>
  PRONUNCIATIONS.get(word.toLowerCase()) ?? dictionary.lookup(word, true);
