import {msPassed} from '../../base/ms-passed';
import type {Base} from '../base';

/** A slow voice. The phone tells when it has read a text, but may fail to. */
const MS_PER_LETTER = 90;

export type Voice = ReturnType<typeof createVoice>;

/** The phone's voice, and what it has still to read. `hearCut` gets the texts that another one has cut off. */
export function createVoice(
  {outside: {ttsAdapter}, life}: Pick<Base, 'outside' | 'life'>,
  hearCut: (texts: readonly {text: string}[], by: string) => void,
) {
  /** The first one is being read. */
  let texts: {text: string; lengthMs: number}[] = [];
  let startedAtMs = 0;

  function hearEnd() {
    const [now] = texts;
    // So soon it is the end of what this text has cut off.
    if (!now || msPassed(startedAtMs, Date.now()) < now.lengthMs / 4) return;
    texts.shift();
    startedAtMs = Date.now();
  }
  life.add(ttsAdapter.addTtsSpeakFinishedListener(hearEnd));

  /** Whether the phone reads this text, or has still to: without one, any. */
  function isReading(text?: string): boolean {
    while (texts[0] && msPassed(startedAtMs, Date.now()) >= texts[0].lengthMs) {
      startedAtMs += texts[0].lengthMs;
      texts.shift();
    }
    return text === undefined ? texts.length > 0 : texts.some(one => one.text === text);
  }

  return {
    isReading,
    /** At once (0), or behind what is being read (1). False: nothing will be heard. */
    speak(text: string, rate: number, gainDb: number, queueMode: 0 | 1): boolean {
      const isHeard = ttsAdapter.speak(text, rate, gainDb, queueMode);
      const cut = queueMode === 0 && isReading() ? texts.splice(0) : [];
      if (!isReading()) startedAtMs = Date.now();
      if (isHeard) texts.push({text, lengthMs: (text.length * MS_PER_LETTER) / Math.max(rate, 0.5)});
      if (cut.length > 0) hearCut(cut, text);
      return isHeard;
    },
    stop() {
      texts = [];
      ttsAdapter.stop();
    },
  };
}
