import {isRecord} from '../base/guards';
import type {FilterMatch} from '../core/filters/judge-offer';
import type {BookedSlot, RouteFilter} from '../core/filters/route-filter';
import type {CorridorPlace, RouteCorridor} from '../core/geo/corridor-geometry';
import type {CorridorVehicle, LiveCorridorConfig} from '../core/geo/corridor-trip';
import type {RoadDetourFigures} from '../core/geo/detour-check';
import type {GeoPoint} from '../core/geo/geo-math';
import type {LocationCluster} from '../core/places/clusters';
import type {RideSourceMessage} from '../core/ride-source';
import type {TripSegment} from '../core/text/trip-segment';
import type {OfferedRide} from '../ride/one-car';
import type {MatchedCard, MatchedCardReconcileOutcome, ZaloQuoteRef} from '../ride/ride-card';
import type {DriverProfile} from '../store/driver-settings';
import type {GroupRule} from '../store/group-rules';
import type {PersistedLiveCorridor} from '../store/live-corridor';
import type {CustomReplyTemplate} from '../store/reply-templates';
import type {DevMetricsRecorder} from './dev-metrics';

/**
 * All that the pipeline knows of the app. It asks at the moment it needs an answer and keeps none, so answers tell what
 * holds now. A list stays the same object until something in it changes: what was looked up in it is kept with it.
 */
export interface RidePipelineHooks {
  /** Those that are switched on. */
  getFilters(): readonly RouteFilter[];
  getBlockedSenderIds(): readonly string[];
  isTtsEnabled(): boolean;
  getTtsSettings(): {rate: number; gainDb: number};
  readonly tts: {
    /** An urgent ride (0) cuts off any other (1), which waits for what is being said. */
    speak(text: string, rate: number, gainDb: number, queueMode: 0 | 1): unknown;
    playAlertChime?(isVip: boolean): unknown;
  };
  /** Called once for each match; may tell what became of the card. */
  onMatchedCard(card: MatchedCard): unknown;
  /** Tells which rides of a list were offered a moment ago, and are no news. */
  findOfferedBefore?(message: RideSourceMessage): (ride: Pick<FilterMatch, 'segment'>) => boolean;
  /** Its ride was closed: whoever posts it again, even a moment later, means it. */
  isOfferedAnew?(message: RideSourceMessage): boolean;
  /** The post makes no card: it is a repeat, word for word, or none of its offers is wanted. */
  followPost?(message: RideSourceMessage, options: HandleMessageOptions): void;

  getLocationClusters?(): readonly LocationCluster[];
  getBlockedSenderNames?(): readonly string[];
  isSenderBlocked?(senderId: string, senderName: string): boolean;
  getBookedSlots?(): readonly BookedSlot[];
  getDriverProfile?(): DriverProfile;
  getGlobalRejectKeywords?(): readonly string[];
  /** What the driver is called in his groups. */
  getDriverMentionAliases?(): readonly string[];

  /** Ids or names. Without this hook every group is watched. */
  getWatchedGroupIds?(): readonly string[];
  /** Keywords, as are those of preferred groups. */
  getBlockedGroupNames?(): readonly string[];
  getPreferredGroupNames?(): readonly string[];
  /** Other ids of the message's group. */
  resolveGroupAliases?(message: RideSourceMessage): readonly string[];
  getGroupRules?(): readonly GroupRule[];
  /** This and the three below go before what the rules say. */
  getGroupRule?(groupName: string, groupId: string): GroupRule | null | undefined;
  getGroupReplyTemplate?(groupName: string, groupId: string): string | null | undefined;
  getGroupAutoAccept?(groupName: string, groupId: string): boolean | null | undefined;
  getGroupMinPriceVnd?(groupName: string, groupId: string): number | null | undefined;
  getGlobalReplyConfig?(): GlobalReplyConfig;

  getLiveCorridor?(): LiveCorridor | null | undefined;
  /** Asks the server how far a ride leads off the road. */
  verifyCorridorDetour?(trip: {
    vehicle: CorridorVehicle;
    pickup: GeoPoint;
    dropoff: GeoPoint | undefined;
    dest: GeoPoint;
  }): Promise<RoadDetourFigures | null | undefined>;

  /** A pause or quiet hours: nothing is spoken, nothing answered. */
  shouldSuppressAutoActions?(): boolean;
  shouldSpeakForMatch?(ride: Pick<MatchedCard, 'id' | 'message' | 'match' | 'zaloQuoteRef'>): boolean;
  /** The app plays the chime itself. By default it does where it decides what is spoken. */
  readonly onMatchedCardHandlesChime?: boolean;
  getTtsSpeechStyle?(): 'full' | 'concise' | null | undefined;
  getUrgentPriceVnd?(): number;

  /** The driver has it, or is just being given it or another one at its hour. */
  isAlreadyAcceptedRide?(
    segment: TripSegment,
    text: string,
    groupId: string,
    names?: Pick<RideSourceMessage, 'groupName' | 'senderName'>,
  ): boolean;
  /** The rides that the driver has, or is just being given, leave him the time for this one. */
  canBeThere?(ride: OfferedRide): boolean;
  getAutoAcceptDelayMs?(): number;
  /** While it is, the app answers the messages of the direct connection, and notifications are left alone. */
  isZaloDirectConnected?(): boolean;
  canAutoAcceptFilter?(filterId: string): boolean;
  /** Sets a place of the filter's quota aside. It is either given back or counted, by one of the next two. */
  tryReserveAutoAcceptSlot?(filterId: string): boolean;
  releaseAutoAcceptSlot?(filterId: string): void;
  onAutoAcceptSuccess?(filterId: string): void;

  readonly metrics?: Pick<DevMetricsRecorder, 'recordB1b' | 'recordB2Evaluation'>;
  onMessageEvaluated?(entry: AuditEntry): void;
}

/** The road that the driver is driving, and which rides along it he wants. Without a corridor there is none. */
export type LiveCorridor = ActiveCorridor | {corridor?: null};

export interface ActiveCorridor
  extends Partial<Pick<PersistedLiveCorridor, 'skipPassedModes' | 'minPriceVnd' | 'autoAccept'>> {
  corridor: RouteCorridor;
  config: Partial<LiveCorridorConfig>;
  /** Without one the ride is judged from the start of the road. */
  vehicle?: CorridorVehicle | null;
  /** Nobody knows where the car is now. Customers behind it may seem to lie ahead: none is answered without asking. */
  isCarLost?: boolean;
  customPlaces?: readonly CorridorPlace[];
  /** Told of a pickup that nobody knows. */
  onUnknownPlaceQuery?(query: string, near: CorridorVehicle): unknown;
}

/** How the driver accepts a ride where its group has no answer of its own. */
export interface GlobalReplyConfig {
  baseReplyText: string;
  templateId: string;
  customTemplates: readonly CustomReplyTemplate[];
}

/** What whoever hands in a message knows beside it. */
export interface HandleMessageOptions {
  /** The moment to judge at. */
  nowMs?: number;
  zaloQuoteRef?: ZaloQuoteRef;
  isVoiceNote?: boolean;
  voiceSttLatencyMs?: number;
  senderBlocked?: boolean;
  skipDefaultAutoReply?: boolean;
  /** The message is judged by these, not by the driver's. */
  filters?: readonly RouteFilter[];
  /** The driver has taken the ride himself, whatever else he has at its hour. */
  isTaken?: boolean;
  /** Out of the history: shown, not announced. */
  silent?: boolean;
  /** Photo and voice go before the message's own; an empty one means none. */
  photoUrl?: string;
  photoThumbUrl?: string;
  voiceUrl?: string;
  voiceDurationMs?: number;
}

export const isMatchedCardReconcileOutcome = (value: unknown): value is MatchedCardReconcileOutcome =>
  isRecord(value) &&
  typeof value.targetCardId === 'string' &&
  [value.mergedIntoExisting, value.alreadyAccepted, value.shouldSpeakTts].every(flag => typeof flag === 'boolean');

/** Why a message did or did not become a card, for the driver. */
export interface AuditEntry
  extends Pick<RideSourceMessage, 'id' | 'groupId' | 'groupName' | 'senderId' | 'senderName'> {
  timestampMs: number;
  rawText: string;
  outcome: AuditOutcome;
  summaryVi: string;
  matchedFilterName?: string;
  filterVerdicts: FilterVerdict[];
}

export type AuditOutcome =
  | 'UNWATCHED_GROUP'
  | 'BLOCKED_GROUP'
  | 'MUTED_GROUP'
  | 'DEDUPED'
  | 'CORRIDOR_SKIPPED'
  | 'FLOOR_PRICE'
  | 'NOISE'
  | 'BLOCKED_SENDER'
  | 'REJECTED'
  | 'MATCHED';

export interface FilterVerdict {
  filterId: string;
  filterName: string;
  passed: boolean;
  reasonVi: string;
}
