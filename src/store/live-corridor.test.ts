/*
 * Checks how a stored corridor and its rules are restored. Damage to the line itself, its ends,
 * points or distances, makes the whole corridor null, whereas damaged places, motorways and rules
 * are dropped or replaced by defaults. The `9` passed in is the current time, which becomes
 * `createdAtMs` when none is stored.
 */
import {expect, test} from 'vitest';
import {readLiveCorridor, sanitizePersistedRouteCorridor} from './live-corridor';

const [hanoi, noiBai, danang] = [
  {lat: 21, lng: 105.8},
  {lat: 21.2, lng: 105.81},
  {lat: 16.0544, lng: 108.2},
];

/**
 * Chosen to sit on the edges of what is accepted: a motorway may start and end at the same
 * kilometre, an alias keeps its leading space, and the stored total of 761 stands although the
 * distances end at 760.
 */
const corridor = {
  id: 'corr_1',
  originName: 'Hà Nội',
  destName: 'Đà Nẵng',
  origin: hanoi,
  dest: danang,
  points: [hanoi, noiBai, danang],
  cumulativeKm: [0, 24, 760],
  totalKm: 761,
  estimatedDurationMin: 800,
  source: 'osrm-public',
  createdAtMs: 5,
  places: [{id: 'p1', name: 'Phủ Lý', kind: 'folk', lat: 20.5, lng: 105.9, kmAlongRoute: 60, aliases: [' PL']}],
  motorwaySegments: [{startKm: 30, endKm: 30, name: 'CT01'}],
};

/**
 * What the rules come to when none are stored; the table at the end lists departures from it.
 */
const rules = {
  maxCorridorWidthKm: 5,
  maxBacktrackKm: 0.5,
  maxDetourKm: 10,
  detourCheckMode: 'auto',
  verifyDetourViaServer: true,
  autoAccept: false,
  allowUnknownLocation: true,
};

test('a good corridor comes back as it was, a bare one with what can be told from its line', () => {
  // `viaSummary` is not among the fields that are read, so it is gone from the result.
  expect(sanitizePersistedRouteCorridor({...corridor, viaSummary: 'QL1'}, 9)).toEqual(corridor);
  const {origin, dest, points, cumulativeKm} = corridor;
  // A blank id is rebuilt from the two latitudes at three decimals, so 16.0544 gives 16.054. The
  // negative total is refused and the last cumulative distance, 760, takes its place.
  expect(sanitizePersistedRouteCorridor({origin, dest, points, cumulativeKm, totalKm: -1, id: ' '}, 9)).toEqual({
    id: 'corridor_21.000_16.054',
    originName: '',
    destName: '',
    origin,
    dest,
    points,
    cumulativeKm,
    totalKm: 760,
    estimatedDurationMin: null,
    source: 'offline-straight',
    createdAtMs: 9,
  });
});

// With the null dropped, three points would remain and match the three distances, so the reader
// must compare the list's length before and after reading. A single point fails even though its
// distances match it in number.
test.each([
  {origin: {lat: 21}},
  {dest: [16, 108]},
  {points: [hanoi, {lat: 95, lng: 105}, danang]},
  {points: [hanoi, noiBai, danang, null]},
  {points: [hanoi], cumulativeKm: [0]},
  {cumulativeKm: [0, 24]},
  {cumulativeKm: [0, -1, 760]},
  {cumulativeKm: null},
])('a line damaged by %j gives no corridor', damage => {
  expect(readLiveCorridor({...rules, corridor: {...corridor, ...damage}}, 9)).toBeNull();
});

// An unknown kind becomes 'poi', and aliases that are all blank leave no field. A motorway list
// whose entries all fail stays as an empty list.
test('damaged places and motorways are left out of a good corridor', () => {
  const place = {id: 'p', name: 'Quán', kind: 'shop', lat: 20, lng: 105, aliases: [' ']};
  const places = [place, {...place, name: ' '}, {...place, lat: '20'}, null];
  const motorwaySegments = [{startKm: 5, endKm: 4}, {startKm: -1, endKm: 4}, 'CT01'];
  expect(sanitizePersistedRouteCorridor({...corridor, places, motorwaySegments}, 9)).toEqual({
    ...corridor,
    places: [{id: 'p', name: 'Quán', kind: 'poi', lat: 20, lng: 105}],
    motorwaySegments: [],
  });
});

// Limits are clamped once they pass their first test: a width of 0.5 becomes 1, but a detour of 0
// is not positive and gives the default 10. Zero is valid for backtracking. Just a stored `false`
// forbids unknown locations, so 0 does not. A stored mode of 'off' outweighs a flag of true.
test.each([
  [{}, {}],
  [
    {maxCorridorWidthKm: 0.5, maxBacktrackKm: 0, maxDetourKm: 0},
    {maxCorridorWidthKm: 1, maxBacktrackKm: 0},
  ],
  [
    {maxCorridorWidthKm: 80, maxBacktrackKm: 25, maxDetourKm: 80},
    {maxCorridorWidthKm: 50, maxBacktrackKm: 10, maxDetourKm: 50},
  ],
  [{maxCorridorWidthKm: -3, maxBacktrackKm: -1, maxDetourKm: '9', minPriceVnd: 0, skipPassedModes: 'highway'}, {}],
  [{skipPassedModes: ['highway', 'x', 'highway']}, {skipPassedModes: ['highway', 'highway']}],
  [
    {minPriceVnd: 149_999.6, autoAccept: 1},
    {minPriceVnd: 150_000, autoAccept: true},
  ],
  [{allowUnknownLocation: 0}, {}],
  [{verifyDetourViaServer: false}, {detourCheckMode: 'off', verifyDetourViaServer: false}],
  [{verifyDetourViaServer: true}, {detourCheckMode: 'always'}],
  [
    {detourCheckMode: 'off', verifyDetourViaServer: true},
    {detourCheckMode: 'off', verifyDetourViaServer: false},
  ],
  [{detourCheckMode: null, verifyDetourViaServer: false}, {detourCheckMode: 'off'}],
])('a live corridor stored with %j follows the rules %j', (stored, read) => {
  expect(readLiveCorridor({...stored, corridor}, 9)).toEqual({corridor, ...rules, ...read});
});
