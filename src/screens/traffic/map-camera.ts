import type {GeoPoint} from '../../core/geo/geo-math';

/** Metres to the right and ahead, as the map is turned. */
export type Ground = readonly [right: number, ahead: number];
type Pixels = readonly [x: number, y: number];

export interface Spot {
  x: number;
  y: number;
  /** How much smaller things are there than at the car. */
  scale: number;
}

interface CameraOptions {
  car: GeoPoint & {bearingDeg: number};
  width: number;
  height: number;
  /** The car's heading is up in the picture, else north. */
  headingUp: boolean;
  is3D: boolean;
  /** How far ahead the driver sees. */
  rangeM: number;
}

const METERS_PER_DEGREE = 111_195;

export type MapCamera = ReturnType<typeof createMapCamera>;

/** Where things around the car stand in the picture. 3-D is one division, so that signs stay upright and readable. */
export function createMapCamera({car, width, height, headingUp, is3D, rangeM}: CameraOptions) {
  const turn = headingUp ? radians(car.bearingDeg) : 0;
  const [sin, cos] = [Math.sin(turn), Math.cos(turn)];
  const carY = height * (headingUp ? 0.78 : 0.5);
  /** Just below the top edge. */
  const reach = carY - 0.08 * height;
  const eye = 1.1 * height;
  const pixelsPerMeter = (is3D ? reach / (1 - reach / eye) : reach) / rangeM;

  const toGround = (point: GeoPoint): Ground => {
    const east = (point.lng - car.lng) * METERS_PER_DEGREE * Math.cos(radians(car.lat));
    const north = (point.lat - car.lat) * METERS_PER_DEGREE;
    return [east * cos - north * sin, east * sin + north * cos];
  };
  const farAt = (ahead: number) => (is3D ? 1 + (ahead * pixelsPerMeter) / eye : 1);
  const project = ([right, ahead]: Ground): Pixels => {
    const far = farAt(ahead);
    return [width / 2 + (right * pixelsPerMeter) / far, carY - (ahead * pixelsPerMeter) / far];
  };

  return {
    width,
    height,
    toGround,
    /** Null: behind the eye. */
    place(ground: Ground): Spot | null {
      const far = farAt(ground[1]);
      const [x, y] = project(ground);
      return far < NEAREST ? null : {x, y, scale: 1 / far};
    },
    /** A line of some width in metres as the outline of what is in view: the `d` of a path, empty for none. */
    drawStrip(line: readonly Ground[], widthM: number): string {
      const seen = cut(outline(line, widthM / 2), ([, ahead]) => farAt(ahead) - NEAREST).map(project);
      const inView = [
        ([x]: Pixels) => x,
        ([x]: Pixels) => width - x,
        ([, y]: Pixels) => y,
        ([, y]: Pixels) => height - y,
      ].reduce<readonly Pixels[]>(cut, seen);
      return inView.length < 3 ? '' : `M${inView.map(([x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')}Z`;
    },
    /** So that a line is as wide at the car as in a flat drawing. */
    toMeters: (pixels: number) => pixels / pixelsPerMeter,
  };
}

const NEAREST = 0.3;

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** The part of a shape on one side of a line: where the depth is not below 0. */
function cut(shape: readonly Ground[], depthOf: (point: Ground) => number): Ground[] {
  const cutShape: Ground[] = [];
  let before = shape.at(-1);
  for (const point of shape) {
    const [from, to] = [depthOf(before ?? point), depthOf(point)];
    if (before && from < 0 !== to < 0) cutShape.push(between(before, point, from / (from - to)));
    if (to >= 0) cutShape.push(point);
    before = point;
  }
  return cutShape;
}

const between = ([ax, ay]: Ground, [bx, by]: Ground, share: number): Ground => [
  ax + (bx - ax) * share,
  ay + (by - ay) * share,
];

/** Up one side of the line and down the other. */
function outline(line: readonly Ground[], half: number): Ground[] {
  const [left, right]: [Ground[], Ground[]] = [[], []];
  for (const [index, point] of line.entries()) {
    const [ax, ay] = line[index - 1] ?? point;
    const [bx, by] = line[index + 1] ?? point;
    const length = Math.hypot(bx - ax, by - ay) || 1;
    const [aside, along] = [((by - ay) / length) * half, ((bx - ax) / length) * half];
    left.push([point[0] - aside, point[1] + along]);
    right.push([point[0] + aside, point[1] - along]);
  }
  return [...left, ...right.reverse()];
}
