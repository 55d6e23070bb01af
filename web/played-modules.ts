/*
 * Registers the modules that play the phone's native side, under the names by which the app looks
 * them up. It does so while being loaded, so it has to be imported before the app, as `phone.ts`
 * does.
 */
import type {KeepAwakeModule} from '../src/device/keep-awake';
import {RIDE_LISTENER} from '../src/device/ride-listener-module';
import {TTS_BOOST} from '../src/device/speech-module';
import {TRAFFIC_HUD} from '../src/device/traffic-hud-module';
import {ZALO_BRIDGE} from '../src/zalo/phone/native-bridge';
import {guard} from './guard';
import {messenger, ZaloChatView} from './messenger';
import {nativeModules, nativeViews} from './native-modules';
import {show} from './panel-state';
import {arePeersThere} from './peer';
import {rideListener} from './ride-listener';
import {sceneList} from './scene';
import {speech} from './speech';
import {traffic} from './traffic';

const keepAwake: KeepAwakeModule = {
  activate: () => show({isKeptAwake: true}),
  deactivate: () => show({isKeptAwake: false}),
};

Object.assign(nativeModules, {
  [RIDE_LISTENER]: rideListener,
  [TTS_BOOST]: speech,
  [ZALO_BRIDGE]: messenger,
  [TRAFFIC_HUD]: traffic,
  PelmorGuard: guard,
  KeepAwake: keepAwake,
});
// Depends on what `meetPeers` received, so that must have finished before.
if (arePeersThere()) nativeViews[ZALO_BRIDGE] = ZaloChatView;

// Comes last, to take out what was just registered. `TurboModuleRegistry.get` then answers null
// for the name.
for (const name of sceneList('without')) delete nativeModules[name];
