import {attemptAsync} from '../../base/attempt';
import type {AndroidPermission, Outside} from '../outside';

export interface PermissionRationale extends DeniedTexts {
  permission: AndroidPermission;
  rationaleTitle: string;
  rationaleMessage: string;
}

interface DeniedTexts {
  deniedTitle: string;
  deniedMessage: string;
}

/** "CANCELLED": the driver did not want to be asked. */
export type PermissionRequestOutcome = 'GRANTED' | 'CANCELLED' | 'DENIED';

/** Says first what for. Once the phone asks no more, the driver is shown the way to the settings. */
export async function requestAndroidPermissionWithRationale(
  {permission, ask, openAppSettings}: Pick<Outside, 'permission' | 'ask' | 'openAppSettings'>,
  rationale: PermissionRationale,
): Promise<PermissionRequestOutcome> {
  const name = rationale.permission;
  if (await attemptAsync(() => permission.check(name), false)) return 'GRANTED';

  const goesOn = await ask({
    title: rationale.rationaleTitle,
    message: rationale.rationaleMessage,
    buttons: [{label: 'Để sau'}, {label: 'Tiếp tục'}],
  });
  if (goesOn !== 1) return 'CANCELLED';

  const isGranted = await requestAndroidPermission({permission, ask, openAppSettings}, name, rationale);
  return isGranted ? 'GRANTED' : 'DENIED';
}

/** At once, for a button that says what for. */
export async function requestAndroidPermission(
  {permission, ask, openAppSettings}: Pick<Outside, 'permission' | 'ask' | 'openAppSettings'>,
  name: AndroidPermission,
  {deniedTitle, deniedMessage}: DeniedTexts,
): Promise<boolean> {
  const answer = await attemptAsync(() => permission.request(name), 'denied');
  if (answer === 'never') void offerSettings();
  return answer === 'granted';

  async function offerSettings() {
    const chosen = await ask({
      title: deniedTitle,
      message: deniedMessage,
      buttons: [{label: 'Đóng'}, {label: 'Mở Cài đặt'}],
    });
    if (chosen === 1) await attemptAsync(openAppSettings, undefined);
  }
}
