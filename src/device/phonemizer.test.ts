/*
 * Runs texts through normalizing, reading and cutting with a small dictionary and the voice's real
 * vocabulary. The expected strings therefore show the combined effect of the dictionary, the own
 * readings and the adaptation of sounds. Besides the sounds, the tests cover the warnings, the two
 * errors and the places where long texts are cut.
 */
import {expect, test} from 'vitest';
import {writeDictionaryFile} from './dictionary-file';
import {KOKORO_VI_VOCAB} from './kokoro-vocabulary';
import {phonemizeChunks} from './phonemizer';
import {SeaDictionary} from './pronunciation-dictionary';
import {LETTER_READINGS, PRONUNCIATIONS} from './pronunciations';

/**
 * A third item is the second reading, which is asked for when a word is written like an acronym.
 * The last entry holds a sound that the voice lacks, for the test of refusal.
 */
const dictionary = new SeaDictionary(
  writeDictionaryFile([
    ['xe', 'sɛ1'],
    ['thái', 'tʰaːj3'],
    ['trường', 'tʃɨəŋ2'],
    ['giá', 'zaː3'],
    ['sân', 'sən1'],
    ['một', 'mot6'],
    ['ngã', 'ŋaː5'],
    ['vin', 'vin1'],
    ['fast', '<en>fˈæst'],
    ['speed', '<en>spˈiːd'],
    ['test', '<en>tˈɛst'],
    ['vip', 'vip3', '<en>vˈɪp'],
    ['bus', 'but3', '<en>bˈʌs'],
    ['lạ', 'q̃5ŧ'],
  ]),
);
const speak = (text: string) => phonemizeChunks(text, dictionary, KOKORO_VI_VOCAB);
const phonemes = (text: string) => speak(text).chunks.map(chunk => chunk.phonemes);

// Case matters: "VIP" has an English second reading and is spoken as a word, while "XE" has none
// and is spelled. "constructor" is in no dictionary here and must be spelled too, not found as a
// built-in property of an object.
test.each([
  ['Thái', 'θʰaːj↗'],
  ['trường, giá sân', 'ʈʂɨəŋ↘ , ʝaː↗ ʂən→'],
  ['1 ngã', 'motʔ↓ ŋaːʔ↗'],
  ['Zalo!', 'zˈɑːloʊ !'],
  ['xe ❤️xe', 'sɛ→ sɛ→'],
  ['VIP bus', 'vˈɪp but↗'],
  ['XE otp', 'ɛks iː oʊ tiː piː'],
  ['speedtest', 'spˈiːd tˈɛst'],
  ['VinFast BUSTest', 'vin→ fˈæst biː juː ɛs tˈɛst'],
  ['constructor', 'siː oʊ ɛn ɛs tiː ɑːɹ juː siː tiː oʊ ɑːɹ'],
])('%s sounds %s', (text, sound) => expect(phonemes(text)).toEqual([sound]));

test('tells what it had to spell or leave out', () => {
  expect(speak('xe độ ấ ٣').warnings).toEqual([
    'Spelled out-of-dictionary token: độ',
    'Unpronounceable token left out: độ',
    'Spelled out-of-dictionary token: ấ',
    'Unpronounceable token left out: ấ',
    'Symbol left out: ٣',
  ]);
  // When nothing speakable is left, a lone full stop is spoken, so there is at least one chunk.
  // Its id 4 stands between the zeros that frame each chunk.
  expect(speak('[vui vẻ]').chunks).toEqual([{text: '.', phonemes: '.', tokens: [0, 4, 0]}]);
  expect(speak('🚕').chunks).toEqual([{text: '.', phonemes: '.', tokens: [0, 4, 0]}]);
});

test('the voice knows every sound of the own readings', () => {
  // A sound missing from the vocabulary would throw here. The single letters each give one warning
  // for being spelled, and the words give none.
  const {warnings} = speak([...PRONUNCIATIONS.keys(), ...LETTER_READINGS.keys()].join(' '));
  expect(warnings).toHaveLength(LETTER_READINGS.size);
});

test('refuses a text with a sound that the voice lacks', () => {
  expect(() => speak('xe lạ')).toThrow('Unsupported phoneme "ŧ". No text was discarded.');
  // A single word can't be cut, and 60 letters spelled out exceed the 480 symbols of a chunk.
  expect(() => speak('w'.repeat(60))).toThrow('One token exceeds the model context.');
});

test('long texts are cut behind a sentence, else a clause, else a word', () => {
  const texts = (text: string) => {
    const {chunks} = speak(text);
    for (const {phonemes, tokens} of chunks) {
      expect([...phonemes].length).toBeLessThanOrEqual(480);
      expect(tokens).toEqual([0, ...Array.from(phonemes, symbol => KOKORO_VI_VOCAB.get(symbol)), 0]);
    }
    return chunks.map(chunk => chunk.text);
  };
  const words = (count: number) => Array(count).fill('xe').join(' '); // Each takes 4 symbols with its space.
  // 120 words take 480 symbols with the last space, which isn't spoken, so they fit. One more word
  // would need 483.
  expect(texts(words(120))).toEqual([words(120)]);
  expect(texts(words(121))).toEqual([words(120), 'xe']);
  // The cut falls behind the full stop although the comma comes later, because a sentence end goes
  // before a clause end.
  expect(texts(`${words(30)}. ${words(30)}, ${words(60)}`)).toEqual([`${words(30)} .`, `${words(30)} , ${words(60)}`]);
  // The full stop is the last token that still fits, and the last one is not considered as a place
  // to cut. So the comma is taken, and the rest fits in one chunk.
  expect(texts(`${words(30)}, ${words(89)}. ${words(9)}`)).toEqual([`${words(30)} ,`, `${words(89)} . ${words(9)}`]);
});
