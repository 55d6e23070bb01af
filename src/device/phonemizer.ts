import {compoundReading} from './compound-words';
import {
  adaptReading,
  LETTER_READINGS,
  PRONUNCIATIONS,
  type PronunciationLookup,
  SPELLED_ACRONYMS,
} from './pronunciations';
import {normalizeKokoroText} from './speakable-text';

/** Turns a text into what the on-device voice speaks. Throws when the voice can't speak all of it. */
export function phonemizeChunks(
  text: string,
  dictionary: PronunciationLookup,
  vocabulary: ReadonlyMap<string, number>,
): PhonemizedSpeech {
  const normalized = normalizeKokoroText(text);
  const warnings: string[] = [];
  const spoken: SpokenToken[] = [];
  for (const token of normalized.match(TOKEN) ?? []) {
    const reading = readToken(token, dictionary, warnings);
    if (reading !== null) spoken.push({token, reading, size: [...reading].length});
  }
  const chunks = cutToSize(spoken)
    .map(tokens => toChunk(tokens, vocabulary))
    .filter(({phonemes}) => phonemes);
  return {normalized, chunks: chunks.length > 0 ? chunks : [toChunk([FULL_STOP], vocabulary)], warnings};
}

interface PhonemizedSpeech {
  /** The text in words, as it is read. */
  normalized: string;
  chunks: PhonemeChunk[];
  warnings: string[];
}

/** What the voice speaks in one go. */
interface PhonemeChunk {
  text: string;
  phonemes: string;
  tokens: number[];
}

interface SpokenToken {
  token: string;
  reading: string;
  /** How many symbols the reading has. */
  size: number;
}

const FULL_STOP: SpokenToken = {token: '.', reading: '.', size: 1};

/** A word, or a single sign. */
const TOKEN = /\p{L}[\p{L}\p{M}]*(?:['’-][\p{L}\p{M}]+)*|\S/gu;
const WORD = /^\p{L}/u;
const ACRONYM = /^[A-Z]{2,5}$/;
const SPOKEN_MARKS = new Set('.,!?;:—…"()“”');

/** Null when there is nothing to say. */
function readToken(token: string, dictionary: PronunciationLookup, warnings: string[]): string | null {
  if (!WORD.test(token)) {
    if (SPOKEN_MARKS.has(token)) return token;
    warnings.push(`Symbol left out: ${token}`);
    return null;
  }
  const word = token.toLowerCase();
  const isAcronym = ACRONYM.test(token);
  const entry = PRONUNCIATIONS.get(word) ?? dictionary.lookup(token, isAcronym);
  if (SPELLED_ACRONYMS.has(word) || (isAcronym && !entry?.startsWith('<en>'))) return spell(word);
  const reading = entry === null ? compoundReading(token, dictionary) : adaptReading(entry, token);
  if (reading !== null) return reading;

  warnings.push(`Spelled out-of-dictionary token: ${token}`);
  const spelled = spell(word);
  if (spelled) return spelled;
  warnings.push(`Unpronounceable token left out: ${token}`);
  return null;
}

const spell = (word: string) => [...word].flatMap(letter => LETTER_READINGS.get(letter) ?? []).join(' ');

/** What the voice takes at once. */
const MAX_SYMBOLS = 480;

function cutToSize(tokens: SpokenToken[]): SpokenToken[][] {
  const chunks: SpokenToken[][] = [];
  const pending: SpokenToken[] = [];
  let pendingSize = 0; // With a space behind each.
  for (const token of tokens) {
    if (token.size > MAX_SYMBOLS) throw new Error('One token exceeds the model context.');
    while (pendingSize + token.size > MAX_SYMBOLS) {
      const chunk = pending.splice(0, findCut(pending));
      for (const {size} of chunk) pendingSize -= size + 1;
      chunks.push(chunk);
    }
    pending.push(token);
    pendingSize += token.size + 1;
  }
  return [...chunks, pending];
}

/** Behind the last sentence or clause that ends before the last token, else behind all. */
function findCut(pending: SpokenToken[]): number {
  const behindLast = (marks: string) => pending.slice(0, -1).findLastIndex(({token}) => marks.includes(token)) + 1;
  return behindLast('.!?') || behindLast(',;:') || pending.length;
}

function toChunk(tokens: SpokenToken[], vocabulary: ReadonlyMap<string, number>): PhonemeChunk {
  const phonemes = tokens
    .map(({reading}) => reading)
    .join(' ')
    .trim();
  const ids = Array.from(phonemes, symbol => {
    const id = vocabulary.get(symbol);
    if (id === undefined) throw new Error(`Unsupported phoneme ${JSON.stringify(symbol)}. No text was discarded.`);
    return id;
  });
  return {text: tokens.map(({token}) => token).join(' '), phonemes, tokens: [0, ...ids, 0]};
}
