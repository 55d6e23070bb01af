import type {NativeEvents} from '../../base/native-module';
import type {ZaloSessionCredentials} from '../client/client-records';

/** The phone's module, and its view: the messenger's web page, which takes a style and nothing else. */
export const ZALO_BRIDGE = 'QuillbernZaloWebBridge';

/**
 * What the phone's module does for the app: it shows the messenger's web page, keeps the session that the driver
 * opened there, and carries the traffic of the app's own client.
 *
 * The page may lead anywhere: what its scripts can call is there for the messenger's own hosts alone, by https, and in no
 * frame of another one.
 *
 * Every answer that is not a promise is there in the same step. Bytes travel as base64 without line breaks (NO_WRAP).
 * No cookie ever stands in a log or an error text.
 */
export interface ZaloBridgeModule extends ZaloBridgeTransport {
  /** "LOGGED_IN" while the page is signed in. */
  getState(): {stage?: string};
  reloadChat(): boolean;
  /** The page costs memory and battery: it sleeps while the app's own client is connected. */
  parkWebView(): boolean;
  resumeWebView(): boolean;

  refreshQr(): boolean;
  /** A login without the page. Codes and progress come as "onZaloQrState", the session as "onZaloSessionReady". */
  startFastQrLogin(): boolean;
  cancelFastQrLogin(): boolean;
  /** Takes the `dataUrl` of the QR state. */
  saveQrImageToGallery(dataUrl: string): Promise<{ok: boolean; error?: string}>;

  /** The groups come as "onZaloGroups". */
  scanGroups(): boolean;
  /** Both find the group by its name alone: false, and nothing done, when two groups are called so. */
  openGroup(groupName: string): boolean;
  /** True only when the text was posted. */
  sendReplyToGroup(groupName: string, text: string): boolean;

  /** Saves the session of the page. */
  extractSession(): boolean;
  /** Stored encrypted with a key of the Android Keystore, and left out of the system's backups. */
  getSavedSession(): ZaloSessionCredentials | null;
  clearSavedSession(): boolean;
  /** Signs the page out, and forgets its cookies. */
  logoutClearSession(): boolean;

  /** Whether the socket below is open. */
  isWsConnected(): boolean;

  /** Up to 2.5 MB. Errors: "IMAGE_TOO_LARGE", "IMAGE_DECODE_FAILED", "PICKER_UNAVAILABLE". */
  pickImageForUpload(): Promise<PickedImageResult>;
}

/** No request and no socket follows a redirect: OkHttp would take the Cookie header along to another host. */
export interface ZaloBridgeTransport extends NativeEvents<keyof ZaloBridgeEvents> {
  /**
   * Any status is an answer. It rejects only without one, at the latest after 30 s, or after 120 s for a multipart
   * body. The headers are a JSON record, the body is base64.
   */
  httpRequest(
    url: string,
    method: string,
    headers: string | null,
    body: string | null,
    options?: {includeBase64: boolean},
  ): Promise<{
    status: number;
    headers?: Record<string, string>;
    bodyText?: string;
    /** When asked for. */
    bodyBase64?: string;
    latencyMs?: number;
  }>;
  /** Ends after 120 s at the latest. */
  downloadAudioBase64(
    url: string,
    cookies: string | null,
  ): Promise<{ok: boolean; base64?: string; mimeType?: string; byteLength?: number; error?: string}>;

  /**
   * Starts the app's one socket. Within 10 s it is open or closed. Whatever ends it, "onWsClosed" is its last event:
   * - OkHttp calls nothing after `onFailure`: send "onWsError" there, then "onWsClosed" with the code 1006.
   * - Answer `onClosing` with a close, or `onClosed` never comes.
   */
  wsConnect(url: string, cookie: string | null, userAgent: string | null): boolean;
  /** One binary frame; false when the socket is closed. */
  wsSendBase64(frame: string): boolean;
  wsSendText?(frame: string): boolean;
  wsDisconnect(): void;
  /** Each socket has a higher number than the one before, from `wsConnect` on. Its events carry it. */
  wsCurrentSeq?(): number;
}

export interface ZaloBridgeEvents {
  onZaloState: {stage: string};
  onZaloMessage: ZaloWebViewMessage;
  onZaloGroups: {groups?: DiscoveredGroup[]};
  onZaloSessionReady: ZaloSessionCredentials;
  onZaloQrState: QrState;

  onWsOpen: {seq?: number};
  onWsBinaryFrame: {seq?: number; base64: string};
  onWsTextFrame: {seq?: number; text?: string};
  onWsError: {seq?: number; message?: string};
  /** 1006, or no code: the line broke. */
  onWsClosed: {seq?: number; code?: number; reason?: string};
}

/** A group message as the page shows it. */
export interface ZaloWebViewMessage {
  /** May be empty. */
  groupId: string;
  groupName: string;
  senderName: string;
  text: string;
  /** 0: unknown. */
  timestampMs: number;
  hasVoiceNote: boolean;
  isMention: boolean;
}

/** A chat group that the account belongs to. */
export interface DiscoveredGroup {
  groupId?: string;
  groupName: string;
  /** The line under the name. */
  preview?: string;
  unread?: boolean;
  memberCount?: number;
  avatarUrl?: string;
}

/** How far a login by QR code has come. */
export interface QrState {
  /** The code as an image; empty while there is none. */
  dataUrl: string;
  expired: boolean;
  scanned: boolean;
  confirmed?: boolean;
  updatedAtMs: number;
  /** The code comes from the login without the page. */
  fastHttp?: boolean;
  /** That login gave up: the page has to show its own code. */
  fallbackWebView?: boolean;
  /** Whoever scanned the code. */
  displayName?: string;
  avatar?: string;
}

/** The image that the driver chose, or why there is none. */
export interface PickedImageResult {
  ok: boolean;
  base64?: string;
  width?: number;
  height?: number;
  fileName?: string;
  byteLength?: number;
  mimeType?: string;
  cancelled?: true;
  error?: string;
}
