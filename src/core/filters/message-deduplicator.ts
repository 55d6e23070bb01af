/*
 * Recognises repeated messages by four memories: the delivery key, the text within a group id, the
 * text within a group name, and the text across sources. isDuplicate asks them all before it
 * writes, and only a new message is written, so the time windows run from the last message that
 * counted as new. After each write the memories are cut back to maxKeys.
 */
import {pruneMap, setNewest} from '../../base/newest-last';
import type {RideSourceKind, RideSourceMessage} from '../ride-source';
import {normalizeRideText} from '../text/ride-text';
import {knownGroupName} from './offer-fingerprint';

interface MessageDeduplicatorOptions {
  /** How many messages each memory holds. */
  maxKeys?: number;
  /**
   * Also caps the default of crossSourceWindowMs, so a short window here shortens both.
   */
  contentWindowMs?: number;
  crossSourceWindowMs?: number;
  /**
   * Measured on the normalised text. Short texts are too alike to be matched between sources.
   */
  minCrossSourceTextLength?: number;
}

/** Tells whether a message was already handled a moment ago. All memories are in order of arrival. */
export class MessageDeduplicator {
  /**
   * Asked without regard to time: a key counts as a repeat until it is pushed out or cleared.
   */
  private readonly seenKeys = new Map<string, number>();
  private readonly seenContent = new Map<string, number>();
  private readonly seenGroupNameContent = new Map<string, number>();
  /**
   * Holds one sighting for each text, so a newer one from another source or group replaces it.
   */
  private readonly seenCrossSourceText = new Map<string, Sighting>();
  /**
   * Holds the same maps as the fields above, so that prune and clear reach them all; a new memory
   * must be added here.
   */
  private readonly memories = [this.seenKeys, this.seenContent, this.seenGroupNameContent, this.seenCrossSourceText];
  private readonly options: Required<MessageDeduplicatorOptions>;

  constructor({
    maxKeys = 1000,
    contentWindowMs = 60_000,
    crossSourceWindowMs = Math.min(15_000, contentWindowMs),
    minCrossSourceTextLength = 18,
  }: MessageDeduplicatorOptions = {}) {
    this.options = {maxKeys, contentWindowMs, crossSourceWindowMs, minCrossSourceTextLength};
  }

  /** Remembers the message unless it is a repeat: one that comes again and again is new once a window. */
  isDuplicate(message: RideSourceMessage): boolean {
    const {dedupeKey, groupId, sourceKind, receivedAtMs: ts} = message;
    const {contentWindowMs, crossSourceWindowMs, minCrossSourceTextLength} = this.options;
    const text = normalizeRideText(message.text);
    const normGroupName = knownGroupName(message.groupName);
    const content = `${groupId}|${text}`;
    const groupNameContent = `${normGroupName}|${text}`;
    const isDistinctive = text.length >= minCrossSourceTextLength;

    const sighting = this.seenCrossSourceText.get(text);
    // The cross-source check is the loosest on groups, so it also asks for a long text, a
    // different source and a shorter window.
    const isRepeat =
      this.seenKeys.has(dedupeKey) ||
      isWithin(contentWindowMs, ts, this.seenContent.get(content)) ||
      isWithin(contentWindowMs, ts, this.seenGroupNameContent.get(groupNameContent)) ||
      (isDistinctive &&
        sighting !== undefined &&
        sighting.sourceKind !== sourceKind &&
        isWithin(crossSourceWindowMs, ts, sighting.ts) &&
        mayBeOneGroup(normGroupName, sighting.normGroupName));
    if (isRepeat) return true;

    setNewest(this.seenKeys, dedupeKey, ts);
    setNewest(this.seenContent, content, ts);
    // Without a name the key would be the same for all nameless groups, and their texts would
    // count as repeats of each other.
    if (normGroupName) setNewest(this.seenGroupNameContent, groupNameContent, ts);
    if (isDistinctive) setNewest(this.seenCrossSourceText, text, {ts, sourceKind, normGroupName});
    this.prune();
    return false;
  }

  prune(): void {
    for (const memory of this.memories) pruneMap(memory, this.options.maxKeys);
  }

  clear(): void {
    for (const memory of this.memories) memory.clear();
  }

  get size(): number {
    return this.seenKeys.size;
  }
}

interface Sighting {
  ts: number;
  sourceKind: RideSourceKind;
  /** '' when the channel knew none. */
  normGroupName: string;
}

/**
 * Without an earlier time the comparison is with NaN and so false. The absolute value lets a
 * message stamped earlier than the remembered one still match.
 */
const isWithin = (windowMs: number, now: number, then = Number.NaN) => Math.abs(now - then) <= windowMs;

/**
 * A missing name doesn't speak against one group; only two different known names do.
 */
const mayBeOneGroup = (name: string, other: string) => name === '' || other === '' || name === other;
