import {useEffect, useState} from 'react';

/** The time, read anew at this pace until the given one. The calling component is drawn anew with it: keep it small. */
export function useNow(everyMs: number, untilMs = Infinity): number {
  const [nowMs, setNowMs] = useState(Date.now);
  const isOver = nowMs >= untilMs;
  useEffect(() => {
    if (isOver) return;
    const timer = setInterval(() => setNowMs(Date.now()), everyMs);
    return () => clearInterval(timer);
  }, [everyMs, isOver]);
  return nowMs;
}
