/*
 * Puts the dictionary's aliases into sentences that drivers write and checks that the whole
 * reader, not just the place finder, gets one ride with the right two ends out of them. An alias
 * stands once as the pickup and once as the drop-off, opposite a well-known place. A new alias is
 * thus tested without a new row, unless it is listed as depending on its context.
 */
import {expect, test} from 'vitest';
import {getDefaultLocationDictionary} from '../../places/location-dictionary';
import {tellsOfRide} from '../is-it-a-ride/tells-of-ride';
import {readRides} from '../read-offers';

/** What drivers write around a place, here X, and another one, Y. Without accents most words may be part of a name. */
const FROM = [
  'X - Y 5h 600k',
  'X ve Y 5h 600k',
  'X khach di Y 5h 600k',
  'X 1 khach di Y 600k',
  'X 2 khach ve Y 7h 600k',
  'don X tra Y 600k 5h',
  '5h X di Y 600k',
  'can xe X di Y 5h 600k',
  'khach X di Y 7h toi 600k',
  'X di Y 14h bao xe 600k',
  '2 khach X - Y 8h 600k ai nhan alo em',
  'X xe 7 cho di Y 5h 900k',
  'chieu nay X ve Y 600k',
  'X can xe di Y 5h 600k',
  'mai X di Y 5h 600k khach dep',
  'X, 1 khach ra Y 6h sang, 600k',
  'X don khach di Y 9h 600k',
  'X lay 2 nguoi ve Y 600k',
  'X gap, di Y 600k',
  'X roi ve Y 600k 9h',
];
/**
 * X is the drop-off here, so the expected pair is turned round. Keep a sentence out of the other
 * list: `FROM.includes` alone decides which order is expected.
 */
const TO = [
  'Y - X 5h 600k',
  'Y ve X 1 khach 600k',
  'Y ve X 600k ai nhan',
  'Y di X 2 khach 7h 600k',
  'don Y tra X 600k 5h',
  '14h Y ve X 600k',
  'can xe Y ve X 21h 600k',
  'khach Y ve X 600k di luon',
  'Y ve X xe 7 cho 900k 9h',
  'Y ve X co 3 khach 600k',
  'Y ve X khach le 600k 8h',
  'Y ve X roi 9h 600k',
  'Y ve X, ai chay alo em, 600k',
  'Y - X bao xe 16h 900k',
  '1 khach ghep Y ve X 600k 13h',
  'Y ve X nhe ae 600k 17h',
  'Y ve X gap 600k',
  'Y ve X 600k, khach 2 nguoi',
  'Y ve X tra khach 18h 600k',
  'Y ve X co ai chay khong 600k',
];

/** What these mean is told by the words around them. */
const LEFT_TO_OTHER_WORDS = new Set([
  'tp',
  'tt',
  'th',
  'hd',
  'ct',
  'pho co',
  'duong kinh',
  'doi can',
  'bv bach mai 2',
  'vinh bao',
]);

test('no name of a place turns a ride into talk, nor into that of another town', () => {
  const {aliasIndex, byId} = getDefaultLocationDictionary();
  const misread: string[] = [];
  for (const {alias, locationId} of aliasIndex.filter(name => !LEFT_TO_OTHER_WORDS.has(name.alias))) {
    const other = byId.get(locationId)?.region === 'north' ? ['nb', 'noi_bai'] : ['sg', 'tp_hcm'];
    // The other end must differ from the alias's own place. For "sg", which is `tp_hcm` itself,
    // the partner becomes "hai phong", and "X - Y" must read `tp_hcm hai_phong`.
    const [name = '', otherId] = locationId === other[1] ? ['hai phong', 'hai_phong'] : other;
    for (const sentence of [...FROM, ...TO]) {
      const text = sentence.replace('X', alias).replace('Y', name);
      const offers = readRides(text).filter(ride => !ride.isNoiseOrTaken && tellsOfRide(ride, []));
      // No ride gives an empty string and two rides a comma, so either counts as misread.
      const ends = offers.map(({originId, destId}) => `${originId} ${destId}`).join();
      if (ends !== (FROM.includes(sentence) ? `${locationId} ${otherId}` : `${otherId} ${locationId}`)) {
        misread.push(`${text}: ${ends}`);
      }
    }
  }
  expect(misread).toEqual([]);
});
