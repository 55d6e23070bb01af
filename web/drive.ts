import {getSpeedLimitKmh, ROADS, type Road, spotAt} from '../peers/server/roads';
import {computeBearingDeg, haversineApproxKm} from '../src/core/geo/geo-math';

/** The points of a road, each with the speed from there on. */
type Drive = [lat: number, lng: number, speedKmh: number][];

/** Where a car is, and how it moves. */
export interface Fix {
  lat: number;
  lng: number;
  speedKmh: number;
  bearingDeg: number;
}

/** After so long on the road. At its end the car stands. */
export function fixAt(drive: Drive, seconds: number): Fix {
  let [left, bearingDeg] = [seconds, 0];
  for (const [index, [lat, lng, speedKmh]] of drive.entries()) {
    const next = drive[index + 1];
    if (!next) return {lat, lng, speedKmh: 0, bearingDeg};
    const end = {lat: next[0], lng: next[1]};
    bearingDeg = computeBearingDeg({lat, lng}, end);
    const legSeconds = (haversineApproxKm({lat, lng}, end) / speedKmh) * 3600;
    if (left < legSeconds) {
      const share = left / legSeconds;
      return {lat: lat + (end.lat - lat) * share, lng: lng + (end.lng - lng) * share, speedKmh, bearingDeg};
    }
    left -= legSeconds;
  }
  throw new Error('A drive needs a point');
}

/** Along a road of the local server, at its limits and now and then somewhat above. */
export function driveAlong(road: Road, fromKm = 0): Drive {
  const {cumulativeKm, totalKm} = road.line;
  const kms = new Set([fromKm, ...cumulativeKm, ...Array(Math.ceil(totalKm)).keys()]);
  return [...kms]
    .filter(km => km >= fromKm)
    .sort((a, b) => a - b)
    .map(km => {
      const {lat, lng} = spotAt(road, km);
      return [lat, lng, getSpeedLimitKmh(road, km) + (Math.floor(km) % 5 === 4 ? 8 : 0)];
    });
}

export const findRoad = (id: string | null) => ROADS.find(road => road.id === id);
