import {firstSafeHttpUrl} from '../wire/link-safety';
import {asString, firstNonEmptyId, parsePositiveNumber, parseRecord} from '../wire/raw-values';
import {MESSAGE_TYPE} from '../wire/wire-names';

/** One group message, as the socket of the web source brings it: a JSON text with these fields. */
interface ZaloWebSourceFrame {
  msgId: string;
  sentAtMs: number;
  groupId: string;
  groupName: string;
  senderId: string;
  senderName: string;
  content: string;
  isMention: boolean;
  msgType: string;
  voiceAudioUrl?: string;
}

/** Undefined: not a group message. */
export function decodeWsFrame(data: unknown): ZaloWebSourceFrame | undefined {
  const raw = parseRecord(data);
  const msgId = firstNonEmptyId(raw?.msgId);
  const groupId = firstNonEmptyId(raw?.groupId);
  const sentAtMs = parsePositiveNumber(raw?.sentAtMs);
  if (!raw || !msgId || !groupId || !sentAtMs) return undefined;
  const voiceAudioUrl = firstSafeHttpUrl(raw.voiceAudioUrl);
  return {
    msgId,
    sentAtMs,
    groupId,
    groupName: asString(raw.groupName) || groupId,
    senderId: asString(raw.senderId),
    senderName: asString(raw.senderName),
    content: asString(raw.content),
    isMention: raw.isMention === true,
    msgType: asString(raw.msgType, MESSAGE_TYPE.plainText),
    ...(voiceAudioUrl && {voiceAudioUrl}),
  };
}
