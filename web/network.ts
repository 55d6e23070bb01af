/*
 * Joins the browser's own state and the scene's `offline` into one answer, tells of its changes
 * and makes fetch and WebSocket obey it.
 */
import {onSceneChange, scene} from './scene';

export const isOnline = () => navigator.onLine && !scene().has('offline');

export function onNetworkChange(act: (online: boolean) => void) {
  let wasOnline = isOnline();
  const check = () => {
    const online = isOnline();
    // Several events can bring the same answer; only a real change is told.
    if (online !== wasOnline) act(online);
    wasOnline = online;
  };
  onSceneChange(check);
  addEventListener('online', check);
  addEventListener('offline', check);
}

/** Without a network nothing of the page gets through from now on, the app's own requests and sockets included. */
export function playNetwork() {
  // Kept before they are replaced, as the new ones call them.
  const {fetch: request, WebSocket: Socket} = window;
  const sockets = new Set<WebSocket>();

  window.fetch = async (...call) => {
    if (!isOnline()) throw new TypeError('Network request failed');
    return request(...call);
  };

  window.WebSocket = class extends Socket {
    constructor(...call: ConstructorParameters<typeof Socket>) {
      super(...call);
      sockets.add(this);
      this.addEventListener('close', () => sockets.delete(this));
      // Closed instead of refused, so the caller gets a close event as after a failed connection.
      if (!isOnline()) this.close();
    }
  };

  onNetworkChange(online => {
    if (!online) for (const socket of sockets) socket.close();
  });
}
