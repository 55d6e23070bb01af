import {pruneMap, setNewest} from '../base/newest-last';
import {namePlace} from '../core/filters/labels';
import {resolveSpokenRideEndpoints} from '../ride/spoken-places';
import {formatRideForTts} from '../ride/spoken-summary';
import {findGroupRule} from './group-gates';
import type {MatchedRide} from './group-overrides';
import {classifyRideTtsPriority} from './pipeline-rules';

/** Tells the driver of rides, of each once. */
export class RideAnnouncer {
  static readonly SPOKEN_FINGERPRINT_TTL_MS = 15_000;
  static readonly MAX_SPOKEN_FINGERPRINTS = 256;

  /** Until when each ride is not spoken again, by ride key; the oldest first. */
  private readonly recentSpokenFingerprints = new Map<string, number>();

  /** Gives what was spoken, or null. */
  announce(ride: MatchedRide): string | null {
    const {hooks, message, match, options, nowMs, rideKey} = ride;
    if (options.silent) return null;
    const {zaloQuoteRef} = options;
    const isWorthIt = hooks.shouldSpeakForMatch?.({id: message.id, message, match, zaloQuoteRef}) ?? true;
    const mayBeSpoken =
      isWorthIt && !ride.senderBlocked && hooks.isTtsEnabled() && !hooks.shouldSuppressAutoActions?.();
    if (!mayBeSpoken || this.hasRecentSpokenFingerprint(rideKey, nowMs)) return null;
    this.recordSpokenFingerprint(rideKey, nowMs);
    return speak(ride);
  }

  hasRecentSpokenFingerprint(rideKey: string, nowMs: number): boolean {
    return nowMs < (this.recentSpokenFingerprints.get(rideKey) ?? 0);
  }

  recordSpokenFingerprint(rideKey: string, nowMs: number): void {
    setNewest(this.recentSpokenFingerprints, rideKey, nowMs + RideAnnouncer.SPOKEN_FINGERPRINT_TTL_MS);
    pruneMap(this.recentSpokenFingerprints, RideAnnouncer.MAX_SPOKEN_FINGERPRINTS);
  }

  forgetAll(): void {
    this.recentSpokenFingerprints.clear();
  }
}

function speak(ride: MatchedRide): string {
  const {hooks, message, match, isVipGroup} = ride;
  const text = wordRide(ride, hooks.getTtsSpeechStyle?.() ?? 'full');
  const priority = classifyRideTtsPriority({
    isMention: message.isMention,
    isVipGroup: isVipGroup || findGroupRule(hooks, message)?.mode === 'VIP',
    priceVnd: match.segment.priceVnd,
    urgentPriceVnd: hooks.getUrgentPriceVnd?.(),
  });
  const isUrgent = priority === 'URGENT';
  const {rate, gainDb} = hooks.getTtsSettings();
  const isChimeOfApp = hooks.onMatchedCardHandlesChime ?? hooks.shouldSpeakForMatch !== undefined;
  if (isUrgent && !isChimeOfApp) hooks.tts.playAlertChime?.(true);
  hooks.tts.speak(text, rate, gainDb, isUrgent ? 0 : 1);
  return text;
}

type SpokenRide = Pick<MatchedRide, 'message' | 'match' | 'verdict'>;

/** What the driver hears of a ride. */
export const wordRide = (ride: SpokenRide, speechStyle: 'full' | 'concise', unknownOrigin?: string): string =>
  formatRideForTts({
    isMention: ride.message.isMention,
    speechStyle,
    ...nameEnds(ride, unknownOrigin),
    ...ride.match.segment,
  });

function nameEnds({message, match, verdict}: SpokenRide, unknownOrigin?: string) {
  const {rawSegment, originId, destId, originSpot, destSpot, locationHits} = match.segment;
  return resolveSpokenRideEndpoints({
    rawText: rawSegment || message.text,
    originId,
    destId,
    locationHits,
    corridorPickupName: verdict?.pickupPlace?.name,
    corridorDropoffName: verdict?.dropoffPlace?.name,
    matchedFreeTextOrigin: match.matchedFreeTextOrigin,
    matchedFreeTextDest: match.matchedFreeTextDest,
    canonicalOriginName: originSpot ?? namePlace(originId) ?? unknownOrigin,
    canonicalDestName: destSpot ?? namePlace(destId),
  });
}
