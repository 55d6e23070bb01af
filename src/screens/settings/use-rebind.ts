import {useEffect, useState} from 'react';
import {hapticLight} from '../../ui/haptics';

/** Nobody tells when the connections are fresh again: the button keeps a rhythm of its own. */
export function useRebind(onRequestRebindListener: () => void) {
  const [phase, setPhase] = useState<'idle' | 'busy' | 'done'>('idle');
  useEffect(() => {
    if (phase === 'idle') return;
    const isBusy = phase === 'busy';
    const timer = setTimeout(() => setPhase(isBusy ? 'done' : 'idle'), isBusy ? 700 : 1800);
    return () => clearTimeout(timer);
  }, [phase]);

  return {
    phase,
    handleRebindConnection() {
      if (phase === 'busy') return;
      hapticLight();
      setPhase('busy');
      onRequestRebindListener();
    },
  };
}

export type Rebind = ReturnType<typeof useRebind>;
