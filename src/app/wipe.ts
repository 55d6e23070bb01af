import {attempt, attemptAsync} from '../base/attempt';
import {createDefaultAppState} from '../store/app-state';
import type {App} from './compose';
import type {Outside} from './outside';

/** Before the phone is given away: nothing of the driver or his customers stays on it, nor on the app's own server. */
export async function wipe({outside, life, saved, server, zalo, rides, monitoring}: App): Promise<void> {
  const isDeleted = giveUpAccount(server);

  rides.callOffWaiting(); // A ride that is taken now would be forgotten at once.
  zalo.logoutZaloSession(); // Chats, groups and a running broadcast go with it.
  await monitoring.switchOff();
  putDisplayAway(outside);
  saved.change(createDefaultAppState);
  life.over = true;
  life.end(); // Writes what waits to be written: once the storage is empty it must not.
  saved.disk.clear();
  outside.restart();

  if (await isDeleted) {
    outside.toast('Đã xoá toàn bộ dữ liệu trên máy và đăng xuất sạch.', 'success');
  } else {
    outside.toast('Đã xoá sạch máy, nhưng chưa xoá được tài khoản Pelmor.', 'warning');
  }
}

/** Whether nothing is left to do: where the login has ended, the driver goes on with his account on another phone. */
async function giveUpAccount({token, cloudClient}: App['server']): Promise<boolean> {
  const [current, client] = [token(), cloudClient()];
  if (!current) return true;
  return (
    (await attemptAsync(() => client.deleteAccount(current), false)) || (await client.checkSession(current)).revoked
  );
}

/** The floating display lives on without the app. */
function putDisplayAway({hudAdapter}: Pick<Outside, 'hudAdapter'>) {
  const steps = [
    hudAdapter.stopGps,
    hudAdapter.hideHud,
    hudAdapter.resetTripOdometer,
    () => hudAdapter.setPowerSaverMode(false),
    () => hudAdapter.updateHudRide(null, null),
    () => hudAdapter.updateHudRideQueue([]),
  ];
  for (const step of steps) attempt(step, false);
}
