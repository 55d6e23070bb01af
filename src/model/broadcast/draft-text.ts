import {closeNumberGaps} from './phone-mask';

/** The ride's text, or what only its taker reads. */
export type DictationTarget = 'ride' | 'handoff';

export interface DictationView {
  target: DictationTarget;
  phase: 'listening' | 'transcribing';
  startedAtMs: number;
}

/** A text, or what becomes of the one that stands there. */
export type TextChange = string | ((text: string) => string);

/** What somebody reads of a text that stands in the composer. A broadcast knows its ride by it. */
export const asSent = (text: string) => closeNumberGaps(text).trim();
