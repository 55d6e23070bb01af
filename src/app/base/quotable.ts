import {isRecord} from '../../base/guards';
import type {LiveChatMessage} from '../../store/chat-message';

/** A stored message as the messenger's client quotes it. Of some the type was never told. */
export const quotable = ({propertyExt, rawContent, msgType = 'webchat', ...message}: LiveChatMessage) => ({
  ...message,
  msgType,
  rawContent,
  ...(isRecord(propertyExt) && {propertyExt}),
});
