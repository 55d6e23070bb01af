/** The peers' time: the machine's own, until a page brings the clock that it goes by. */
export interface Clock {
  now(): number;
  /** Gives a function that calls it off. */
  after(ms: number, run: () => void): () => void;
  /** False: the peers go by this clock already, as after a plain reload of the page. */
  follow(page: PageClock): boolean;
}

/** What is left out stays as it is. */
export interface PageClock {
  now?: number;
  /** How many seconds pass in one. */
  pace?: number;
}

export function createClock(): Clock {
  let [start, startedAt, pace] = [0, 0, 1];
  const now = () => Math.round(start + (Date.now() - startedAt) * pace);
  return {
    now,
    after(ms, run) {
      const timer = setTimeout(run, ms / pace);
      return () => clearTimeout(timer);
    },
    follow(page) {
      const {pace: wanted = pace, now: pageNow = wanted === pace ? now() : Date.now()} = page;
      if (wanted === pace && Math.abs(pageNow - now()) < NEAR_MS * pace) return false;
      [start, startedAt, pace] = [pageNow, Date.now(), wanted];
      return true;
    },
  };
}

/** A page needs a moment to tell its time. */
const NEAR_MS = 2000;
