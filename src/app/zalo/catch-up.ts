import type {ZaloRealtimeMessage} from '../../zalo';
import type {Life} from '../base/life';

type ThreadType = ZaloRealtimeMessage['threadType'];

/** A messenger that has sent no page by then has none. */
const PATIENCE_MS = 8000;

/** Each new line brings a page of what was said in groups, and one of what people have written to the driver. */
export function createCatchUp(life: Life) {
  const missing = new Set<ThreadType>();
  /** Pages that have come, and are still being read. */
  let unread = 0;
  let waiting: (() => void)[] = [];
  let callOff = () => {};

  function giveUp() {
    missing.clear();
    endIfRead();
  }

  function endIfRead() {
    if (missing.size > 0 || unread > 0) return;
    callOff();
    const acts = waiting;
    waiting = [];
    for (const act of acts) act();
  }

  return {
    begin() {
      missing.add('GROUP').add('USER');
      callOff();
      callOff = life.after(PATIENCE_MS, giveUp);
    },
    take(threadType: ThreadType) {
      missing.delete(threadType);
      endIfRead();
    },
    /** Whoever reads a page says when he is through. */
    async noteReading(reading: Promise<void>) {
      unread++;
      await reading.catch(console.error);
      unread--;
      endIfRead();
    },
    /** At once, or when all that was missed has been read. */
    whenCaughtUp(act: () => void) {
      waiting.push(act);
      endIfRead();
    },
  };
}
