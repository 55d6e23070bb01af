import {useRef, useState} from 'react';

/** One thing at a time, and which one it is. A second tap, which may come before the next drawing, does nothing. */
export function useBusy<Task extends string>() {
  const [busy, setBusy] = useState<Task | null>(null);
  const isRunning = useRef(false);

  async function run(task: Task, act: () => Promise<void>) {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(task);
    try {
      await act();
    } finally {
      isRunning.current = false;
      setBusy(null);
    }
  }
  return [busy, run] as const;
}
