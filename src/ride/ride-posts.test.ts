/*
 * Checks that the key of a post ignores case and punctuation, yet keeps different places apart.
 */
import {expect, test} from 'vitest';
import {keyOfWords} from './ride-posts';

// The styled letters share the first half of their surrogate pairs, which is all that the hash
// reads: left unconverted, the last pair would get one key.
test.each([
  ['NB - CG 350k', 'nb – cg, 350k!', true],
  ['NB - CG 350k', 'NB - HP 350k', false],
  ['𝐍𝐁 - 𝐂𝐆 𝟑𝟓𝟎𝐤', '𝐍𝐁 - 𝐇𝐏 𝟑𝟓𝟎𝐤', false],
])('%s and %s are the same words: %s', (one, other, areSame) => {
  expect(keyOfWords(one) === keyOfWords(other)).toBe(areSame);
});
