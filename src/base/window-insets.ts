import {attempt} from './attempt';
import {isRecord, or, within} from './guards';
import {findNativeModule} from './native-module';

export interface SystemWindowInsets {
  top: number;
  bottom: number;
  left: number;
  right: number;
}

/** How far the system's bars and the screen's cut-outs reach into the window, or null where the phone does not tell. */
export function getSystemWindowInsets(): SystemWindowInsets | null {
  const module = findNativeModule<{getSystemWindowInsets(): unknown}>('QuillbernTrafficHud');
  return attempt(() => normalizeSystemWindowInsets(module?.getSystemWindowInsets?.()), null);
}

export function normalizeSystemWindowInsets(answer: unknown): SystemWindowInsets | null {
  if (!isRecord(answer)) return null;
  const {top, bottom, left, right} = answer;
  if (![top, bottom, left, right].some(side => typeof side === 'number')) return null;
  return {top: reach(top), bottom: reach(bottom), left: reach(left), right: reach(right)};
}

const reach = or(within(0), 0);
