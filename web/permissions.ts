import {attemptAsync} from '../src/base/attempt';
import {scene, sceneList} from './scene';

/** "listener": to read the notifications of other apps. */
type Permission = Asked | Switched | 'listener';

/** In a dialog, by the browser. */
type Asked = keyof typeof BROWSER;
/** On a page of the system's settings. */
type Switched = 'overlay' | 'battery';

const BROWSER = {
  microphone: {name: 'microphone', ask: () => navigator.mediaDevices.getUserMedia({audio: true}).then(hangUp)},
  location: {
    name: 'geolocation',
    ask: () => new Promise((found, failed) => navigator.geolocation.getCurrentPosition(found, failed)),
  },
  notifications: {name: 'notifications', ask: () => Notification.requestPermission()},
} as const;

const answers = new Map<Permission, PermissionStatus | null>();

/** Before the app starts, too: it gets its answers in the same step. */
export async function readPermissions() {
  for (const [permission, {name}] of Object.entries(BROWSER)) {
    const answer = await attemptAsync<PermissionStatus | null>(() => navigator.permissions.query({name}), null);
    answers.set(permission as Asked, answer);
  }
}

export const isDenied = (permission: Permission) => sceneList('deny').includes(permission);

export function isGranted(permission: Permission): boolean {
  if (isDenied(permission)) return false;
  if (permission === 'listener' || (permission === 'location' && scene().has('drive'))) return true;
  return answers.get(permission)?.state === 'granted' || localStorage.getItem(`phone.${permission}`) === 'granted';
}

export const grant = (permission: Switched) => localStorage.setItem(`phone.${permission}`, 'granted');

const refused = new Set<Permission>();

/** As on the phone, the second refusal is for good. */
export async function request(permission: Asked): Promise<'granted' | 'denied' | 'never_ask_again'> {
  if (!isDenied(permission) && !isGranted(permission)) {
    await attemptAsync<unknown>(BROWSER[permission].ask, null);
    await readPermissions();
  }
  if (isGranted(permission)) return 'granted';
  const isForGood = refused.has(permission);
  refused.add(permission);
  return isForGood ? 'never_ask_again' : 'denied';
}

export function hangUp(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop();
}
