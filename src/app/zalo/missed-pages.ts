import type {ZaloRealtimeMessage} from '../../zalo';
import type {Life} from '../base/life';
import type {ZaloClient} from '../outside';

/** What was written before that is no ride any more. */
export const MISSED_MS = 300_000;
/** The client asks for no page sooner. */
const PAUSE_MS = 4000;

/**
 * A new line brings one page of the groups' history. On a busy evening that is a minute or two: while there may be
 * rides before it, the page before it is asked for, too.
 */
export function createMissedPages(life: Life) {
  let callOff = () => {};
  let askedBeforeMs = Infinity;

  async function askBefore(client: ZaloClient, message: ZaloRealtimeMessage) {
    const asked = await client.requestOlderHistory('GROUP', message.msgId);
    if (asked.ok) askedBeforeMs = message.timestampMs;
    else if (asked.skippedCooldown) askLater(client, message); // The driver reads back himself.
  }

  function askLater(client: ZaloClient, message: ZaloRealtimeMessage) {
    callOff();
    callOff = life.after(PAUSE_MS, () => void askBefore(client, message));
  }

  /** Takes a page of the groups, oldest message first. One that leads no further back than the last is the end. */
  return function follow(client: ZaloClient, page: readonly ZaloRealtimeMessage[]) {
    const oldest = page.find(({msgId}) => msgId);
    const leadsBack = oldest && oldest.timestampMs < askedBeforeMs;
    askedBeforeMs = Infinity;
    if (leadsBack && client.getClockOffset().serverNowMs() - oldest.timestampMs < MISSED_MS) askLater(client, oldest);
  };
}
