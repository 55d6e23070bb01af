/*
 * Decides whether a matched ride is read out, words it and hands it to the app's speech.
 * mayBeSpoken is the gate; speak doesn't ask it, so callers must do so first. Settings are fetched
 * from the hooks on each call, so a change holds from the next ride on. wordRide needs no hooks
 * and can word a ride without speaking it.
 */
import {withoutUndefined} from '../base/without-undefined';
import {namePlace} from '../core/filters/labels';
import {resolveSpokenRideEndpoints} from '../ride/spoken-places';
import {formatRideForTts} from '../ride/spoken-summary';
import {findGroupRule} from './group-gates';
import type {MatchedRide} from './group-overrides';
import {classifyRideTtsPriority} from './pipeline-rules';

/** Whether the driver wants to hear of a ride, as of now. */
export function mayBeSpoken({hooks, message, match, options, senderBlocked}: MatchedRide): boolean {
  const {silent, zaloQuoteRef} = options;
  if (silent) return false;
  const ride = withoutUndefined({id: message.id, message, match, zaloQuoteRef});
  // Without the hook every ride is worth it. It is asked before the other checks, so it runs even
  // while speech is off.
  const isWorthIt = hooks.shouldSpeakForMatch?.(ride) ?? true;
  return isWorthIt && !senderBlocked && hooks.isTtsEnabled() && !hooks.shouldSuppressAutoActions?.();
}

/** Gives what the driver hears. */
export function speak(ride: MatchedRide): string {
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
  // An explicit answer of the app wins, even false. Otherwise the app is taken to play the chime
  // if it has shouldSpeakForMatch; playing it here too would sound it twice.
  const isChimeOfApp = hooks.onMatchedCardHandlesChime ?? hooks.shouldSpeakForMatch !== undefined;
  // The chime is started before the words are handed over.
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
  // The spot named in the post goes before the name of the known place; only the origin has a
  // further fallback from the caller.
  const {rawSegment, originId, destId, originSpot, destSpot} = match.segment;
  // Later entries win: fields of the match replace those of its segment, and the names given below
  // replace both.
  return resolveSpokenRideEndpoints({
    ...match.segment,
    ...match,
    rawText: rawSegment || message.text,
    corridorPickupName: verdict?.pickupPlace?.name,
    corridorDropoffName: verdict?.dropoffPlace?.name,
    canonicalOriginName: originSpot ?? namePlace(originId) ?? unknownOrigin,
    canonicalDestName: destSpot ?? namePlace(destId),
  });
}
