import type {RoadgraphZone} from '../src/core/geo/nearby-zones';
import type {HudRideQueueEntry} from '../src/device/traffic-hud-module';
import type {QrState} from '../src/zalo/phone/native-bridge';
import type {Fix} from './drive';

/** What the panel tells of the phone beside it. */
export interface PhoneState {
  /** The newest first, as in every list here. */
  spoken: Line[];
  /** What the phone did where a page can only say so. */
  deeds: Line[];
  /** The notification that its service shows. */
  service: {activeRouteCount: number; acceptedToday: number; zaloConnected: boolean} | null;
  isKeptAwake: boolean;
  isGpsRunning: boolean;
  fix: Fix | null;
  /** Around the played roads. */
  zones: RoadgraphZone[];
  hud: Hud;
  qr: QrState | null;
}

export interface Line {
  id: number;
  atMs: number;
  text: string;
}

/** The display that floats over other apps. */
export interface Hud {
  isVisible: boolean;
  isLight: boolean;
  /** 0: not known. */
  speedLimitKmh: number;
  toleranceKmh: number;
  warning: string;
  rides: HudRideQueueEntry[];
}

export const SILENT_PHONE: PhoneState = {
  spoken: [],
  deeds: [],
  service: null,
  isKeptAwake: false,
  isGpsRunning: false,
  fix: null,
  zones: [],
  hud: {isVisible: false, isLight: false, speedLimitKmh: 0, toleranceKmh: 0, warning: '', rides: []},
  qr: null,
};

/** What the driver touched on it. */
export interface HudTouch {
  event: 'onHudAcceptRide' | 'onHudDismissRide' | 'onHudOpenApp' | 'hide';
  rideId: string;
}

declare global {
  interface WindowEventMap {
    phone: CustomEvent<PhoneState>;
    hud: CustomEvent<HudTouch>;
  }
}

let state = SILENT_PHONE;

/** Nobody looks where the phone fills the window. */
export function show(change: Partial<PhoneState>) {
  state = {...state, ...change};
  parent.dispatchEvent(new CustomEvent('phone', {detail: state}));
}

export function write(list: 'spoken' | 'deeds', text: string) {
  const [last] = state[list];
  const line = {id: (last?.id ?? 0) + 1, atMs: Date.now(), text};
  show({[list]: [line, ...state[list]].slice(0, MAX_LINES)});
}

const MAX_LINES = 200;
