import type {GeoPoint} from './geo-math';

/** The road that the driver is driving: a line with the way along it, and the places beside it. */
export interface RouteCorridor {
  id: string;
  originName: string;
  destName: string;
  origin: GeoPoint;
  dest: GeoPoint;
  points: GeoPoint[];
  /** One for each point, from the origin. */
  cumulativeKm: number[];
  totalKm: number;
  /** Null when a stored corridor does not tell it. */
  estimatedDurationMin: number | null;
  source: CorridorSource;
  createdAtMs: number;
  viaSummary?: string;
  motorwaySegments?: MotorwaySegment[];
  places?: CorridorPlace[];
}

export type CorridorSource = 'osrm-server' | 'osrm-public' | 'offline-straight';

export interface MotorwaySegment {
  startKm: number;
  endKm: number;
  name?: string;
}

export interface CorridorPlace {
  id: string;
  name: string;
  /** Where it lies, from the smaller area to the province. */
  contextName?: string;
  kind: string;
  lat: number;
  lng: number;
  kmAlongRoute?: number;
  aliases?: string[];
}

/** A place that the driver pinned. */
export interface CustomCorridorPlace extends CorridorPlace {
  createdAtMs: number;
}
