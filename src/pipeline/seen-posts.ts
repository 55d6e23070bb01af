/*
 * Takes one text out of three inherited stores: under its group's id, under its group's name, and
 * under its normalized words alone, whatever the group.
 */
import {MessageDeduplicator} from '../core/filters/message-deduplicator';
import {knownGroupName} from '../core/filters/offer-fingerprint';
import {normalizeRideText} from '../core/text/ride-text';

export class SeenPosts extends MessageDeduplicator {
  /** Whoever posts these words again means it. */
  forget(groupId: string, groupName: string, text: string): void {
    const words = normalizeRideText(text);
    this.seenContent.delete(`${groupId}|${words}`);
    this.seenGroupNameContent.delete(`${knownGroupName(groupName)}|${words}`);
    this.seenCrossSourceText.delete(words);
  }
}
