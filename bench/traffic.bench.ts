/*
 * Measures how long the whole app takes to judge the road anew amid 600 zones, against writing
 * those zones as JSON. The app runs on a test phone with a test messenger, and its zone request is
 * answered from a fixed list. The car has to be driven once first, so that the zones are in the
 * app's state before anything is measured.
 */
import {createApp, startApp} from '../src/app/compose';
import {createTestMessenger} from '../src/app/testing/test-messenger';
import {createTestMemory, createTestPhone} from '../src/app/testing/test-phone';
import type {RoadgraphZone} from '../src/core/geo/nearby-zones';
import type {Comparison} from './harness';

const CAR = {lat: 20.95, lng: 106.15, speedKmh: 60, bearingDeg: 92};
const KINDS = ['speed_limit', 'speed_camera', 'residential_zone', 'school_zone', 'traffic_jam'];

/** Within 10 km of the car. */
const zone = (n: number): RoadgraphZone => ({
  id: `zone_${n}`,
  kind: KINDS[n % KINDS.length] ?? '',
  name: `Điểm cảnh báo ${n}`,
  roadName: 'Cao tốc Hà Nội - Hải Phòng',
  province: 'Hải Dương',
  lat: CAR.lat + ((n % 25) - 12) / 150,
  lng: CAR.lng + (Math.floor(n / 25) - 12) / 150,
  speedLimitKmh: 80,
  radiusM: 400,
  verified: true,
  bearingDeg: 92,
  confirmedCount: 3,
  expiresAtMs: null,
});
/**
 * A grid of 25 latitudes by 24 longitudes, 1/150 of a degree apart. Zone 312 has 12 in both
 * directions and so lies exactly on the car.
 */
const zones = Array.from({length: 600}, (_, n) => zone(n));

/** The server and the last days know all of them, the phone itself the nearest 120. */
async function drive() {
  const phone = createTestPhone(createTestMemory(), createTestMessenger().connect);
  // Granted before startGps asks for positions.
  phone.granted.add('android.permission.ACCESS_FINE_LOCATION');
  const app = createApp(phone.outside);
  const fetchRoadgraphZones = async () => ({
    count: zones.length,
    totalDatabaseCount: zones.length,
    currentRoadSpeedLimit: 80,
    currentRoadName: null,
    zones: zones as never[],
  });
  // Replaces the request on the client object before the app starts, so the first position already
  // gets these zones.
  Object.assign(app.server.cloudClient(), {fetchRoadgraphZones});
  startApp(app);
  app.traffic.startGps();
  phone.drives(CAR);
  // Lets the answer to the zone request come in before the state is looked at.
  await new Promise(setImmediate);
  // Without this an app that got no zones would be measured on an empty road and look fast.
  if (app.traffic.state.getState().nearbyZones.length < zones.length) throw new Error('The car sees no zones');
  return app.traffic;
}

const traffic = await drive();
const phoneZones = zones.slice(0, 120);

export default [
  {
    what: 'the road judged anew amid 600 zones, for voice, display and map',
    run: () => traffic.judgeRoad(CAR, phoneZones),
    against: 'JSON.stringify of its zones',
    other: () => JSON.stringify(traffic.state.getState().nearbyZones),
    atMost: 4,
  },
] satisfies Comparison[];
