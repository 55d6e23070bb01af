import type {ZaloRealtimeMessage} from '../../zalo';
import type {Life} from '../base/life';

type ThreadType = ZaloRealtimeMessage['threadType'];

/** Then the messenger has none. */
const PATIENCE_MS = 8000;

/** Each new line brings a page of what was said in groups, and one of what people have written to the driver. */
export function createCatchUp(life: Life) {
  const missing = new Set<ThreadType>();
  let waiting: (() => void)[] = [];
  let callOff = () => {};

  function end() {
    callOff();
    missing.clear();
    const acts = waiting;
    waiting = [];
    for (const act of acts) act();
  }

  return {
    begin() {
      missing.add('GROUP').add('USER');
      callOff();
      callOff = life.after(PATIENCE_MS, end);
    },
    take(threadType: ThreadType) {
      if (missing.delete(threadType) && missing.size === 0) end();
    },
    /** At once, or when all that was missed is known. */
    whenCaughtUp(act: () => void) {
      if (missing.size === 0) act();
      else waiting.push(act);
    },
  };
}
