/*
 * Joins chats, web service, sockets and faults into one messenger held in memory. A phone's
 * requests go through the transport to the web service, and its sockets are looked up by session;
 * whatever happens in the chats is told to each open socket. The functions returned at the end act
 * on the same chats directly or queue faults, which later answers and sockets take out. The list
 * of sockets is shared between the news, the faults and reset.
 */
import type {ZaloDirectTransport} from '../../src/zalo/client/transport';
import type {WireMention} from '../../src/zalo/messages/incoming-message';
import {chooseReaction, mapZaloReactionToEmoji} from '../../src/zalo/messages/reactions';
import {getHeaderCaseInsensitive} from '../../src/zalo/wire/raw-values';
import {FIELD} from '../../src/zalo/wire/wire-names';
import type {Clock} from '../clock';
import {FaultQueue} from '../fault-queue';
import {createRoutes} from './api';
import {createChats, DRIVER, type Message, SIGNED_OUT} from './chats';
import {makeContent, type Post, quoteOf, textOf} from './contents';
import {type AnsweredOperation, type AnswerFault, type Fault, happensWhileOpen, type SocketFault} from './faults';
import {resolveHost} from './hosts';
import {createQrLogin} from './qr-login';
import {Socket} from './socket';
import {TextSocket} from './text-socket';
import {createWebService} from './web-service';

export type Messenger = ReturnType<typeof createMessenger>;

/** A messenger that runs on this machine: a phone reaches it by the transport, whoever tests steers it by hand. */
export function createMessenger(clock: Clock) {
  const chats = createChats(clock);
  const answerFaults = new FaultQueue<AnsweredOperation, AnswerFault>();
  const socketFaults = new FaultQueue<'socket', SocketFault>();
  const qrLogin = createQrLogin(chats, clock);
  const httpRequest = createWebService(chats, clock, answerFaults, createRoutes(chats, clock, qrLogin));
  let sockets: Socket[] = [];
  chats.listen(news => {
    // Closed sockets are dropped only here, when there is news, so other users of the list may
    // still meet some.
    sockets = sockets.filter(socket => !socket.isClosed);
    for (const socket of sockets) socket.tell(news);
  });

  const transport = {
    httpRequest,
    wsConnect(address, headers, callbacks) {
      const url = new URL(address);
      // Called for its error: an unknown host throws before a socket is made.
      resolveHost(url, 'wss');
      // The imei in the address decides twice: it selects the text socket and is what the session
      // is searched by. Without it the Cookie header is the key of the session.
      const imei = url.searchParams.get('imei');
      const session = imei
        ? [...chats.sessions.values()].find(one => one.imei === imei)
        : chats.sessions.get(getHeaderCaseInsensitive(headers, 'cookie') ?? '');
      const socket = new (imei ? TextSocket : Socket)(chats, clock, session ?? SIGNED_OUT, callbacks);
      sockets.push(socket);
      // A known session takes the next queued fault, if there is one. An unknown one is closed at
      // once and leaves the queue untouched for a later socket.
      socket.open(session ? socketFaults.take('socket') : {close: 4401, reason: 'Unknown session'});
      return socket;
    },
    wsSend(socket, data) {
      if (typeof data === 'string') socket.sendText(data);
      else socket.sendBinary(data);
    },
    wsClose: socket => socket.close(),
    // Uses the same web service as other requests, so a status other than 200 becomes a failed
    // result here. The length is that of the decoded bytes: "AAAA" counts as 3.
    async downloadAudioBase64(url, cookies = '') {
      const request = {url, method: 'GET', headers: {Cookie: cookies}, includeBase64: true};
      const {status, headers, bodyBase64: base64 = ''} = await httpRequest(request);
      if (status !== 200) return {ok: false, error: `HTTP ${status}`};
      const mimeType = headers['Content-Type'] ?? '';
      return {ok: true, base64, mimeType, byteLength: Buffer.byteLength(base64, 'base64')};
    },
  } satisfies ZaloDirectTransport;

  // Throws on an unknown id, so that a wrong id in a test shows at the call and not in a later
  // comparison.
  const messageWith = (id: string) => {
    const message = chats.messages.find(one => one.id === id);
    if (!message) throw new Error(`No message ${id}`);
    return message;
  };

  /** Everybody is "-1". */
  const mentionIn = (text: string, uid: string): WireMention => {
    const name = uid === '-1' ? '@All' : `@${chats.accounts.get(uid)?.name}`;
    return {uid, pos: text.indexOf(name), len: name.length, type: uid === '-1' ? 1 : 0};
  };

  return {
    chats,
    // Phones share this one object; they are told apart by the cookie or imei they send.
    transport: () => transport,

    /** By the driver, when nobody is named. */
    post({from = DRIVER.id, to, quote, mentions = [], ...post}: MemberPost): Message {
      return chats.post({
        from,
        to,
        ...makeContent(post, chats),
        quote: quote === undefined ? undefined : quoteOf(messageWith(quote), chats),
        mentions: mentions.map(uid => mentionIn(post.text ?? '', uid)),
      });
    },
    /** What a group has read, or a person of the driver's. */
    read: (chat: string) =>
      chats.messages
        .filter(({to, recalls}) => to === chat && !recalls)
        .map(message => ({
          id: message.id,
          from: message.from,
          type: message.type,
          text: textOf(message),
          quote: message.quote?.[FIELD.globalMessageId],
          mentions: message.mentions?.map(({uid}) => uid),
          isRecalled: message.isRecalled,
          reactions: Array.from(message.reactions.values(), ({icon, type}) => mapZaloReactionToEmoji(icon, type)),
        })),
    // Recalled in the name of whoever wrote the message, so the caller need not say who.
    recall(id: string) {
      const message = messageWith(id);
      chats.recall(message, message.from);
    },
    /** Without an emoji the reaction is taken back. */
    react(id: string, by: string, emoji = '') {
      const {rIcon, rType} = chooseReaction({emoji});
      chats.react(messageWith(id), by, {icon: rIcon, type: rType});
    },

    // A fault for an answer waits until its operation is called. One for a socket happens at once
    // if a socket is open and the fault allows it.
    fail(...[where, fault, times]: Fault) {
      if (where !== 'socket') {
        answerFaults.add(where, fault, times);
        return;
      }
      // Added before anything is taken, so the queue stays the one source of faults. A single take
      // serves all open sockets; "never opens", "no key" and a late key are passed over by
      // happensWhileOpen and wait for the next socket.
      socketFaults.add(where, fault, times);
      const open = sockets.filter(socket => !socket.isClosed);
      const now = open.length > 0 && socketFaults.take(where, happensWhileOpen);
      if (now) for (const socket of open) socket.suffer(now);
    },
    /** Of the answers that were to fail no more will. */
    mend: () => answerFaults.clear(),
    addGroups: chats.addGroups,
    scanQr: qrLogin.scan,
    confirmQr: qrLogin.confirm,

    /** Forgets every post, fault, login and added group: pages that an earlier test left open fall silent. */
    reset() {
      // 4401 is a code after which the client does not connect again. Should an old page try all
      // the same, its session is gone and wsConnect closes the socket with that code.
      for (const socket of sockets) socket.end(4401, 'Signed out');
      answerFaults.clear();
      socketFaults.clear();
      chats.sessions.clear();
      chats.forgetAddedGroups();
      chats.forget();
    },
  };
}

interface MemberPost extends Post {
  /** A group or a person. */
  to: string;
  /**
   * The driver, when left out.
   */
  from?: string;
  /** The id of the message that is answered. */
  quote?: string;
  /**
   * Account ids, or "-1" for everybody; the text must hold each name as mentionIn builds it.
   */
  mentions?: string[];
}
