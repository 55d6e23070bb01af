import type {RideListenerAdapter} from '../device/ride-listener';
import type {TtsBoostAdapter} from '../device/speech';
import type {TrafficHudAdapter} from '../device/traffic-hud';
import type {Ask} from '../ui/dialog';
import type {ToastTone} from '../ui/toast-tone';
import type {ZaloDirectClient, ZaloSessionCredentials} from '../zalo';
import type {ZaloWebBridgeAdapter} from '../zalo/phone/web-bridge';

/** All that the app asks of the phone. Tests play it; time, chance and the network are the platform's own. */
export interface Outside {
  nativeAdapter: RideListenerAdapter;
  ttsAdapter: TtsBoostAdapter;
  zaloBridge: ZaloWebBridgeAdapter;
  hudAdapter: TrafficHudAdapter;
  /** Null where the phone cannot carry the messenger's traffic. */
  zaloClient(session: ZaloSessionCredentials): ZaloClient | null;

  /** Without a tone the wording gives it: whoever reports a failure or a refusal passes it. `act` is what a press does. */
  toast(text: string, tone?: ToastTone, ms?: number, act?: () => void): void;
  ask: Ask;

  androidVersion: number;
  permission: {
    check(name: AndroidPermission): Promise<boolean>;
    /** "never": the phone will not ask the driver again. */
    request(name: AndroidPermission): Promise<'granted' | 'denied' | 'never'>;
  };
  /** Rejects when nothing on the phone opens the link. */
  open(link: string): Promise<void>;
  /** The system's page about this app. */
  openAppSettings(): Promise<void>;
  vibrate(ms: number): void;
  /** The screen stays on while the app is shown. */
  keepAwake(on: boolean): void;

  onRunState(act: (state: RunState) => void): Remove;
  onKeyboard(act: (isShown: boolean) => void): Remove;
  /** False leaves the press to the phone, which closes the app. */
  onBack(act: () => boolean): Remove;
  exitApp(): void;
  /** Puts a new app in the place of this one, which has emptied the phone's storage. */
  restart(): void;
}

/** What a client offers, so that a test can play one. */
export type ZaloClient = Pick<ZaloDirectClient, keyof ZaloDirectClient>;

export type AndroidPermission =
  | 'android.permission.POST_NOTIFICATIONS'
  | 'android.permission.ACCESS_FINE_LOCATION'
  | 'android.permission.RECORD_AUDIO';

export type RunState = 'active' | 'inactive' | 'background';

/** Ends a subscription or a timer. */
export type Remove = () => void;
