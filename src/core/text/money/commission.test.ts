/*
 * Feeds unaccented lower-case texts to extractCommissionVnd and expects dong, or null where a word
 * or number only resembles a commission.
 */
import {expect, test} from 'vitest';
import {extractCommissionVnd} from './commission';

// From 150 up, "hh" needs a colon or equals sign, so "hh 200" is null.
test.each([
  ['350k loc 50k', 50],
  ['350k cat phe: 50 nhe', 50],
  ['350k cat 50', 50],
  ['350k hoa hong 100.000d', 100],
  ['loc 0, phe 30', 30],
  ['phe 10%', null],
  ['phe 12,5 %', null],
  ['loc 1tr', null],
  ['loc 1 tr', null],
  ['loc 1,5tr', null],
  ['loc 1000', null],
  ['xuan loc 200k', null],
  ['hh 200', null],
  ['hh: 200', 200],
  ['hh 5', null],
  ['hh-20', null],
  ['hh-20k', 20],
])('the commission of %j is %j thousand', (text, thousands) =>
  expect(extractCommissionVnd(text, [])).toBe(thousands && thousands * 1000),
);

test('the name of a place is no commission', () => {
  // Offsets 5 to 7 cover the first "hh", which is dropped; the one at 12 still counts.
  const place = {locationId: 'hung_ha', canonicalName: 'Hưng Hà', matchedAlias: 'hh', startIndex: 5, endIndex: 7};
  expect(extractCommissionVnd('hn - hh 50k', [place])).toBeNull();
  expect(extractCommissionVnd('hn - hh 50k hh 60k', [place])).toBe(60_000);
});
