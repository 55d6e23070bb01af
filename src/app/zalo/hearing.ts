import type {Life} from '../base/life';
import type {ZaloClient} from '../outside';

/** What was missed until then is still new enough to be shown. */
const QUIET_MS = 180_000;
const ANSWER_MS = 10_000;

/**
 * A line may answer every ping and bring nothing else. One that has no key yet, or is quiet for long, is asked for the
 * history; one that does not give it is replaced.
 */
export function createHearing(life: Life) {
  let stopWaiting = () => {};
  function wait(ms: number, act: () => void) {
    stopWaiting();
    stopWaiting = life.after(ms, act);
  }

  function check(client: ZaloClient) {
    if (client.requestRecentHistory()) wait(ANSWER_MS, () => void client.connectRealtime().catch(ignore));
    else void client.probeOrReconnect().catch(ignore); // It knows how to go on without a key.
  }

  return {
    awaitKey: (client: ZaloClient) => wait(ANSWER_MS, () => check(client)),
    /** The line has brought something. */
    hear: (client: ZaloClient) => wait(QUIET_MS, () => check(client)),
    stop: () => stopWaiting(),
  };
}

/** The client tells of its troubles by its state. */
const ignore = () => {};
