import type {WebSocket} from 'ws';

/** Hears what a page sends. What nobody can read breaks its line, and not the peers. */
export function hearFrames(page: WebSocket, hear: (frame: Buffer) => void): void {
  const breakOff = () => page.terminate();
  page.on('error', breakOff);
  page.on('message', (frame: Buffer) => {
    try {
      hear(frame);
    } catch {
      breakOff();
    }
  });
}
