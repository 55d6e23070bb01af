export {base64ToBytes, bytesToBase64, bytesToUtf8, utf8ToBytes} from './bytes';
export type * from './client-records';
export {ZaloClockOffset} from './clock-offset';
export {ZaloConnectionGuard, type ZaloConnectionState, type ZaloConnectionTelemetry} from './connection-guard';
export {ZaloDirectClient} from './direct-client';
export * from './endpoints';
export {getZaloErrorMessageVi, ZaloDirectError, type ZaloErrorCode} from './errors';
export {
  buildQuoteTargetFromMessage,
  parseRawRealtimeMessage,
  type WireMention,
  type ZaloQuoteTarget,
  type ZaloRealtimeMessage,
  type ZaloUndoEvent,
} from './incoming-message';
export {parseJsonPreservingLargeIds} from './large-id-json';
export {
  isAllowedZaloHostname,
  isAllowedZaloHttpsUrl,
  isAllowedZaloWssUrl,
  isSafeHttpUrl,
  normalizeAllowedZaloHttpsUrl,
} from './link-safety';
export {
  buildDeleteMessagePayload,
  buildForwardMessagePayload,
  buildMultipartChunkBody,
  buildReactionPayload,
  buildSendMessagePayload,
  buildUndoMessagePayload,
} from './outgoing-payloads';
export {
  createLoginEncryptedParams,
  decodeWsBinaryFrame,
  decryptLoginResponse,
  decryptZaloJson,
  encodeWsBinaryFrame,
  encryptZaloData,
  getClientMessageType,
  getSignKey,
} from './protocol-codec';
export {QrLoginController, type QrLoginSnapshot} from './qr-login';
export {
  mapZaloReactionToEmoji,
  parseRawReactionEvent,
  parseRawReactionEvents,
  ZALO_REACTION_PRESETS,
  type ZaloReactionEvent,
} from './reactions';
export {ReplyRateLimitGuard} from './send-rate-limit';
export {ZaloSocketLivenessMonitor} from './socket-liveness';
export type * from './transport';
export {ZaloWebSource, type ZaloWebSourceOptions} from './web-source';
