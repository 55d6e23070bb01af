import {attemptAsync} from '../../base/attempt';
import type {AndroidPermission, Outside} from '../outside';

export interface PermissionRationale extends DeniedTexts {
  permission: AndroidPermission;
  rationaleTitle: string;
  rationaleMessage: string;
  /** Only its buttons close the question; the second one reads "Cho phép". */
  mustChoose?: true;
}

interface DeniedTexts {
  deniedTitle: string;
  deniedMessage: string;
}

/** "CANCELLED": the driver did not want to be asked. */
export type PermissionRequestOutcome = 'GRANTED' | 'CANCELLED' | 'DENIED';

type Asking = Pick<Outside, 'permission' | 'ask' | 'openAppSettings'>;
type PhoneAnswer = Awaited<ReturnType<Outside['permission']['request']>>;

/** Says first what for. Once the phone asks no more, the driver is shown the way to the settings. */
export async function requestAndroidPermissionWithRationale(
  outside: Asking,
  rationale: PermissionRationale,
): Promise<PermissionRequestOutcome> {
  const answer = await explainAndRequest(outside, rationale);
  return answer === 'granted' ? 'GRANTED' : answer === 'cancelled' ? 'CANCELLED' : 'DENIED';
}

async function explainAndRequest(outside: Asking, rationale: PermissionRationale): Promise<PhoneAnswer | 'cancelled'> {
  const {permission, ask} = outside;
  const name = rationale.permission;
  if (await attemptAsync(() => permission.check(name), false)) return 'granted';

  const goesOn = await ask({
    title: rationale.rationaleTitle,
    message: rationale.rationaleMessage,
    buttons: [{label: 'Để sau'}, {label: rationale.mustChoose ? 'Cho phép' : 'Tiếp tục'}],
    ...(rationale.mustChoose && {dismissable: false}),
  });
  return goesOn === 1 ? requestAndroidPermission(outside, name, rationale) : 'cancelled';
}

/** Asks without a word before it, for a button that says what the permission is for. */
export async function requestAndroidPermission(
  {permission, ask, openAppSettings}: Asking,
  name: AndroidPermission,
  {deniedTitle, deniedMessage}: DeniedTexts,
): Promise<PhoneAnswer> {
  const answer = await attemptAsync(() => permission.request(name), 'denied');
  if (answer === 'never') void offerSettings();
  return answer;

  async function offerSettings() {
    const chosen = await ask({
      title: deniedTitle,
      message: deniedMessage,
      buttons: [{label: 'Đóng'}, {label: 'Mở Cài đặt'}],
    });
    if (chosen === 1) await attemptAsync(openAppSettings, undefined);
  }
}

interface MicrophonePermissionResult {
  granted: boolean;
  /** The phone will not ask the driver again. */
  permanentlyDenied?: true;
}

/** Every refusal has been explained by the time this answers. */
export async function ensureMicrophonePermission(
  outside: Asking,
  purpose: 'voice_message' | 'speech_to_text',
): Promise<MicrophonePermissionResult> {
  const answer = await explainAndRequest(outside, {
    permission: 'android.permission.RECORD_AUDIO',
    rationaleTitle: 'Cần quyền Micro',
    rationaleMessage: purpose === 'voice_message' ? FOR_VOICE_MESSAGE : FOR_DICTATION,
    mustChoose: true,
    deniedTitle: 'Quyền Micro đang bị tắt',
    deniedMessage:
      'Bạn đã tắt quyền Micro cho Pelmor. Hãy mở Cài đặt ứng dụng → Quyền → Micro → Cho phép để dùng tính năng giọng nói.',
  });
  return {granted: answer === 'granted', ...(answer === 'never' && {permanentlyDenied: true})};
}

const FOR_VOICE_MESSAGE =
  'Pelmor cần quyền Micro để ghi âm và gửi tin nhắn thoại vào nhóm Zalo giúp bạn không cần gõ chữ khi đang lái xe.';
const FOR_DICTATION =
  'Pelmor cần quyền Micro để nghe giọng nói và tự điền thành chữ ngay trên máy (không tự gửi; khi máy chưa tự nhận được giọng nói, âm thanh được gửi lên máy chủ Pelmor để chuyển thành chữ).';
