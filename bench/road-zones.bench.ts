/*
 * Measures how fast a full road zone cache finds what lies near the car, against parsing its whole
 * stored text.
 */
import type {RoadgraphZone} from '../src/core/geo/nearby-zones';
import {createMemoryKeyValueBackend, storageKeys} from '../src/store/key-value';
import {RoadZoneCache} from '../src/store/road-zone-cache';
import type {Comparison} from './harness';

const zone = (id: string): RoadgraphZone => ({
  id,
  kind: 'speed_camera',
  name: `Camera ${id}`,
  roadName: 'Cao tốc Hà Nội - Hải Phòng',
  province: 'Hải Dương',
  lat: 20.85,
  lng: 106.2,
  speedLimitKmh: 120,
  radiusM: 400,
  verified: true,
  bearingDeg: 92,
  confirmedCount: 3,
  expiresAtMs: null,
});

/** 20 cells of 200 zones, and a car amid nine of them. */
const backend = createMemoryKeyValueBackend();
const cache = new RoadZoneCache(backend);
for (let cell = 0; cell < 20; cell++) {
  const zones = Array.from({length: 200}, (_, i) => zone(`zone_${cell}_${i}`));
  // Four latitudes by five longitudes, a tenth of a degree apart. Cell 5 lies at 20.95, 106.15,
  // just where loadNear asks, with neighbours on all sides.
  cache.save(20.85 + (cell % 4) / 10, 106.05 + Math.floor(cell / 4) / 10, zones, cell);
}
/**
 * Read after the loop, so it holds what the saves left behind.
 */
const text = backend.get(storageKeys.roadgraphCache) ?? '';

export default [
  {
    what: 'zones near the car, from a full cache',
    run: () => cache.loadNear(20.95, 106.15),
    against: 'JSON.parse of its text',
    other: () => JSON.parse(text),
    atMost: 0.1,
  },
] satisfies Comparison[];
