import {useCallback, useEffect, useState} from 'react';
import {positive} from '../base/guards';

/** A notice inside one screen that clears itself. With a default of 0 it stays until it is cleared or replaced. */
export function useTransientMessage(defaultMs = 3500) {
  const [shown, setShown] = useState<{message: string; ms: number}>();
  useEffect(() => {
    if (!shown || shown.ms <= 0) return;
    const timer = setTimeout(() => setShown(undefined), shown.ms);
    return () => clearTimeout(timer);
  }, [shown]);

  const showMessage = useCallback(
    (message: string, durationMs?: number) => setShown({message, ms: positive(durationMs) ?? defaultMs}),
    [defaultMs],
  );
  const clearMessage = useCallback(() => setShown(undefined), []);
  return {message: shown?.message ?? null, showMessage, clearMessage};
}
