import {pruneMap, setNewest} from '../base/newest-last';
import type {RideSourceMessage} from '../core/ride-source';
import {foldWords} from '../core/text/ride-text';
import type {MessageRun} from './group-gates';

/**
 * While the messenger's direct connection is up, the app answers what comes through it, and notifications are left to
 * that. But the direct copy of a notification often comes later, and would pass for a repeat.
 */
export class DirectCopies {
  /** The oldest first. */
  private readonly expected = new Map<string, {untilMs: number; hasCome: boolean}>();

  expect({received, nowMs}: MessageRun): void {
    const key = keyOf(received);
    if (nowMs <= (this.expected.get(key)?.untilMs ?? 0)) return;
    setNewest(this.expected, key, {untilMs: nowMs + COPIES_MS, hasCome: false});
    pruneMap(this.expected, MAX_EXPECTED);
  }

  /** True once for each notification. */
  letsThrough({received, nowMs}: MessageRun): boolean {
    const copy = received.sourceKind === 'zalo-web' ? this.expected.get(keyOf(received)) : undefined;
    if (!copy || copy.hasCome || nowMs > copy.untilMs) return false;
    copy.hasCome = true;
    return true;
  }
}

export const isLeftToDirect = ({hooks, received}: MessageRun): boolean =>
  received.sourceKind === 'clean-android-nls' && hooks.isZaloDirectConnected?.() === true;

/** So far apart the two copies of one post come at most. */
export const COPIES_MS = 15_000;
const MAX_EXPECTED = 100;

const keyOf = ({groupName, text}: RideSourceMessage) => `${foldWords(groupName)}|${foldWords(text)}`;
