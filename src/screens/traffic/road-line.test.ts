/*
 * Checks how ground points land on the picture and how zones are joined into one road. The first
 * two tests share one view of 400 by 500 and ask the camera for spots and strips. The last gives
 * joinRoad hand-placed nodes, in metres right of and ahead of the car, and looks at which of them
 * the road passes.
 */
import {expect, test} from 'vitest';
import {createMapCamera, type Ground} from './map-camera';
import {joinRoad} from './road-line';

const view = {car: {lat: 21, lng: 105.8, bearingDeg: 90}, width: 400, height: 500, headingUp: true, rangeM: 3000};

test.each([true, false])('what lies 3 km ahead stands straight above the car, just below the edge (3-D: %s)', is3D => {
  const camera = createMapCamera({...view, is3D});
  // The car heads east and the map turns with it, so 3000 m east is straight ahead. A degree of
  // longitude here is 111,195 m times cos 21°, about 103,800 m, which makes the step some 0.0289
  // degrees.
  const east = camera.toGround({lat: 21, lng: 105.8 + 3000 / (111_195 * Math.cos((21 * Math.PI) / 180))});
  expect(camera.place(east)?.x).toBeCloseTo(200);
  expect(camera.place(east)?.y).toBeCloseTo(40, 0);
  expect(camera.place([0, 0])).toEqual({x: 200, y: 390, scale: 1});
});

test('a road is drawn as far as the picture goes, also one that begins behind the eye', () => {
  const camera = createMapCamera({...view, is3D: true});
  const drawn = camera.drawStrip(
    [
      [0, -20_000],
      [600, 3000],
    ],
    88,
  );
  // The path's numbers alternate between x and y, so even places are held against the width and
  // odd ones against the height.
  const numbers = drawn.match(/-?[\d.]+/g)?.map(Number) ?? [];
  expect(numbers.length).toBeGreaterThan(4);
  const [xs, ys] = [0, 1].map(axis => numbers.filter((_, index) => index % 2 === axis)) as [number[], number[]];
  expect([Math.min(...xs) >= 0, Math.max(...xs) <= 400, Math.min(...ys) >= 0, Math.max(...ys) <= 500]).toEqual(
    Array(4).fill(true),
  );
  expect(
    camera.drawStrip(
      [
        [9000, 0],
        [9000, 100],
      ],
      88,
    ),
  ).toBe('');
});

test('the road runs through the zones that can lie on it, whichever traffic they concern', () => {
  const node = (id: string, at: Ground, bearingDeg: number) => ({id, at, bearingDeg});
  // From 'next' the way to 'crossing' bears about -7 degrees, over 80 off its road in either
  // direction, so it is skipped. 'far' lies some 6500 m past 'oncoming', more than the 5000 m that
  // a gap may have.
  const road = joinRoad(0, [
    node('far', [0, 9000], 0),
    node('next', [100, 1000], 10),
    node('oncoming', [300, 2500], 190),
    node('crossing', [0, 1800], 90),
    node('behind', [0, -900], 0),
  ]);
  expect([...road.ids].sort()).toEqual(['behind', 'next', 'oncoming']);
  expect(road.lineTo('next').at(-1)).toEqual([100, 1000]);
  expect(road.lineTo('crossing')).toEqual([]);
});
