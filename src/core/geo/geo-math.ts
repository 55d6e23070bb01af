export interface GeoPoint {
  lat: number;
  lng: number;
}

/** The great-circle distance. */
export function haversineApproxKm(a: GeoPoint, b: GeoPoint): number {
  const h =
    Math.sin(radians(b.lat - a.lat) / 2) ** 2 +
    Math.cos(radians(a.lat)) * Math.cos(radians(b.lat)) * Math.sin(radians(b.lng - a.lng) / 2) ** 2;
  return 12742 * Math.atan2(Math.sqrt(h), Math.sqrt(Math.max(0, 1 - h)));
}

/** To one decimal, halves up; never -0. */
export const round1 = (value: number) => Math.round(value * 10) / 10 + 0;

const radians = (degrees: number) => (degrees * Math.PI) / 180;
