/*
 * Plays the messenger for tests: each session that the app connects gets a real
 * `ZaloDirectClient`, but its sending, asking and listening are replaced. What the app sends lands
 * in the lists of one service that all clients share, and the answers come from functions there
 * that a test may replace. In the other direction, the test's calls go as events to the listeners
 * of the newest client. So the app has to connect before a test can let a message arrive.
 */
import {ZaloDirectClient, type ZaloGroupSummary, type ZaloRealtimeMessage} from '../../zalo';
import type {ClientEvents, ClientListener} from '../../zalo/client/client-context';
import type {ZaloSessionCredentials} from '../../zalo/client/client-records';
import type {ZaloLoginInfo} from '../../zalo/client/login';
import type {ZaloSendResult} from '../../zalo/client/sending';
import type {ZaloDirectTransport} from '../../zalo/client/transport';
import type {ZaloSendRequest, ZaloUndoRequest} from '../../zalo/messages/outgoing-payloads';
import {createEvents} from '../base/events';

/** The messenger as the app's client shows it. */
export function createTestMessenger() {
  const clients: ReturnType<typeof createTestClient>[] = [];
  // Events go to the newest client alone: once the app has connected twice, listeners on the first
  // client hear nothing more from here.
  const current = () => {
    const client = clients.at(-1);
    if (!client) throw new Error('The app has not connected yet');
    return client;
  };

  const service: Service = {
    sent: [],
    undone: [],
    asked: [],
    answers: createAnswers(),
    groups: [],
    login: async () => {},
    async answerSend() {
      // `send` writes the request down before it asks for the answer, so the count starts at 1:
      // the first message gets `901` and `911`, the second `902` and `912`.
      const number = service.sent.length;
      return {ok: true, msgId: `90${number}`, cliMsgId: `91${number}`, latencyMs: 40, appliedJitterMs: 0};
    },
  };

  // This adds to the service itself and returns it, so an answer that a test sets on the messenger
  // is the one that the clients look up.
  return Object.assign(service, {
    /** All that the app has made, the one in use last. */
    clients,
    connect(session: ZaloSessionCredentials) {
      const client = createTestClient(session, service);
      clients.push(client);
      return client;
    },

    receives: (message: Partial<ZaloRealtimeMessage>) => current().tell('message', [describe(message)]),
    /** The history after a new connection. */
    replays: (...messages: Partial<ZaloRealtimeMessage>[]) =>
      current().tell('oldMessages', [messages.map(describe), messages[0]?.threadType ?? 'GROUP']),
    recalls(message: Partial<ZaloRealtimeMessage>) {
      // Filled in by the same rule as the message, so that the ids match: `{msgId: '55'}` gets the
      // client id `cli-55` both when it arrives and when it is recalled. The time is that of the
      // recall unless the test gives one.
      const {msgId, cliMsgId, threadId, threadType, senderId, isSelf, timestampMs} = describe(message);
      current().tell('undo', [{msgId, cliMsgId, threadId, threadType, senderId, isSelf, timestampMs}]);
    },
    tells: <Kind extends keyof ClientEvents>(kind: Kind, ...values: ClientEvents[Kind]) => current().tell(kind, values),
    /** Moves the connection: `messenger.connection().markQrExpired()` ends the login. */
    connection: () => current().getConnectionGuard(),
  });
}

/** What all clients share. A test replaces the answers as it likes. */
interface Service {
  sent: ZaloSendRequest[];
  undone: ZaloUndoRequest[];
  /** Whatever else the app has sent or looked up. */
  asked: {way: Way; request: unknown}[];
  answers: Pick<ZaloDirectClient, Way>;
  groups: ZaloGroupSummary[];
  /** A login that fails throws. */
  login(): Promise<void>;
  answerSend(request: ZaloSendRequest): Promise<ZaloSendResult>;
}

type Way = keyof ReturnType<typeof createAnswers>;

const createAnswers = () => {
  // Photo, voice and place share these ids, however many are sent.
  const ids = {msgId: '801', cliMsgId: '802', latencyMs: 40};
  return {
    sendPhotoMessage: async () => ({ok: true, ...ids, photoUrl: 'https://photo.example/1'}),
    sendVoiceMessage: async () => ({ok: true, ...ids, voiceUrl: 'https://voice.example/1'}),
    sendLocationMessage: async ({lat, lng, title}) => ({
      ok: true,
      ...ids,
      text: '📍 Vị trí',
      location: {lat, lng, ...(title && {title})},
    }),
    sendReaction: async () => ({ok: true, latencyMs: 40, emoji: '', rIcon: '', rType: 0}),
    deleteMessage: async () => ({ok: true, latencyMs: 40}),
    undoMessage: async () => ({ok: true, latencyMs: 40}),
    requestOlderHistory: async () => ({ok: true}),
    getGroupMembers: async () => [{uid: '777', displayName: 'Anh Tuấn'}],
    getStickerDetail: async id => ({ok: true, url: `https://sticker.example/${id}`}),
    async forwardMessage({threadIds}) {
      // Every thread succeeds, with ids of its own: thread `5` gets `5-post` and `5-cli`.
      const success = threadIds.map(threadId => ({threadId, msgId: `${threadId}-post`, clientId: `${threadId}-cli`}));
      return {ok: true, success, fail: [], usedFallback: false, latencyMs: 40};
    },
    fetchVoiceNoteBase64: async () => ({ok: true, base64: 'AAAA', mimeType: 'audio/mp4'}),
  } satisfies Partial<ZaloDirectClient>;
};

/** A message of the group "1234", posted now. */
const describe = (message: Partial<ZaloRealtimeMessage>): ZaloRealtimeMessage => ({
  msgId: '1001',
  cliMsgId: `cli-${message.msgId ?? '1001'}`,
  threadId: '1234',
  threadType: 'GROUP',
  groupName: 'Hội Xe Nội Bài',
  senderId: '777',
  senderName: 'Anh Tuấn',
  isSelf: false,
  text: '',
  hasVoiceNote: false,
  msgType: 'webchat',
  mentions: [],
  isMentioningSelf: false,
  timestampMs: Date.now(),
  receivedAtMs: Date.now(),
  decodeLatencyMs: 0,
  ...message,
});

/** A real client without a line: what it would send or ask goes to the test. */
function createTestClient(session: ZaloSessionCredentials, service: Service) {
  const {on, tell} = createEvents<ClientEvents>();
  const listen =
    <Kind extends keyof ClientEvents>(kind: Kind) =>
    (listener: ClientListener<Kind>) =>
      on(kind, values => listener(...values));
  // Methods that are not replaced below stay the real ones. Where one of them goes to the network,
  // it meets `NO_LINE`.
  const client = new ZaloDirectClient(session, NO_LINE, {selfListen: true});
  const guard = client.getConnectionGuard();
  let loginInfo: ZaloLoginInfo | null = null;

  async function send(request: ZaloSendRequest) {
    // Written down first, so a message whose answer fails or throws is in the list too. Quotes
    // come through here as well.
    service.sent.push(request);
    return service.answerSend(request);
  }

  return Object.assign(client, {
    tell,
    onMessage: listen('message'),
    onOldMessages: listen('oldMessages'),
    onUndo: listen('undo'),
    onReaction: listen('reaction'),
    onCipherKey: listen('cipherKey'),
    onUserResolved: listen('userResolved'),
    onGroupMetaResolved: listen('groupMetaResolved'),
    onError: listen('error'),

    async authenticate() {
      guard.markAuthenticating();
      // If the login throws, `loginInfo` stays as it was and the guard stays where
      // `markAuthenticating` put it.
      await service.login();
      loginInfo = {...LOGIN, uid: session.uid ?? LOGIN.uid};
      return loginInfo;
    },
    async connectRealtime() {
      guard.markConnected('wss://line.example');
      tell('cipherKey', ['key']);
    },
    getLoginInfo: () => loginInfo,
    // Read from the guard, so a test that moves the connection changes this answer too.
    isWsConnected: () => guard.getState() === 'CONNECTED',
    requestRecentHistory: (): boolean => false, // A test brings the pages itself.
    probeOrReconnect: async () => 'PINGED' as const,

    getAllGroups: async () => service.groups,
    sendMessage: send,
    sendMessageQuote: send,
    ...listenIn(service),
    // Has to stand behind `listenIn`, which brings an `undoMessage` of its own: the later one
    // wins, and the request goes to `undone` instead of `asked`.
    undoMessage(request: ZaloUndoRequest) {
      service.undone.push(request);
      return service.answers.undoMessage(request);
    },
  });
}

/** Each way as the client offers it: written down, then answered. */
function listenIn(service: Service): Pick<ZaloDirectClient, Way> {
  // The names are taken when the client is made, but the functions are looked up at each call, so
  // an answer replaced later still counts.
  const ways = Object.keys(service.answers) as Way[];
  const listen =
    (way: Way) =>
    (...request: [never]) => {
      // Only the first argument is kept for the test; the answer gets them all.
      service.asked.push({way, request: request[0]});
      return service.answers[way](...request);
    };
  return Object.fromEntries(ways.map(way => [way, listen(way)])) as unknown as Pick<ZaloDirectClient, Way>;
}

const LOGIN: ZaloLoginInfo = {
  uid: 'driver',
  zpwEnk: '',
  zpwWs: ['wss://line.example'],
  serviceMap: new Map(),
  phonebookVersion: 1,
  pingIntervalMs: 25_000,
  rotateErrorCodes: [],
};

const fail = () => Promise.reject(new Error('No line in tests'));
/**
 * Requests and connections reject, so a real method that reaches for the network fails at once
 * instead of waiting for a reply.
 */
const NO_LINE: ZaloDirectTransport = {
  httpRequest: fail,
  wsConnect: fail,
  wsSend() {},
  wsClose() {},
  downloadAudioBase64: async () => ({ok: false}),
};

export const makeGroup = (groupId: string): ZaloGroupSummary => ({
  groupId,
  name: `Hội xe ${groupId}`,
  totalMember: 9,
  avatarUrl: '',
  lastMsgTs: 0,
});
