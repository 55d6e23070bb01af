export type * from './client/client-records';
export {ZaloDirectClient} from './client/direct-client';
export type * from './client/transport';
export {ZaloClockOffset} from './line/clock-offset';
export {ZaloConnectionGuard, type ZaloConnectionState, type ZaloConnectionTelemetry} from './line/connection-guard';
export {ReplyRateLimitGuard} from './line/send-rate-limit';
export {ZaloSocketLivenessMonitor} from './line/socket-liveness';
export {
  buildQuoteTargetFromMessage,
  parseRawRealtimeMessage,
  type WireMention,
  type ZaloQuoteTarget,
  type ZaloRealtimeMessage,
  type ZaloUndoEvent,
} from './messages/incoming-message';
export {
  buildDeleteMessagePayload,
  buildForwardMessagePayload,
  buildMultipartChunkBody,
  buildReactionPayload,
  buildSendMessagePayload,
  buildUndoMessagePayload,
} from './messages/outgoing-payloads';
export {
  mapZaloReactionToEmoji,
  parseRawReactionEvent,
  parseRawReactionEvents,
  ZALO_REACTION_PRESETS,
  type ZaloReactionEvent,
} from './messages/reactions';
export {QrLoginController, type QrLoginSnapshot} from './phone/qr-login';
export {ZaloWebSource, type ZaloWebSourceOptions} from './phone/web-source';
export {base64ToBytes, bytesToBase64, utf8ToBytes} from './wire/bytes';
export * from './wire/endpoints';
export {getZaloErrorMessageVi, ZaloDirectError, type ZaloErrorCode} from './wire/errors';
export {parseJsonPreservingLargeIds} from './wire/large-id-json';
export {
  isAllowedZaloHostname,
  isAllowedZaloHttpsUrl,
  isAllowedZaloWssUrl,
  isSafeHttpUrl,
  normalizeAllowedZaloHttpsUrl,
} from './wire/link-safety';
export {
  createLoginEncryptedParams,
  decodeWsBinaryFrame,
  decryptLoginResponse,
  decryptZaloJson,
  encodeWsBinaryFrame,
  encryptZaloData,
  getClientMessageType,
  getSignKey,
} from './wire/protocol-codec';
