import {expect, test} from 'vitest';
import {noiBaiToCauGiay, pass, startTestApp} from '../../src/app/testing/start-test-app';
import {buildRouteCorridor} from '../../src/core/geo/build-route-corridor';
import type {GeoPoint} from '../../src/core/geo/geo-math';
import {ROADS, type Road, spotAt} from './roads';

const highway = ROADS.find(({id}) => id === 'quoc-lo-5') as Road;
const {points, totalKm} = highway.line;
const [hanoi, haiPhong] = [points[0], points.at(-1)] as [GeoPoint, GeoPoint];
const TO_HAI_PHONG = {originName: 'Hà Nội', destName: 'Hải Phòng', origin: hanoi, dest: haiPhong, polyline: points};

/** The app of a driver on the old highway, who has it answer for him. */
function startDriver() {
  const t = startTestApp({
    filters: [noiBaiToCauGiay],
    prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
  });
  let posts = 0;
  return {
    ...t,
    setOut: (way: typeof TO_HAI_PHONG) =>
      t.app.corridor.handleActivateLiveCorridor({
        ...way,
        prebuiltCorridor: buildRouteCorridor({...way, totalKmOverride: totalKm, source: 'osrm-server'}),
        maxCorridorWidthKm: 5,
        maxBacktrackKm: 0.5,
        skipPassedModes: ['highway'],
        maxDetourKm: 10,
        detourCheckMode: 'off',
        autoAccept: true,
      }),
    /** From one kilometre to another, as counted from Hà Nội. */
    async drive(fromKm: number, toKm: number) {
      const speedKmh = 72;
      for (let km = fromKm; km < toKm; km += 0.1) {
        t.phone.drives({...spotAt(highway, km), speedKmh});
        await pass(5000);
      }
    },
    /** Of somebody else each time. Gives what became of it. */
    async post(text: string) {
      t.zalo.receives({msgId: `${++posts}`, text, senderId: `poster ${posts}`});
      await pass(1000);
      return t.app.rides.state.getState().recentAuditEntries[0]?.outcome;
    },
    answered: () => t.zalo.sent.map(({quote}) => quote?.content),
  };
}

test('on his road the app takes for the driver only whom he can pick up as he passes', async () => {
  const {setOut, drive, post, answered} = startDriver();
  await setOut(TO_HAI_PHONG);
  await drive(0, 36); // It is half past eight, and Hải Dương is a quarter of an hour away.
  const [inTime, late] = ['Hải Dương về Hải Phòng 9h 400k', 'Hải Dương về Hải Phòng 13h 410k'];
  for (const ride of [late, 'Hải Dương về Hải Phòng 5h30 420k', inTime]) expect(await post(ride)).toBe('MATCHED');
  expect(answered()).toEqual([inTime]);
});
