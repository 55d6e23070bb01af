import {attempt} from '../../base/attempt';
import {finite, flag, rawText, record} from '../../base/guards';
import {findNativeModule, listen} from '../../base/native-module';
import {messageOf} from '../wire/errors';
import {
  type DiscoveredGroup,
  type PickedImageResult,
  ZALO_BRIDGE,
  type ZaloBridgeEvents,
  type ZaloBridgeModule,
} from './native-bridge';

export type ZaloWebBridgeAdapter = ReturnType<typeof createZaloDirectBridgeAdapter>;
type Native = Partial<ZaloBridgeModule> | null;

/** The messenger's web page and the session that it keeps. Without the phone's module every operation still answers. */
export function createZaloDirectBridgeAdapter(native: Native = findNativeModule<ZaloBridgeModule>(ZALO_BRIDGE)) {
  const on =
    <Name extends keyof ZaloBridgeEvents>(event: Name) =>
    (callback: (payload: ZaloBridgeEvents[Name]) => void) =>
      listen(native, event, callback);

  return {
    available: Boolean(native),
    supportsDirectTransport: Boolean(native?.httpRequest && native.wsConnect && native.downloadAudioBase64),

    getState: () => native?.getState?.()?.stage ?? 'IDLE',
    reloadChat: () => native?.reloadChat?.() ?? false,
    parkWebView: () => native?.parkWebView?.() ?? false,
    resumeWebView: () => native?.resumeWebView?.() ?? false,

    refreshQr: () => native?.refreshQr?.() ?? native?.reloadChat?.() ?? false,
    startFastQrLogin: () => attempt(() => native?.startFastQrLogin?.(), false),
    cancelFastQrLogin: () => attempt(() => native?.cancelFastQrLogin?.(), false),
    saveQrImageToGallery: async (dataUrl: string): Promise<{ok: boolean; error?: string}> =>
      native?.saveQrImageToGallery?.(dataUrl) ?? {
        ok: false,
        error: 'Cần bản cài đặt Android mới hơn để lưu ảnh QR',
      },

    scanGroups: () => native?.scanGroups?.() ?? false,
    openGroup: (groupName: string) => native?.openGroup?.(groupName) ?? false,
    sendReplyToGroup: (groupName: string, text: string) => native?.sendReplyToGroup?.(groupName, text) ?? false,

    extractSession: () => native?.extractSession?.() ?? false,
    getSavedSession: () => native?.getSavedSession?.() ?? null,
    clearSavedSession: () => native?.clearSavedSession?.() ?? false,
    logoutClearSession: () => native?.logoutClearSession?.() ?? false,
    isWsConnected: () => native?.isWsConnected?.() ?? false,

    pickImageForUpload: () => invokePickImageForUpload(native),

    // Each of these gives the listener's remover.
    addStateListener: (callback: (stage: string) => void) => on('onZaloState')(({stage}) => callback(stage)),
    addMessageListener: on('onZaloMessage'),
    addGroupsListener: (callback: (groups: DiscoveredGroup[]) => void) =>
      on('onZaloGroups')(({groups}) => callback(groups ?? [])),
    addSessionReadyListener: on('onZaloSessionReady'),
    addQrStateListener: on('onZaloQrState'),
  };
}

/** Lets the driver choose an image for a photo message. */
export const pickImageForUpload = () => invokePickImageForUpload(findNativeModule<ZaloBridgeModule>(ZALO_BRIDGE));

async function invokePickImageForUpload(native: Native): Promise<PickedImageResult> {
  try {
    const answer: unknown = await native?.pickImageForUpload?.();
    return readPickedImage(answer) ?? {ok: false, error: 'NATIVE_UNAVAILABLE'};
  } catch (error) {
    return {ok: false, error: messageOf(error)};
  }
}

const readPickedImage = record(
  {
    ok: flag,
    base64: rawText(),
    width: finite,
    height: finite,
    fileName: rawText(),
    byteLength: finite,
    mimeType: rawText(),
    cancelled: value => (value ? true : undefined),
    error: rawText(),
  },
  'ok',
);
