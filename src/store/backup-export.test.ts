/*
 * Exports backups with too many rides or too long settings and reads back from the JSON which
 * rides are left. Ride ids count up with age falling, so a list of ids tells both which rides were
 * kept and in what order. The size cases pad one blocked group name until a chosen number of bytes
 * is left under the limit.
 */
import {expect, test} from 'vitest';
import {exportConfigJson, MAX_BACKUP_JSON_BYTES} from './backup-export';
import {sanitizePersistedRideHistory} from './ride-history';

/** The first is the oldest. */
const rides = (count: number, text = '') =>
  sanitizePersistedRideHistory(
    Array.from({length: count}, (_, i) => ({id: String(i), receivedAtMs: i, text, replyText: text, spokenText: 'x'})),
  );

const idsFrom = (first: number, last: number) => Array.from({length: first - last + 1}, (_, i) => String(first - i));
const idsOf = (json: string) => JSON.parse(json).rideHistory.map((ride: {id: string}) => ride.id);

test('a backup begins with its version and can be read by people', () => {
  const input = {filters: [], dailyExpenses: [{vnd: 5}]};
  expect(exportConfigJson(input)).toMatch(/^\{\n {2}"schemaVersion": 1,\n {2}"exportedAtIso": "20/);
  expect(exportConfigJson(input)).not.toContain('dailyExpenses');
});

test('the newest 250 rides are kept, and their order where there are no more', () => {
  expect(idsOf(exportConfigJson({filters: [], rideHistory: rides(400)}))).toEqual(idsFrom(399, 150));
  expect(idsOf(exportConfigJson({filters: [], rideHistory: rides(250)}))).toEqual(idsFrom(249, 0).reverse());
});

test('of too many rides those that the driver took are kept, then the newest offers that he let pass', () => {
  const rideHistory = rides(400).map((ride, i) => (i < 200 ? {...ride, status: 'COMPLETED' as const} : ride));
  // The 200 completed rides leave 250 - 200 = 50 places, which go to the offers 399 to 350.
  expect(idsOf(exportConfigJson({filters: [], rideHistory}))).toEqual([...idsFrom(399, 350), ...idsFrom(199, 0)]);
  const json = exportConfigJson({...settingsBut(40_000, 'a'), rideHistory});
  // Shrinking stops at 78 rides, fewer than the 200 completed ones, so even the newest offer is
  // gone.
  expect(idsOf(json)).toEqual(idsFrom(199, 122));
});

test('long texts of rides are shortened before any ride is left out', () => {
  // Each letter takes 3 bytes. Shortened, the two texts of a ride take (240 + 180) * 3 = 1,260
  // bytes, so 250 rides need 315,000 of the 491,520 allowed, plus their other fields.
  const json = exportConfigJson({filters: [], rideHistory: rides(250, 'ạ'.repeat(600))});
  const {rideHistory} = JSON.parse(json);
  expect(rideHistory).toHaveLength(250);
  expect(rideHistory[0]).toMatchObject({id: '0', text: 'ạ'.repeat(240), replyText: 'ạ'.repeat(180), spokenText: null});
});

/** Settings that leave so many bytes for the rides. */
const settingsBut = (bytes: number, letter: string) => {
  const letters = Math.floor((MAX_BACKUP_JSON_BYTES - bytes) / Buffer.byteLength(letter));
  return {filters: [], blockedGroupNames: [letter.repeat(letters)]};
};

// The letters take 1, 2, 3 and 4 bytes in UTF-8, one for each way of counting in utf8Length.
test.each(['a', 'đ', 'ạ', '🚕'])('settings written with "%s" leave room for the newest rides', letter => {
  const json = exportConfigJson({...settingsBut(40_000, letter), rideHistory: rides(250)});
  expect(idsOf(json)).toEqual(idsFrom(249, 172)); // 250, 187, 140, 105, 78
  expect(Buffer.byteLength(json)).toBeLessThanOrEqual(MAX_BACKUP_JSON_BYTES);
});

test('settings that are too long by themselves are written as short as it goes', () => {
  // The name alone fills the limit, so the rides go from 30 to 22 to 16, then one by one to none,
  // and the text without indentation is returned.
  const json = exportConfigJson({...settingsBut(0, 'a'), rideHistory: rides(30)});
  expect(idsOf(json)).toEqual([]);
  expect(json).not.toContain('\n');
});
