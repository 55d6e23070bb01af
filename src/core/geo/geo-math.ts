export interface GeoPoint {
  lat: number;
  lng: number;
}

/** Null Island is the position of a phone that has none. */
export const isValidGpsCoord = (lat: number, lng: number): boolean =>
  Math.abs(lat) <= 90 && Math.abs(lng) <= 180 && !(Math.abs(lat) < NO_DEGREES && Math.abs(lng) < NO_DEGREES);

const NO_DEGREES = 0.000001;

/** The great-circle distance along a route. */
export const haversineDistanceKm = (a: GeoPoint, b: GeoPoint) => 12742.0176 * halfAngle(a, b);

/** The great-circle distance between places that are only known roughly. */
export const haversineApproxKm = (a: GeoPoint, b: GeoPoint) => 12742 * halfAngle(a, b);

/** Where to head when setting out: 0 is north, 90 east, always below 360. */
export function computeBearingDeg(from: GeoPoint, to: GeoPoint): number {
  const [fromLat, toLat, deltaLng] = [radians(from.lat), radians(to.lat), radians(to.lng - from.lng)];
  const east = Math.sin(deltaLng) * Math.cos(toLat);
  const north = Math.cos(fromLat) * Math.sin(toLat) - Math.sin(fromLat) * Math.cos(toLat) * Math.cos(deltaLng);
  return ((Math.atan2(east, north) * 180) / Math.PI + 360) % 360;
}

/** Between two bearings, at most 180. */
export const angularDiffDeg = (a: number, b: number) => Math.abs(((((a - b) % 360) + 540) % 360) - 180);

/** To one decimal, halves up; never -0. */
export const round1 = (value: number) => Math.round(value * 10) / 10 + 0;

/** To two decimals, halves up; never -0. */
export const round2 = (value: number) => Math.round(value * 100) / 100 + 0;

/** Half the angle between two points, seen from the centre of the Earth. */
function halfAngle(a: GeoPoint, b: GeoPoint): number {
  const h =
    Math.sin(radians(b.lat - a.lat) / 2) ** 2 +
    Math.cos(radians(a.lat)) * Math.cos(radians(b.lat)) * Math.sin(radians(b.lng - a.lng) / 2) ** 2;
  return Math.atan2(Math.sqrt(h), Math.sqrt(Math.max(0, 1 - h)));
}

const radians = (degrees: number) => (degrees * Math.PI) / 180;
