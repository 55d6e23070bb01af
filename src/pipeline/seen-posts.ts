import {pruneMap, setNewest} from '../base/newest-last';
import {isWithin, MessageDeduplicator} from '../core/filters/message-deduplicator';
import {knownGroupName} from '../core/filters/offer-fingerprint';
import type {RideSourceMessage} from '../core/ride-source';
import {normalizeRideText} from '../core/text/ride-text';

/** Knows late notifications, too: the phone tells of a post when the messenger itself has long brought it. */
export class SeenPosts extends MessageDeduplicator {
  /** When the messenger last brought the words in a group. Not forgotten with the post. */
  private readonly seenOnLine = new Map<string, number>();

  override isDuplicate(message: RideSourceMessage): boolean {
    const {sourceKind, groupName, text, receivedAtMs} = message;
    const {maxKeys, crossSourceWindowMs} = this.options;
    const group = knownGroupName(groupName);
    const words = `${group}|${normalizeRideText(text)}`;
    if (sourceKind !== 'zalo-web') {
      const isLate = isWithin(crossSourceWindowMs, receivedAtMs, this.seenOnLine.get(words));
      return isLate || super.isDuplicate(message);
    }
    if (group) setNewest(this.seenOnLine, words, receivedAtMs);
    pruneMap(this.seenOnLine, maxKeys);
    return super.isDuplicate(message);
  }

  /** Whoever posts these words again means it; but a notification of the old post may still be on its way. */
  forget(groupId: string, groupName: string, text: string): void {
    const words = normalizeRideText(text);
    this.seenContent.delete(`${groupId}|${words}`);
    this.seenGroupNameContent.delete(`${knownGroupName(groupName)}|${words}`);
    const sighting = this.seenCrossSourceText.get(words);
    if (sighting) sighting.sourceKind = 'zalo-web';
  }
}
