import {useEffect, useState} from 'react';

/** The seconds until the next round. Alone in its component, so that nothing else is drawn anew with them. */
export function Countdown({nextSendAtMs}: {nextSendAtMs: number}) {
  const [nowMs, setNowMs] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNowMs(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  return Math.max(0, Math.ceil((nextSendAtMs - nowMs) / 1000));
}
