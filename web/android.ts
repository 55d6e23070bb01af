import {Linking as WebLinking, Share as WebShare} from 'react-native-web';
import {nativeViews} from './native-modules';
import {write} from './panel-state';
import {isGranted, request} from './permissions';
import {sceneList} from './scene';

// What react-native-web lacks of Android.

const NAMES = {
  'android.permission.RECORD_AUDIO': 'microphone',
  'android.permission.ACCESS_FINE_LOCATION': 'location',
  'android.permission.POST_NOTIFICATIONS': 'notifications',
} as const;

export const PermissionsAndroid = {
  PERMISSIONS: Object.fromEntries(Object.keys(NAMES).map(name => [name.replace(/.*\./, ''), name])),
  RESULTS: {GRANTED: 'granted', DENIED: 'denied', NEVER_ASK_AGAIN: 'never_ask_again'},
  check: async (name: keyof typeof NAMES) => isGranted(NAMES[name]),
  request: (name: keyof typeof NAMES) => request(NAMES[name]),
};

/** The newest listener is asked first, and the first one that says true has dealt with it. */
const backListeners = new Set<{act: () => boolean | null | undefined}>();

/** The back button is Escape. An open sheet hears the key first, and keeps it. */
function goBack({key, repeat}: KeyboardEvent) {
  if (key !== 'Escape' || repeat) return;
  if (![...backListeners].reverse().some(({act}) => act())) BackHandler.exitApp();
}

export const BackHandler = {
  addEventListener(_: 'hardwareBackPress', act: () => boolean | null | undefined) {
    addEventListener('keydown', goBack);
    const listener = {act};
    backListeners.add(listener);
    return {remove: () => void backListeners.delete(listener)};
  },
  exitApp: () => write('deeds', 'Rời ứng dụng'),
};

export const Share = {
  sharedAction: WebShare.sharedAction,
  dismissedAction: WebShare.dismissedAction,
  async share({title, message}: {title?: string; message?: string}) {
    if (sceneList('deny').includes('share')) throw new Error('Nobody to share with');
    write('deeds', ['Chia sẻ', title, message].filter(Boolean).join('\n'));
    return {action: Share.sharedAction};
  },
};

export const Linking = Object.assign(WebLinking, {
  openSettings: async () => write('deeds', 'Mở cài đặt ứng dụng'),
});

export function requireNativeComponent(name: string) {
  const view = nativeViews[name];
  if (!view) throw new Error(`No native view ${name}`);
  return view;
}
