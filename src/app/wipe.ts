import {attempt, attemptAsync} from '../base/attempt';
import {createDefaultAppState} from '../store/app-state';
import type {App} from './compose';
import type {Outside} from './outside';

/** Before the phone is given away: nothing of the driver or his customers stays on it, nor on the app's own server. */
export async function wipe({outside, life, saved, server, zalo, rides, monitoring}: App): Promise<void> {
  const token = server.token();
  const isDeleted = token ? attemptAsync(() => server.cloudClient().deleteAccount(token), false) : true;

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
    outside.toast(
      'Đã xoá dữ liệu trên máy, nhưng chưa xoá được tài khoản. Hãy đăng nhập và xoá lại khi có mạng.',
      'warning',
    );
  }
}

/** It lives on without the app. */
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
