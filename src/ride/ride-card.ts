import {withoutUndefined} from '../base/without-undefined';
import type {FilterMatch} from '../core/filters/judge-offer';
import type {CorridorTripEvaluation} from '../core/geo/corridor-trip';
import type {ReplyResult, RideSourceMessage} from '../core/ride-source';
import type {GroupKey} from '../core/same-group';
import type {TripSegment} from '../core/text/trip-segment';
import type {RideRecord} from '../store/ride-record';

/** A ride on the driver's screen. Its line in the ride history has the same id, and the driver's verdict on it. */
export interface RideCard extends Omit<MatchedCard, 'replyResult' | 'reconcileOutcome'>, SharedMarks, CrossGroupBadge {
  /** Absent once the driver has taken his acceptance back. */
  replyResult?: ReplyResult | null;
  /** When its poster has deleted her last post of it. */
  recalledAtMs?: number;
  /** It came while the driver rested: he hears of it when it is posted again. */
  isUnheard?: true | undefined;
}

/** A ride for the driver, with what is known of its message and of its offer. */
export interface MatchedCard
  extends Pick<SharedMarks, 'voiceSttLatencyMs' | 'photoUrl' | 'photoThumbUrl' | 'voiceUrl' | 'voiceDurationMs'>,
    Pick<TripSegment, 'phoneNumbers' | 'seatCount' | 'isParcelOrDelivery'> {
  /** The message's. */
  id: string;
  message: RideSourceMessage;
  /** With the answer and the consent that hold in the ride's group. */
  match: FilterMatch;
  /** Other rides of the same message. */
  alternateMatches?: FilterMatch[];
  replyResult: ReplyResult | null;
  spokenText: string | null;
  isVoiceNote: boolean;
  senderBlocked: boolean;
  replyMethod?: string;
  replyLatencyMs?: number;
  isFreeCommission?: true;
  corridorMatch?: CorridorTripEvaluation;
  zaloQuoteRef?: ZaloQuoteRef;
  silent?: true;
  /** Only on the card that handleMessage gives back. */
  reconcileOutcome?: MatchedCardReconcileOutcome;
}

/** What became of a card. */
export interface MatchedCardReconcileOutcome {
  /** The card that now stands for the ride. */
  targetCardId: string;
  mergedIntoExisting: boolean;
  alreadyAccepted: boolean;
  shouldSpeakTts: boolean;
}

/** All groups in which the ride was offered. But for the first, only their names are known. */
export function groupsOf({message, alsoInGroups = []}: Pick<ReconcilableCard, 'message' | 'alsoInGroups'>): GroupKey[] {
  return [message, ...alsoInGroups.map(groupName => ({groupName}))];
}

/** The card with another ride of its message, or a later offer of its own. Without a phone number it keeps the old one. */
export function withMatch<Card extends RideCard>(card: Card, match: FilterMatch) {
  const offer = tellOffer(match.segment);
  return withoutUndefined({
    ...card,
    match,
    corridorMatch: match.segmentIndex === card.match.segmentIndex ? card.corridorMatch : undefined,
    ...offer,
    phoneNumbers: offer.phoneNumbers.length > 0 ? offer.phoneNumbers : card.phoneNumbers,
  });
}

/** What a card says of its offer. */
export const tellOffer = ({phoneNumbers, seatCount, isParcelOrDelivery, isFreeCommission}: TripSegment) => ({
  phoneNumbers,
  seatCount,
  isParcelOrDelivery,
  isFreeCommission: isFreeCommission || undefined,
});

/** Written to the card and to its record alike. */
export const SHARED_WITH_RECORD = [
  'alsoInGroups',
  'bumpCount',
  'lastBumpedAtMs',
  'posts',
  'recalled',
  'takenByOther',
  'takenByName',
  'confirmedTaken',
  'confirmedTakenByName',
  'cancelled',
  'cancelledByName',
  'lifecycleStatus',
  'sentAcceptMsgId',
  'sentAcceptCliMsgId',
  'sentAcceptThreadId',
  'sentAcceptThreadType',
  'sentAcceptAtMs',
  'isPosterHeard',
  'isSettled',
  'acceptUndone',
  'customerPhone',
  'replyMethod',
  'replyLatencyMs',
  'photoUrl',
  'photoThumbUrl',
  'voiceUrl',
  'voiceDurationMs',
  'voiceSttLatencyMs',
] as const satisfies readonly (keyof RideRecord)[];

export type SharedMarks = Pick<RideRecord, (typeof SHARED_WITH_RECORD)[number]>;

/** How the offer compares with the same one in other groups. */
export interface CrossGroupBadge {
  /** At least 2. */
  crossGroupCount?: number;
  bestOfferGroupName?: string;
  bestOfferPriceVnd?: number;
  /** Another group pays so much more. */
  betterOfferDeltaVnd?: number;
  /** The best other group pays so much less. */
  priceAdvantageVnd?: number;
}

/** The messenger's message that an acceptance quotes. */
export interface ZaloQuoteRef {
  msgId: string;
  cliMsgId: string;
  /** The poster. */
  senderId: string;
  threadId: string;
  threadType: 'GROUP' | 'USER';
  timestampMs?: number;
  rawContent: string | Record<string, unknown>;
  msgType: string;
  propertyExt?: Record<string, unknown>;
  ttl?: number;
}

/** What is read of a card to find out whether another one is a repost of its ride. Cards are never changed in place. */
export interface ReconcilableCard extends SharedMarks {
  id: string;
  message: Pick<RideSourceMessage, 'groupId' | 'groupName' | 'senderId' | 'senderName' | 'text' | 'receivedAtMs'>;
  match: {segment: TripSegment};
  alternateMatches?: readonly unknown[];
  createdAtMs?: number;
  zaloQuoteRef?: ZaloQuoteRef;
  pinned?: boolean;
  status?: RideRecord['status'];
}
