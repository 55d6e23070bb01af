/** The peers' time: the machine's own, until a page brings the clock that it goes by. */
export interface Clock {
  now(): number;
  /** Gives a function that calls it off. */
  after(ms: number, run: () => void): () => void;
  /** False: the peers go by this clock already, as after a plain reload of the page. */
  follow(page: PageClock): boolean;
}

export interface PageClock {
  /** Left out: the machine's. */
  now?: number;
  /** How many seconds pass in one. */
  pace: number;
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
      const isNear = page.now === undefined || Math.abs(page.now - now()) < 2000 * pace;
      if (page.pace === pace && isNear) return false;
      [start, startedAt, pace] = [page.now ?? Date.now(), Date.now(), page.pace];
      return true;
    },
  };
}
