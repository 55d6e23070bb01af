/*
 * Places namesakes along a straight road and checks which one is chosen, how sure the choice is,
 * and whether a passed one may be meant instead. The reference stays at km 50 with a width of 6
 * km, so only the places and the text vary.
 */
import {expect, test} from 'vitest';
import type {GeoPlace} from './address-atlas';
import {buildRouteCorridor} from './build-route-corridor';
import {disambiguateCandidateOnCorridor, mayBePassed} from './choose-corridor-place';

/** Straight east, 254 km by road. */
const corridor = buildRouteCorridor({
  originName: 'A',
  destName: 'E',
  origin: {lat: 21, lng: 105},
  dest: {lat: 21, lng: 107},
});

/**
 * The id is the longitude, so expected ids tell positions. A degree is about 126.6 km of this
 * road: 105.1 lies near km 12.7, behind the car, and 105.5 near km 63.
 */
const ward = (lng: number, provinceName = 'Hưng Yên', lat = 21): GeoPlace => ({
  id: `${lng}`,
  name: 'Tân Lập',
  fullName: `Tân Lập, ${provinceName}`,
  provinceName,
  level: 3,
  precision: 'ward',
  lat,
  lng,
});

const choose = (places: GeoPlace[], text?: string) => {
  const choice = disambiguateCandidateOnCorridor(places, corridor, 50, 6, true, 'pickup', text);
  return choice && [choice.place.id, choice.ambiguous, choice.multiProvinceDuplicate];
};

test('the next place ahead on the road is meant', () => {
  expect(choose([])).toBeNull();
  expect(choose([ward(106.5), ward(105.6), ward(105.5, 'Hưng Yên', 21.2)])).toEqual(['105.6', false, false]);
});

test.each([
  [ward(105.1), 'tan lap', true],
  [ward(105.1, 'Hải Dương'), 'tan lap hy', false],
  [ward(105.1, 'Hưng Yên', 21.2), 'tan lap', false],
])('a namesake that the car has passed is no rival, but may be meant', (passed, text, isMeant) => {
  const places = [passed, ward(105.6)];
  const choice = disambiguateCandidateOnCorridor(places, corridor, 50, 6, true, 'pickup', text);
  expect(choice).toMatchObject({place: {id: '105.6'}, ambiguous: false});
  // A passed namesake counts only if it lies along the road and fits the text as the choice does:
  // "hy" names the province of the chosen ward alone, and 21.2 is some 22 km off the road.
  expect(choice && mayBePassed(choice, places, corridor, 50, 6, text)).toBe(isMeant);
});

test('a rival on the road makes the choice unsure, unless it stands beside it', () => {
  expect(choose([ward(105.5), ward(105.55)])).toEqual(['105.5', false, false]);
  // Rivals must stand over 8 km away: 0.05 degrees is 5.2 km here, 0.08 is 8.3.
  expect(choose([ward(105.5), ward(105.58)])).toEqual(['105.5', true, false]);
  // Nearness puts the first some 67 points ahead, beyond the 28 that leave doubt, so the second
  // province alone makes this ambiguous.
  expect(choose([ward(105.5), ward(106.9, 'Hải Dương')])).toEqual(['105.5', true, true]);
});

test('a province in the text decides, as people write it', () => {
  // The named province brings 140 points, which outweighs that lead.
  expect(choose([ward(105.5), ward(106.9, 'Hải Dương')], 'tan lap hd')).toEqual(['106.9', false, false]);
});
