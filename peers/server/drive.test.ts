import {expect, test, vi} from 'vitest';
import {startTestApp} from '../../src/app/testing/start-test-app';
import {computeHaversineMeters, type RoadgraphZone} from '../../src/core/geo/nearby-zones';
import {getSpeedLimitKmh, ROADS, type Spot, spotAt} from './roads';
import {makeZones, STREET} from './zones';

test.each(ROADS)('who drives $via hears of all that lies on it, and nothing of the streets around', async road => {
  const {app, phone} = startTestApp({
    saved: {zaloDirectEnabled: false},
    prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
  });
  await app.traffic.handleRequestLocationAndStart();
  // The driver hears where each of them lies, and jams last as long as he drives.
  const zones = makeZones(Date.now()).map(zone =>
    zone.roadClass === STREET ? zone : {...zone, roadName: zone.id, expiresAtMs: null},
  );
  const endKm = road.line.totalKm - 1; // There it meets others, and runs on in one of their streets.
  for (let [km, fixes] = [0, 0]; km < endKm; fixes++) {
    const spot = spotAt(road, km);
    if (fixes % 10 === 0) phone.zones = findNearest(zones, spot);
    const speedKmh = getSpeedLimitKmh(road, km) - 2;
    phone.drives({...spot, speedKmh});
    await vi.advanceTimersByTimeAsync(3000);
    km += speedKmh / 1200;
  }
  const spoken = phone.spoken.join('\n');
  const passed = zones.filter(
    ({id, roadClass}) => roadClass !== STREET && id.startsWith(road.id) && Number(id.slice(road.id.length + 1)) < endKm,
  );
  expect(passed.length).toBeGreaterThan(10);
  const isSign = ({kind}: RoadgraphZone) => kind === 'speed_limit';
  expect(passed.filter(zone => !isSign(zone) && !spoken.includes(zone.id))).toEqual([]);
  const limits = passed.filter(isSign).map(({speedLimitKmh}) => `${speedLimitKmh}`);
  const told = Array.from(spoken.matchAll(/có giới hạn tốc độ .* giới hạn (\d+)/g), ([, limit]) => limit);
  expect(told).toEqual(limits.filter((limit, index) => limit !== limits[index - 1]));
  expect(spoken).not.toMatch(/giới hạn 40|Đường (?:ngang|gom)/);
});

/** As many as a phone looks up. */
function findNearest(zones: RoadgraphZone[], {lat, lng}: Spot): RoadgraphZone[] {
  const far = new Map(zones.map(zone => [zone, computeHaversineMeters(lat, lng, zone.lat, zone.lng)]));
  return [...zones].sort((a, b) => (far.get(a) ?? 0) - (far.get(b) ?? 0)).slice(0, 120);
}
