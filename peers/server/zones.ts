import {getVnOldAddressAtlas} from '../../src/core/geo/address-atlas';
import {projectPointOntoCorridor} from '../../src/core/geo/corridor-geometry';
import {type GeoPoint, haversineApproxKm, round1} from '../../src/core/geo/geo-math';
import type {RoadgraphZone} from '../../src/core/geo/nearby-zones';
import {nameReport} from '../../src/core/traffic/zone-kinds';
import {getSpeedLimitKmh, isInTown, KM_BETWEEN_SIGNS, ROADS, type Road, type Spot, spotAt, stretchAt} from './roads';

/**
 * What drivers are warned of: a speed sign every few km, halfway between two of them something else, and where the list
 * says so a whole crowd. Beside and across their road run others, with signs of their own.
 */
export function makeZones(nowMs: number): RoadgraphZone[] {
  const districts = getVnOldAddressAtlas().allPlaces.filter(({level}) => level === 2);
  const zones: RoadgraphZone[] = [];
  const add = (road: Road, km: number, kind: string, minKmApart = MIN_KM_APART) => {
    const zone = createZone(road, km, kind, nowMs);
    if (zones.some(other => haversineApproxKm(other, zone) < minKmApart)) return;
    const {provinceName = ''} = districts.reduce((nearest, other) =>
      haversineApproxKm(other, zone) < haversineApproxKm(nearest, zone) ? other : nearest,
    );
    zones.push({...zone, province: provinceName});
  };
  for (const road of ROADS) for (const km of everyFewKm(road, 0)) add(road, km, 'speed_limit');
  for (const road of ROADS) {
    for (const {fromKm, toKm, expresswayKmh} of road.stretches) {
      const places = everyFewKm(road, KM_BETWEEN_SIGNS / 2).filter(km => fromKm <= km && km <= toKm);
      const kinds = expresswayKmh ? ON_EXPRESSWAYS : ON_ROADS;
      for (const [turn, km] of places.entries()) {
        const kind = expresswayKmh && turn === 0 ? 'toll_station' : kinds[turn % kinds.length];
        if (kind) add(road, km, kind);
      }
    }
  }
  for (const road of ROADS) for (const [id, km, kind] of CLOSE_TOGETHER) if (id === road.id) add(road, km, kind, 0);
  return [...zones, ...ROADS.flatMap(listStreetSigns)];
}

/** What a driver reported, and how long it holds; undefined for what drivers cannot report. */
export function describeReport(kind: string, nowMs: number, confirmedCount = 1) {
  const minutes = MINUTES_REPORTED.get(kind);
  return (
    minutes && {
      verified: false,
      source: 'user_report',
      confirmedCount,
      dismissCount: 0,
      expiresAtMs: nowMs + minutes * 60_000,
    }
  );
}

/** So that the driver can tell one warning from the next. */
const MIN_KM_APART = 1;

/** On real roads they often are: behind a sign, and from block to block in a town. */
const CLOSE_TOGETHER = [
  ['quoc-lo-5', 48.05, 'speed_camera'],
  ['quoc-lo-5', 48.1, 'school_zone'],
  ['quoc-lo-5', 54.15, 'red_light_camera'],
  ['quoc-lo-5', 54.3, 'school_zone'],
  ['quoc-lo-5', 54.45, 'speed_camera'],
  ['quoc-lo-5', 54.6, 'red_light_camera'],
] as const;

const ON_ROADS = [
  'speed_camera',
  'residential_zone',
  'traffic_jam',
  'school_zone',
  'police_checkpoint',
  'no_overtaking',
  'accident',
];
const ON_EXPRESSWAYS = ['speed_camera', 'traffic_jam', 'no_overtaking', 'police_checkpoint', 'accident'];

const NAMES = new Map([
  ['speed_limit', 'Biển giới hạn tốc độ'],
  ['residential_zone', 'Khu đông dân cư'],
  ['school_zone', 'Khu vực trường học'],
  ['toll_station', 'Trạm thu phí'],
  ['no_overtaking', 'Đoạn đường cấm vượt'],
]);

const MONTH = 30 * 24 * 60;
const MINUTES_REPORTED = new Map([
  ['accident', 45],
  ['traffic_jam', 45],
  ['police_checkpoint', 90],
  ['mobile_speed_trap', 90],
  ['speed_camera', MONTH],
  ['red_light_camera', MONTH],
]);

const everyFewKm = ({line}: Road, firstKm: number) =>
  Array.from(
    {length: 1 + Math.floor((line.totalKm - firstKm) / KM_BETWEEN_SIGNS)},
    (_, n) => firstKm + n * KM_BETWEEN_SIGNS,
  );

/** One street runs beside the road all the way. Others cross it: in a town at every block, elsewhere at every km. */
function listStreetSigns(road: Road): RoadgraphZone[] {
  const signs: RoadgraphZone[] = [];
  const add = (km: number, street: string, besideM: number, turnedDeg: number) => {
    const spot = spotAt(road, km);
    const place = moveAside(spot, besideM);
    const isOnRoad = ROADS.some(
      ({line}) =>
        1000 * projectPointOntoCorridor(place, line).lateralDistanceKm < (line === road.line ? 0.8 * besideM : 500),
    );
    if (isOnRoad) return;
    signs.push({
      id: `${road.id}-${km.toFixed(2)}-${turnedDeg}`,
      kind: 'speed_limit',
      name: 'Biển giới hạn tốc độ',
      roadName: street,
      roadClass: STREET,
      ...place,
      speedLimitKmh: STREET_KMH,
      radiusM: 400,
      bearingDeg: round1((spot.bearingDeg + turnedDeg) % 360),
      verified: true,
    });
  };
  for (let km = 0.2; km < road.line.totalKm; km++) add(km, 'Đường gom', 100, 0);
  for (let km = 0.2; km < road.line.totalKm; km += isInTown(spotAt(road, km)) ? BLOCK_KM : 1) {
    add(km, 'Đường ngang', 25, 90);
  }
  return signs;
}

export const STREET = 'street';
const STREET_KMH = 40;
const BLOCK_KM = 0.15;

/** To the right of the traffic. */
function moveAside({lat, lng, bearingDeg}: Spot, meters: number): GeoPoint {
  const right = ((bearingDeg + 90) * Math.PI) / 180;
  const degrees = meters / 111_195;
  return {
    lat: lat + Math.cos(right) * degrees,
    lng: lng + (Math.sin(right) * degrees) / Math.cos((lat * Math.PI) / 180),
  };
}

function createZone(road: Road, km: number, kind: string, nowMs: number): RoadgraphZone {
  const {bearingDeg, ...place} = spotAt(road, km);
  const hasLimit = kind === 'speed_limit' || kind === 'speed_camera';
  return {
    id: `${road.id}-${km}`,
    kind,
    name: NAMES.get(kind) ?? nameReport(kind) ?? '',
    roadName: stretchAt(road, km).name,
    ...place,
    speedLimitKmh: hasLimit ? getSpeedLimitKmh(road, km) : null,
    radiusM: 400,
    bearingDeg: round1(bearingDeg),
    verified: true,
    ...(kind !== 'speed_camera' && describeReport(kind, nowMs, 1 + (km % 5))),
  };
}
