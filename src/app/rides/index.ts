import {createStore} from 'zustand/vanilla';
import {CleanAndroidZaloSource} from '../../device/notification-source';
import type {AuditEntry, MatchedCard} from '../../pipeline/pipeline-hooks';
import type {RideCard} from '../../pipeline/ride-card';
import {RidePipelineController} from '../../pipeline/ride-pipeline-controller';
import type {RideHistoryPatch} from '../../store/ride-history';
import type {RideRecord} from '../../store/ride-record';
import type {Base} from '../base';
import type {Readable} from '../base/watch';
import type {Chat} from '../chat';
import type {Clock} from '../clock';
import type {Filters} from '../filters';
import type {Groups} from '../groups';
import type {Nav} from '../nav';
import type {ZaloClient} from '../outside';
import type {Speech} from '../speech';
import type {Zalo} from '../zalo';

/** A match becomes a card, an answer in the group and a line of history. */
export interface Rides {
  state: Readable<RidesState>;
  /** Every message that may be an offer goes through it. */
  pipeline: RidePipelineController;
  start(): void;
  /** Ends every automatic answer that still waits. */
  callOffWaiting(): void;

  /** Answers a match for the driver, when he wants that. Ends at once where he does not. */
  autoAccept(match: MatchedCard, road: AnswerRoad): Promise<void>;
  /** Changes the card and its line in the history, whichever of the two there is. */
  changeRide(id: string, change: RideChange): void;
  /** Another driver has the ride of this message: no automatic answer goes out to it any more. */
  recordTakenMessageId(id: string | undefined): void;
  abortPendingAutoAcceptForIds(...ids: (string | undefined)[]): void;

  handleAcceptCard(card: RideCard): Promise<void>;
  handleUndoAcceptCard(card: RideCard): Promise<void>;
  handleRequestCancelCard(card: RideCard): Promise<void>;
  handleDismissCard(cardId: string): void;
  restoreDismissedCard(card: RideCard): void;
  handleCompleteRide(card: RideCard): void;
  updateHistoryItem(id: string, patch: RideHistoryPatch): void;
  deleteHistoryItem(id: string): void;

  handleOpenDmWithPoster(card: RideCard): Promise<void>;
  handleOpenFullRouteMaps(card: RideCard): void;
  replayCardSpeech(card: RideCard): void;
  handleTestSimulateRide(): Promise<void>;
}

export interface RidesState {
  /** Newest first. */
  cards: readonly RideCard[];
  recentAuditEntries: readonly AuditEntry[];
}

/** How the group is answered: by the client that brought the offer, or through the messenger's web page. */
export type AnswerRoad = {kind: 'direct'; client: ZaloClient} | {kind: 'page'};

export interface RideChange {
  card?: (card: RideCard) => RideCard;
  record?: (record: RideRecord) => RideRecord;
}

export interface RidesDeps extends Base {
  nav: Nav;
  clock: Clock;
  groups: Groups;
  speech: Speech;
  zalo: Zalo;
  chat: Chat;
  filters: Filters;
}

export function createRides({outside, filters, saved}: RidesDeps): Rides {
  const {ttsRate: rate, ttsGainDb: gainDb} = saved.getState().audioSettings;
  return {
    state: createStore<RidesState>(() => ({cards: [], recentAuditEntries: []})),
    pipeline: new RidePipelineController(new CleanAndroidZaloSource(outside.rideListener), {
      getFilters: filters.activeFilters,
      getBlockedSenderIds: () => [],
      isTtsEnabled: () => false,
      getTtsSettings: () => ({rate, gainDb}),
      tts: outside.speech,
      onMatchedCard() {},
    }),
    start() {},
    callOffWaiting() {},
    async autoAccept() {},
    changeRide() {},
    recordTakenMessageId() {},
    abortPendingAutoAcceptForIds() {},
    async handleAcceptCard() {},
    async handleUndoAcceptCard() {},
    async handleRequestCancelCard() {},
    handleDismissCard() {},
    restoreDismissedCard() {},
    handleCompleteRide() {},
    updateHistoryItem() {},
    deleteHistoryItem() {},
    async handleOpenDmWithPoster() {},
    handleOpenFullRouteMaps() {},
    replayCardSpeech() {},
    async handleTestSimulateRide() {},
  };
}
