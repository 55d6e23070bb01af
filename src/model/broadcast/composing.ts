/** The ride's text, or what only its taker reads. */
export type DictationTarget = 'ride' | 'handoff';

export interface DictationView {
  target: DictationTarget;
  phase: 'listening' | 'transcribing';
  startedAtMs: number;
}

/** A text, or what becomes of the one that stands there. */
export type TextChange = string | ((text: string) => string);
