import {useEffect, useRef, useState} from 'react';
import type {SettingsHandlers} from './props';

/** Longer than the sample takes: some phones never tell that it is over. */
const LONGEST_MS = 8500;

/** The driver hears the voice as it is set. Busy until something has been spoken to its end. */
export function useVoiceTest({
  onTestTts,
  onSubscribeTtsFinished,
}: Pick<SettingsHandlers, 'onTestTts' | 'onSubscribeTtsFinished'>) {
  const [state, setState] = useState<'idle' | 'playing' | 'failed'>('idle');
  const stopWaiting = useRef(() => {});
  useEffect(() => () => stopWaiting.current(), []);

  function end(as: 'idle' | 'failed') {
    stopWaiting.current();
    stopWaiting.current = () => {};
    setState(as);
  }

  return {
    isPlaying: state === 'playing',
    hasFailed: state === 'failed',
    handleTestSpeaker() {
      if (state === 'playing') return;
      const timer = setTimeout(() => end('idle'), LONGEST_MS);
      const unsubscribe = onSubscribeTtsFinished(() => end('idle'));
      stopWaiting.current = () => {
        clearTimeout(timer);
        unsubscribe();
      };
      setState('playing'); // Before it speaks: what it interrupts may end it at once.
      if (!onTestTts()) end('failed');
    },
  };
}

export type VoiceTest = ReturnType<typeof useVoiceTest>;
