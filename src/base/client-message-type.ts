/** The number by which the messenger knows a type when a message is quoted, reacted to or deleted. */
export const getClientMessageType = (msgType = ''): number => NUMBERS.get(msgType.trim()) ?? 1;

const NUMBERS = new Map([
  ['chat.voice', 31],
  ['chat.photo', 32],
  ['chat.sticker', 36],
  ['chat.doodle', 37],
  ['chat.recommended', 38],
  ['chat.link', 38],
  ['chat.location.new', 43],
  ['chat.video.msg', 44],
  ['share.file', 46],
  ['chat.gif', 49],
]);
