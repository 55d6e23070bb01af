/*
 * Checks the label and the longest wait read from text that is already without accents.
 */
import {expect, test} from 'vitest';
import {extractUrgencyLabel, extractUrgencyMaxWaitMinutes} from './urgency';

// "snct csct" gives "csct" because the families are tried in their listed order, not by their
// place in the text.
test.each([
  ['snct csct', 'csct'],
  ['cang nhanh cang tot', 'cnct'],
  ['nhanh  nhat co the', 'nnct'],
  ['som nhat co the', 'snct'],
  ['ntct', null],
])('the urgency of %j is %s', (text, label) => expect(extractUrgencyLabel(text)).toBe(label));

// Of two waits the longer counts, whichever comes first.
test.each([
  ['csct 30p', 30],
  ['csct +-1 tieng', 60],
  ['csct±1t 30p', 90],
  ['csct 1.5 tieng', 90],
  ['csct 1t 60p', 60],
  ["cact 30p-45'", 45],
  ['csct 45p-30p', 45],
  ['csct 30-45p', null],
  ['csct 15 tieng', null],
  ['csct 400p', null],
  ['csct30p', null],
  ['csct, nnct 20 phut', 20],
  ['cang som cang tot 30p', null],
])('%j waits %s minutes at most', (text, minutes) => expect(extractUrgencyMaxWaitMinutes(text)).toBe(minutes));
