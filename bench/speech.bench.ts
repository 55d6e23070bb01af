/*
 * Measures the way from text to phonemes: normalizing, phonemizing and looking up words in a
 * dictionary file. Texts made of awkward repeated pieces are compared with an ordinary one of
 * equal length, and a long text with its ten parts, so that a cost growing faster than the length
 * shows.
 */
import {writeDictionaryFile} from '../src/device/dictionary-file';
import {KOKORO_VI_VOCAB} from '../src/device/kokoro-vocabulary';
import {phonemizeChunks} from '../src/device/phonemizer';
import {SeaDictionary} from '../src/device/pronunciation-dictionary';
import {normalizeKokoroText} from '../src/device/speakable-text';
import {type Comparison, makeHostile} from './harness';

const TEXT_LENGTH = 2000;

/**
 * The sentence has more than 50 characters, so 40 of them fill the 2000 before the cut.
 */
const ordinaryText = 'Cuốc từ Sân bay Nội Bài đi Hà Nội, lúc 7 giờ 30 phút tối, giá 250 nghìn. '
  .repeat(TEXT_LENGTH / 50)
  .slice(0, TEXT_LENGTH);
/**
 * The lookup gives one fixed answer, which keeps the cost of a real dictionary out of the
 * measurement.
 */
const speak = (text: string) => phonemizeChunks(text, {lookup: () => 'tiɛŋ3'}, KOKORO_VI_VOCAB);

const hostileTexts = [
  ['', '1', ''],
  ['', '1.', ''],
  ['', 'a1', ''],
  ['A', '1', '.5'],
  ['é', 'a+', ' 1.5'],
  ['', 'A+#', ''],
  ['', '[', ''],
  ['', '%', ''],
  ['1', ' ', 'x'],
  ['', '1 ', '/'],
  ['ngày', ' ', '1'],
  ['', 'wa', 'é'],
] as const;

const words = Array.from({length: 100_000}, (_, i) => `tiếng${i}`);
const dictionary = new SeaDictionary(writeDictionaryFile(words.map(word => [word, 'tiɛŋ3'])));
const map = new Map(words.map(word => [word, 'tiɛŋ3']));
/**
 * 7919 shares no factor with 100 000, so the 10 000 words all differ and lie scattered: i = 13
 * asks for number 2947.
 */
const asked = Array.from({length: 10_000}, (_, i) => words[(i * 7919) % words.length] ?? '');

export default [
  {
    what: 'turn a text of 2000 characters into phonemes',
    run: () => speak(ordinaryText),
    against: 'ten of 200',
    // The same 2000 characters in slices of 200; a cost in step with the length would come out
    // about equal.
    other: () => Array.from({length: 10}, (_, i) => speak(ordinaryText.slice(i * 200, (i + 1) * 200))),
    atMost: 1.5,
  },
  ...hostileTexts.map(parts => {
    const {text, name} = makeHostile(parts, TEXT_LENGTH);
    return {
      what: `put ${name} into words`,
      run: () => normalizeKokoroText(text),
      against: 'an ordinary text of that length',
      other: () => normalizeKokoroText(ordinaryText),
      atMost: 8,
    };
  }),
  {
    what: 'look words up among 100 000 in a dictionary file',
    run: () => asked.map(word => dictionary.lookup(word)),
    against: 'in a Map',
    other: () => asked.map(word => map.get(word.toLowerCase().normalize('NFC'))),
    atMost: 50,
  },
] satisfies Comparison[];
