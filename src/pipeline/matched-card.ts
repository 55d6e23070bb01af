/*
 * Flattens a ride, its spoken text and the result of its reply, if there is one, into the record
 * of one card. For voice and photos the options of the run go before what the message carries.
 */
import {map, text, within} from '../base/guards';
import {withoutUndefined} from '../base/without-undefined';
import type {ReplyResult, RideSourceMessage} from '../core/ride-source';
import {type MatchedCard, tellOffer} from '../ride/ride-card';
import type {MatchedRide} from './group-overrides';

export function buildMatchedCard(
  ride: MatchedRide,
  spokenText: string | null,
  replyResult: ReplyResult | null,
): MatchedCard {
  const {message, options, match, alternateMatches, senderBlocked, verdict} = ride;
  // The place of tellOffer counts: a key that it shares with the fields above replaces theirs, and
  // the fields below replace its own. A false isVoiceNote in the options stands even if the
  // message has audio, as ?? passes over null and undefined only.
  return withoutUndefined({
    id: message.id,
    message,
    match,
    alternateMatches: alternateMatches.length > 0 ? alternateMatches : undefined,
    replyResult,
    spokenText,
    zaloQuoteRef: options.zaloQuoteRef,
    isVoiceNote: options.isVoiceNote ?? message.hasVoiceAudio === true,
    voiceSttLatencyMs: options.voiceSttLatencyMs,
    senderBlocked,
    replyMethod: replyResult ? nameReplyMethod(message, replyResult) : undefined,
    replyLatencyMs: replyResult?.latencyMs,
    ...tellOffer(match.segment),
    photoUrl: readUrl(options.photoUrl ?? message.photoUrl),
    photoThumbUrl: readUrl(options.photoThumbUrl ?? message.photoThumbUrl),
    voiceUrl: readUrl(options.voiceUrl ?? message.voiceAudioUrl),
    voiceDurationMs: readDuration(options.voiceDurationMs ?? message.voiceDurationMs),
    corridorMatch: verdict,
    silent: options.silent || undefined,
  });
}

const readUrl = text();
const readDuration = map(within(0), Math.round);

/**
 * The source goes before the outcome: an internal dispatch keeps its name even when the reply
 * failed. Elsewhere an outcome that the map lacks gives undefined.
 */
export function nameReplyMethod({sourceKind}: RideSourceMessage, {outcome}: ReplyResult): string | undefined {
  return sourceKind === 'internal-dispatch' ? 'INTERNAL_DISPATCH' : REPLY_METHODS.get(outcome);
}

const REPLY_METHODS: ReadonlyMap<string, string> = new Map([
  ['DIRECT_REPLY_SENT', 'LAYER_A_DIRECT'],
  ['FALLBACK_OPENED_CHAT_AND_COPIED', 'FALLBACK_COPY'],
]);
