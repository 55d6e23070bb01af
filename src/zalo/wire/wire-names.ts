/** The messenger's field names. Its short ones, such as "ts" and "url", stand where they are used. */
export const FIELD = {
  // every request's query
  apiVersion: 'apiVersion',
  apiType: 'apiType',

  // login and server information
  sessionKey: 'sessionKey',
  websocketList: 'websocketList',
  serviceMap: 'serviceMap',
  firstServerTime: 'firstServerTime',
  secondServerTime: 'secondServerTime',
  firstSettings: 'firstSettings',
  secondSettings: 'secondSettings',
  nestedSettings: 'nestedSettings',
  innermostSettings: 'innermostSettings',
  pingInterval: 'pingInterval',
  rotateCodeList: 'rotateCodeList',
  phonebook: 'phonebook',
  phonebookVersion: 'phonebookVersion',

  // socket frames
  cipherKey: 'cipherKey',
  innerData: 'innerData',
  directMessages: 'directMessages',
  groupMessages: 'groupMessages',
  controls: 'controls',
  directReactions: 'directReactions',
  groupReactions: 'groupReactions',
  actionType: 'actionType',

  // messages, and what names them in reactions, recalls and answers
  messageId: 'messageId',
  globalMessageId: 'globalMessageId',
  clientMessageId: 'clientMessageId',
  sender: 'sender',
  recipient: 'recipient',
  groupId: 'groupId',
  messageType: 'messageType',
  content: 'content',
  mentions: 'mentions',
  quote: 'quote',
  senderDisplayName: 'senderDisplayName',
  propertyExtension: 'propertyExtension',
  undoMarker: 'undoMarker',
  undoneMessage: 'undoneMessage',

  // the quote in a message
  ownerId: 'ownerId',
  clientMessageType: 'clientMessageType',
  attachment: 'attachment',

  // reactions
  secondActor: 'secondActor',
  thirdActor: 'thirdActor',
  thirdThread: 'thirdThread',
  fourthThread: 'fourthThread',
  reactionIcon: 'reactionIcon',
  reactionType: 'reactionType',
  removedFlag: 'removedFlag',
  targetList: 'targetList',
  firstTargetId: 'firstTargetId',
  secondTargetId: 'secondTargetId',
  firstTargetClientId: 'firstTargetClientId',
  secondTargetClientId: 'secondTargetClientId',

  // the content of a message
  nestedParameters: 'nestedParameters',
  title: 'title',
  thirdTitle: 'thirdTitle',
  name: 'name',
  description: 'description',
  secondDescription: 'secondDescription',
  link: 'link',
  thumbnail: 'thumbnail',
  secondThumbnail: 'secondThumbnail',
  fullSize: 'fullSize',
  normalSize: 'normalSize',
  firstAudio: 'firstAudio',
  secondAudio: 'secondAudio',
  thirdAudio: 'thirdAudio',
  fourthAudio: 'fourthAudio',
  duration: 'duration',
  album: 'album',
  size: 'size',
  firstWidth: 'firstWidth',
  secondWidth: 'secondWidth',
  thirdWidth: 'thirdWidth',
  videoWidth: 'videoWidth',
  firstHeight: 'firstHeight',
  secondHeight: 'secondHeight',
  thirdHeight: 'thirdHeight',
  videoHeight: 'videoHeight',
  fileName: 'fileName',
  extension: 'extension',
  fileSize: 'fileSize',
  secondFileSize: 'secondFileSize',
  /** Of stickers and of mentions. */
  type: 'type',
  category: 'category',
  firstStickerImage: 'firstStickerImage',
  secondStickerImage: 'secondStickerImage',
  thirdStickerImage: 'thirdStickerImage',
  secondLatitude: 'secondLatitude',
  secondLongitude: 'secondLongitude',
  thirdLongitude: 'thirdLongitude',
  firstAddress: 'firstAddress',
  secondAddress: 'secondAddress',

  // people: contact cards, profiles, members
  action: 'action',
  firstPhone: 'firstPhone',
  secondPhone: 'secondPhone',
  thirdPhone: 'thirdPhone',
  firstUserId: 'firstUserId',
  secondUserId: 'secondUserId',
  thirdUserId: 'thirdUserId',
  contactName: 'contactName',
  displayName: 'displayName',
  secondDisplayName: 'secondDisplayName',
  accountName: 'accountName',
  secondAccountName: 'secondAccountName',
  avatar: 'avatar',
  profileMap: 'profileMap',

  // groups
  groupVersionMap: 'groupVersionMap',
  groupInformationMap: 'groupInformationMap',
  version: 'version',
  creator: 'creator',
  memberCount: 'memberCount',
  secondAvatar: 'secondAvatar',
  firstLastMessageTime: 'firstLastMessageTime',
  secondLastMessageTime: 'secondLastMessageTime',
  adminList: 'adminList',
  firstMemberIdList: 'firstMemberIdList',
  secondMemberIdList: 'secondMemberIdList',
  memberRecordList: 'memberRecordList',

  // sending
  groupFlag: 'groupFlag',
  deviceId: 'deviceId',
  mentionList: 'mentionList',
  quotedSender: 'quotedSender',
  quotedMessageId: 'quotedMessageId',
  quotedClientId: 'quotedClientId',
  quotedType: 'quotedType',
  quotedTime: 'quotedTime',
  quotedText: 'quotedText',
  quotedTtl: 'quotedTtl',
  quoteAttachment: 'quoteAttachment',
  reference: 'reference',

  // what a forward answers
  successList: 'successList',
  failList: 'failList',
  clientId: 'clientId',
  errorCode: 'errorCode',
  errorMessage: 'errorMessage',
  secondErrorMessage: 'secondErrorMessage',

  // uploads
  uploadChunk: 'uploadChunk',
  photoId: 'photoId',
  fileId: 'fileId',
  highResolution: 'highResolution',
} as const;

/** A group, or one other person. */
export type ThreadType = 'GROUP' | 'USER';

/** The names under which the login gives the address of each service. */
export const SERVICE = {
  messages: {GROUP: 'groupMessage', USER: 'userMessage'},
  groupList: 'groupList',
  profile: 'profile',
  reaction: 'reaction',
  file: 'file',
  sticker: 'sticker',
} as const;

const ofEither = (name: string) => ({GROUP: `/api/group/${name}`, USER: `/api/message/${name}`});

export const PATH = {
  loginInfo: '/api/login/getLoginInfo',
  serverInfo: '/api/login/getServerInfo',
  groupList: '/api/group/getlg/v4',
  groupInformation: '/api/group/getmg-v2',
  profiles: '/api/social/friend/getprofiles/v2',
  stickerDetail: '/api/message/sticker/sticker_detail',

  /** Goes on with "/" and what is sent: one of the last four operations below. */
  thread: ofEither('send'),
  forward: ofEither('forward'),
  recall: ofEither('recall'),
  reaction: ofEither('reaction'),
  delete: ofEither('delete'),
  photoUpload: ofEither('photo/upload'),
  photoSend: ofEither('photo/send'),
  voiceUpload: ofEither('voice/upload'),
  voiceSend: ofEither('voice/send'),

  qrGenerate: '/account/authen/qr/generate',
  qrPoll: '/account/authen/qr/poll',
  webReply: '/api/group/sendmsg',
} as const;

/** Requests as error texts and signatures name them. No two may be alike: some log the driver out, others never do. */
export const OPERATION = {
  login: 'getLoginInfo',
  serverInfo: 'getServerInfo',
  groupList: 'groupList',
  groupInformation: 'groupInformation',
  profiles: 'profiles',
  stickerDetail: 'stickerDetail',
  forward: 'forward',
  recall: 'recall',
  reaction: 'reaction',
  delete: 'delete',
  photoUpload: 'photoUpload',
  photoSend: 'photoSend',
  voiceUpload: 'voiceUpload',
  voiceSend: 'voiceSend',

  sendToUser: 'sms',
  sendToGroup: 'text',
  sendMention: 'mention',
  sendQuote: 'quote',
} as const;

export const MESSAGE_TYPE = {
  plainText: 'webchat',
  photo: 'chat.photo',
  voice: 'chat.voice',
  location: 'chat.location.new',
  video: 'chat.video.msg',
  file: 'share.file',
  sticker: 'chat.sticker',
  animation: 'chat.gif',
  contactCard: 'chat.contact',
  secondContactCard: 'share.contact',
  /** A contact card in some messages only. */
  mixedCard: 'chat.recommended',
  itemParameter: 'chat.item',
  undo: 'chat.undo',
  /** The action type of a control notice: the messenger is done with an uploaded file. */
  uploadCompleted: 'file_done',
} as const;
