/**
 * What carries the client's traffic. Nothing may hang: connecting ends within 10 s, an API call within 30 s,
 * an upload or download within 120 s. No request follows a redirect, or its cookies would reach another host.
 */
export interface ZaloDirectTransport {
  /** Any HTTP status is an answer; it fails only without one. */
  httpRequest(request: ZaloHttpRequest): Promise<ZaloHttpResponse>;
  /** A throw counts as a close with code 1006. */
  wsConnect(
    url: string,
    headers: Record<string, string>,
    callbacks: ZaloSocketCallbacks,
  ): ZaloSocketHandle | Promise<ZaloSocketHandle>;
  /** Bytes go as a binary frame, text as a text frame. A throw, or false, means that the socket is gone. */
  wsSend(socket: ZaloSocketHandle, data: Uint8Array | string): unknown;
  /** No onClose follows. */
  wsClose(socket: ZaloSocketHandle, code: number, reason: string): void;
  downloadAudioBase64(url: string, cookies?: string): Promise<ZaloAudioDownloadResult>;
}

export interface ZaloHttpRequest {
  url: string;
  method: string;
  headers?: Record<string, string>;
  bodyText?: string | undefined;
  /** Raw bytes. Wins over bodyText. */
  bodyBase64?: string | undefined;
  /** Asks for the answer's raw bytes as well. */
  includeBase64?: boolean;
}

export interface ZaloHttpResponse {
  status: number;
  headers: Record<string, string>;
  bodyText: string;
  bodyBase64?: string | undefined;
  latencyMs: number;
}

export interface ZaloSocketCallbacks {
  onOpen(): void;
  onBinaryFrame(bytes: Uint8Array): void;
  onTextFrame?(text: string): void;
  /** Ends nothing by itself: onClose follows. */
  onError(message: string): void;
  onClose(event: {code: number; reason: string}): void;
}

export interface ZaloSocketHandle {
  sendBinary(bytes: Uint8Array): void;
  sendText(text: string): void;
  close(): void;
}

export interface ZaloAudioDownloadResult {
  ok: boolean;
  base64?: string | undefined;
  mimeType?: string | undefined;
  byteLength?: number | undefined;
  error?: string | undefined;
}
