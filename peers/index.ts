/*
 * Puts the messenger, the trip server and their control operations behind one HTTP handler and one
 * upgrade handler, which the caller attaches to its own server. Requests are looked up by method
 * and path, sockets by their address, and both are checked for their origin before they are
 * served. All peers share one clock; when a page brings another time, the chats are emptied and
 * the evening is played from the start.
 */
import {readFileSync} from 'node:fs';
import type {IncomingMessage, ServerResponse} from 'node:http';
import type {Duplex} from 'node:stream';
import {text} from 'node:stream/consumers';
import {type WebSocket, WebSocketServer} from 'ws';
import {createClock, type PageClock} from './clock';
import {playEvening} from './messenger/evening';
import {addressOf} from './messenger/hosts';
import {createMessenger} from './messenger/messenger';
import {notifyPhone} from './messenger/notifications';
import {carryFrames} from './messenger/page-socket';
import {showChats} from './messenger/web-chat';
import {answerPage, tellTrips} from './server/page-line';
import {createServer} from './server/server';

interface Reply {
  type: string;
  body: string | Uint8Array;
}
type Route = (body: string, query: URLSearchParams) => Reply | Promise<Reply>;

/** The services that the app talks to, played on the page's own port. */
export function startPeers({evening, accountFile}: {evening: boolean; accountFile?: string}) {
  const clock = createClock();
  const messenger = createMessenger(clock);
  const {chats, transport, ...operations} = messenger;
  const server = createServer(clock, {file: accountFile});

  let endEvening: (() => void) | undefined;
  // The old evening is ended before the chats are emptied, so that nothing of it is posted into
  // the new ones. Listeners are told last, when the new state is there to be read.
  const begin = () => {
    endEvening?.();
    chats.forget();
    if (evening) endEvening = playEvening(chats, clock);
    chats.tell({kind: 'anew'});
  };
  /** The evening begins when somebody looks; by another clock its history would lie in the future, or long ago. */
  const welcome = (page: PageClock = {}) => {
    // follow has to run first, as it sets the clock by which begin then plays. After a plain
    // reload it gives false, and a running evening goes on undisturbed.
    if (clock.follow(page) || (evening && !endEvening)) begin();
  };

  const routes = new Map<string, Route>([
    [
      'POST /peer/start',
      body => {
        // Comes before signIn, because it may empty the chats.
        welcome(JSON.parse(body));
        server.renewTraffic();
        const {cookies, imei, uid} = chats.signIn();
        return json({session: {cookies, imei, uid}, signingKey: server.signingKey});
      },
    ],
    [
      'POST /peer/zalo/http',
      async body => json(await transport().httpRequest({...JSON.parse(body), includeBase64: true})),
    ],
    [
      'GET /peer/zalo/chat',
      (_, query) => {
        // A missing pace becomes 0 and a word becomes NaN; neither is above 0, so the clock keeps
        // the pace it has. With pace=60 a minute passes in each second.
        const pace = Number(query.get('pace'));
        welcome(pace > 0 ? {pace} : {});
        const page = readFileSync(new URL('./messenger/chat-page.html', import.meta.url), 'utf8');
        return {type: 'text/html', body: page.replace('LOGIN_HOST', addressOf('id'))};
      },
    ],
    [
      // The media host's pictures and recordings, which a page cannot fetch there.
      'GET /peer/zalo/media',
      (_, query) => {
        const file = chats.files.get(query.get('link') ?? '');
        // Reaches the caller as a 500, like any error thrown in a route.
        if (!file) throw new Error('No such file');
        return {type: file.type, body: file.bytes};
      },
    ],
    ...steering('messenger', {
      ...operations,
      // Stands after the spread and so replaces the messenger's own reset, which would not start
      // the evening again.
      reset() {
        messenger.reset();
        begin();
      },
    }),
    ...steering('clock', {follow: clock.follow}),
    ...steering('server', {fail: server.fail, pushTrip: server.pushTrip, reset: server.reset}),
  ]);

  // Has no port of its own: upgrade below hands it the connections.
  const pages = new WebSocketServer({noServer: true});
  const sockets = new Map<string | undefined, (page: WebSocket) => void>([
    ['/peer/zalo/ws', page => carryFrames(page, messenger)],
    [
      '/peer/zalo/chat',
      page => {
        welcome();
        showChats(page, chats);
      },
    ],
    ['/peer/notifications', page => notifyPhone(page, chats)],
    [TRIPS, page => tellTrips(server, page)],
  ]);

  return {
    /** Leaves to others what is not for the peers. */
    async answer(request: IncomingMessage, response: ServerResponse, next: () => void) {
      const {pathname, searchParams} = new URL(request.url ?? '/', 'http://localhost');
      const route = routes.get(`${request.method} ${pathname}`);
      const isForServer = /^\/(?:api|osrm)\//.test(pathname);
      // Asked before the origin is checked, so requests that are not for the peers pass on
      // untouched, wherever they come from.
      if (!route && !isForServer) return next();
      if (isFromElsewhere(request)) return void response.writeHead(403).end();
      try {
        if (!route) return await answerPage(server, request, response);
        const {type, body} = await route(await text(request), searchParams);
        response.setHeader('Content-Type', type).end(body);
      } catch (error) {
        response.writeHead(500).end(String(error));
      }
    },
    upgrade(request: IncomingMessage, socket: Duplex, head: Buffer) {
      // The whole address is compared, so one with a query finds nothing. Such a socket is left
      // open for other listeners on the same port.
      const serve = sockets.get(request.url);
      if (!serve) return;
      const isRefused = isFromElsewhere(request) || (request.url === TRIPS && !server.exchange.admits());
      if (isRefused) socket.destroy();
      else pages.handleUpgrade(request, socket, head, serve);
    },
    // Ends the evening and cuts the open sockets. The HTTP server belongs to the caller, who
    // closes it.
    stop() {
      endEvening?.();
      for (const page of pages.clients) page.terminate();
    },
  };
}

const TRIPS = '/ws/trips';

/** Any website that is open in the same browser reaches this port, too. Phones and tools name no origin. */
const isFromElsewhere = ({headers: {origin, host}}: IncomingMessage): boolean =>
  origin !== undefined && origin !== `http://${host}` && origin !== `https://${host}`;

/**
 * stringify gives undefined for undefined, as when an operation returns nothing; the reply is then
 * the text null.
 */
const json = (value: unknown): Reply => ({type: 'application/json', body: JSON.stringify(value) ?? 'null'});

/** What browser tests may ask of a peer: each operation by its name, with the list of its arguments. */
const steering = (peer: string, operations: Record<string, unknown>): [string, Route][] =>
  Object.entries(operations).flatMap(([name, operation]) =>
    typeof operation === 'function'
      ? [[`POST /peer/control/${peer}/${name}`, async body => json(await operation(...JSON.parse(body || '[]')))]]
      : [],
  );
