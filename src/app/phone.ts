import {AppState, BackHandler, Keyboard, Linking, PermissionsAndroid, Platform, Vibration} from 'react-native';
import {attempt} from '../base/attempt';
import {finite} from '../base/guards';
import {keepAwake} from '../device/keep-awake';
import {createRideListenerAdapter} from '../device/ride-listener';
import {createTtsBoostAdapter} from '../device/speech';
import {createTrafficHudAdapter} from '../device/traffic-hud';
import type {Dialogs} from '../ui/dialog';
import type {Toasts} from '../ui/toast';
import {createNativeZaloDirectClient} from '../zalo/phone/native-transport';
import {createZaloDirectBridgeAdapter} from '../zalo/phone/web-bridge';
import type {Outside} from './outside';

/** The phone that the app runs on. */
export function createPhone({showToast}: Toasts, {ask}: Dialogs, restart = () => {}): Outside {
  return {
    nativeAdapter: createRideListenerAdapter(),
    ttsAdapter: createTtsBoostAdapter(),
    zaloBridge: createZaloDirectBridgeAdapter(),
    hudAdapter: createTrafficHudAdapter(),
    zaloClient: session =>
      createNativeZaloDirectClient(session, {
        selfListen: true,
        reauthAfterConsecutiveAbnormalCloses: 3,
        rateLimit: {jitterRangeMs: [0, 0]}, // The app waits by itself before it accepts a ride.
      }),

    toast: showToast,
    ask,

    androidVersion: finite(Platform.Version) ?? 0,
    permission: {
      check: name => PermissionsAndroid.check(name),
      async request(name) {
        const answer = await PermissionsAndroid.request(name);
        return answer === 'never_ask_again' ? 'never' : answer;
      },
    },
    async open(link) {
      await Linking.openURL(link);
    },
    openAppSettings: () => Linking.openSettings(),
    vibrate: ms => attempt(() => Vibration.vibrate(ms), undefined),
    keepAwake: isOn => keepAwake('quillbern-app-shell', isOn),

    onRunState(act) {
      const subscription = AppState.addEventListener('change', state => {
        if (state === 'active' || state === 'inactive' || state === 'background') act(state);
      });
      return () => subscription.remove();
    },
    onKeyboard(act) {
      const subscriptions = [
        Keyboard.addListener('keyboardDidShow', () => act(true)),
        Keyboard.addListener('keyboardDidHide', () => act(false)),
      ];
      return () => {
        for (const subscription of subscriptions) subscription.remove();
      };
    },
    onBack(act) {
      const subscription = BackHandler.addEventListener('hardwareBackPress', act);
      return () => subscription.remove();
    },
    exitApp: () => BackHandler.exitApp(),
    restart,
  };
}
