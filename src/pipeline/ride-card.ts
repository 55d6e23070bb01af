import type {RideSourceMessage} from '../core/ride-source';
import type {TripSegment} from '../core/text/trip-segment';
import type {RideRecord} from '../store/ride-record';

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
export interface ReconcilableCard {
  id: string;
  message: Pick<RideSourceMessage, 'groupId' | 'groupName' | 'text' | 'receivedAtMs'>;
  match: {segment: ComparedSegment};
  createdAtMs?: number;
  lastBumpedAtMs?: number;
  /** How often the ride was posted again and came to the top. */
  bumpCount?: number;
  /** The other groups that it stands in. */
  alsoInGroups?: string[];
  zaloQuoteRef?: ZaloQuoteRef;
  pinned?: boolean;
  status?: RideRecord['status'];
  lifecycleStatus?: RideRecord['lifecycleStatus'];
  recalled?: boolean;
  takenByOther?: boolean;
  confirmedTaken?: boolean;
  cancelled?: boolean;
}

type ComparedSegment = Pick<
  TripSegment,
  'phoneNumbers' | 'originId' | 'destId' | 'priceVnd' | 'departureMinute' | 'isFreeCommission'
>;
