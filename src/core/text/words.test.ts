/*
 * Checks that `wholeWord` finds a phrase in the first two texts of a row and not in the third.
 */
import {describe, expect, it} from 'vitest';
import {wholeWord} from './words';

describe('whole words', () => {
  it.each([
    ['can xe', 'can  xe', 'ban can xe', 'can xem'],
    ['(?:can|tim) xe', 'tim xe', 'can xe', 'xe'],
    ['(?:da )?huy', 'huy', 'da huy', 'dahuy'],
    ['(?:da )?(?:chot|huy) het', 'chot het', 'da huy het', 'da het'],
    ['x?so', 'so', 'xso', 'x'],
    ['\\d{0,2}khach', 'khach', '12khach', 'a2khach'],
    ['[45]c', '4c', 'xe 5c', '45c'],
  ])('finds %s, also among others', (phrase, ...texts) => {
    // Enough alternatives to turn on the check of first letters, except for "x?so" and
    // "\d{0,2}khach", whose first character may be missing.
    const others = [phrase, 'ghep', 'cho thue', 'xong', 'ban sim', '\\d+ tr'];
    const found = [wholeWord(phrase), wholeWord(...others, phrase)].map(words => texts.map(text => words.test(text)));
    expect(found).toEqual([
      [true, true, false],
      [true, true, false],
    ]);
  });
});
