import type {ZaloRealtimeMessage} from '../../zalo';
import type {Life} from '../base/life';
import type {ZaloClient} from '../outside';

/** What was written before that is no ride any more. */
export const MISSED_MS = 300_000;
/** The client asks for no page sooner. */
const PAUSE_MS = 4000;

/**
 * A new line brings one page of the groups' history. On a busy evening that is a minute or two: while there may be
 * rides before it, or somebody waits for what was said before, the page before it is asked for, too.
 */
export function createMissedPages(life: Life) {
  let callOff = () => {};
  let askedBeforeMs = Infinity;
  /** By the phone's clock. Stays for the next line if this one breaks before all is read. */
  let wantedSinceMs = Infinity;

  async function askBefore(client: ZaloClient, message: ZaloRealtimeMessage) {
    const asked = await client.requestOlderHistory('GROUP', message.msgId);
    if (asked.ok) askedBeforeMs = message.timestampMs;
    else if (asked.skippedCooldown) askLater(client, message); // The driver reads back himself.
  }

  function askLater(client: ZaloClient, message: ZaloRealtimeMessage) {
    callOff();
    callOff = life.after(PAUSE_MS, () => void askBefore(client, message));
  }

  return {
    /** A new line begins at the newest page again. */
    readBackTo(sinceMs: number) {
      askedBeforeMs = Infinity;
      wantedSinceMs = Math.min(wantedSinceMs, sinceMs);
    },
    /** Takes a page of the groups, oldest message first. One that leads no further back than the last is the end. */
    follow(client: ZaloClient, page: readonly ZaloRealtimeMessage[]) {
      const oldest = page.find(({msgId}) => msgId);
      const leadsBack = oldest && oldest.timestampMs < askedBeforeMs;
      askedBeforeMs = Infinity;
      const wantedMs = Math.max(MISSED_MS, Date.now() - wantedSinceMs);
      if (leadsBack && client.getClockOffset().serverNowMs() - oldest.timestampMs < wantedMs) askLater(client, oldest);
      else wantedSinceMs = Infinity;
    },
  };
}
