import {attempt} from '../base/attempt';
import {findNativeModule} from '../base/native-module';

/** The phone's module for the screen. Each operation may be called again without need. */
export interface KeepAwakeModule {
  /** The screen stays on while the app is shown. */
  activate(): void;
  deactivate(): void;
}

const held = new Set<string>();

/** The screen stays on while anybody wants it, each under a tag of his own. */
export function keepAwake(tag: string, on: boolean): void {
  if (on) held.add(tag);
  else held.delete(tag);
  const native = findNativeModule<KeepAwakeModule>('KeepAwake');
  attempt(() => (held.size > 0 ? native?.activate?.() : native?.deactivate?.()), undefined);
}
