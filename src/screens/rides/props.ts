import type {ReactElement} from 'react';
import type {LiveCorridorProgress} from '../../model/corridor/progress';
import type {DmAlert} from '../../model/rides/dm-alert';
import type {RideCard} from '../../ride/ride-card';
import type {DailyRideStats} from '../../store/ride-income';
import type {RideRecord} from '../../store/ride-record';

export type RideStatus = RideRecord['status'];

/** All that the rides tab shows. */
export interface RidesProps {
  /** Newest first. */
  cards: readonly RideCard[];
  /** By card; one without a line in the history is pending. */
  cardStatuses: ReadonlyMap<string, RideStatus>;
  pinnedCardIds: readonly string[];
  /** The customers that the driver is on his way to. */
  activeAcceptedRides: readonly RideCard[];
  dailyStats: Pick<DailyRideStats, 'acceptedToday'>;
  /** Goes on once a minute. */
  nowTickMs: number;
  /** The card whose voice note is heard. */
  playingVoiceId: string | null;
  /** Addresses of pictures; by name in lower case. */
  groupAvatarsById: ReadonlyMap<string, string>;
  groupAvatarsByName: ReadonlyMap<string, string>;

  isMonitoring: boolean;
  isDeviceOnline: boolean;
  /** They pick their own state. */
  serverNotices?: ReactElement;
  zaloDirectConnected: boolean;
  zaloDirectReconnecting: boolean;
  /** Why the messenger has ended the login, in the driver's words. */
  zaloLoginEnd?: string | undefined;
  postNotificationsGranted: boolean;
  ttsVietnameseAvailable: boolean;
  ttsEnabled: boolean;
  activeRouteCount: number;
  activeGroupCount: number;
  /** How many filters and groups answer rides by themselves. */
  activeAutoAcceptCount: number;
  /** Some did, until the driver switched them off together. */
  canRestoreAutoAccept: boolean;
  pauseUntilMs: number | null;
  quietHoursActive: boolean;
  returnTripSuggestion: {label: string} | null;
  recentDmAlert: DmAlert | null;

  textScale: number;
  /** 0: never. */
  cardExpireMinutes: number;
  swipeRightToAccept: boolean;
  swapCardActionButtons: boolean;
  /** Only the rides, without the app's frame. */
  focusFullscreen: boolean;

  liveCorridor: LiveCorridorView | null;
  /** The one that has just come to its end. */
  drivenRoad: {originName: string; destName: string} | null;
  locationPermissionGranted: boolean;
  locationServiceEnabled: boolean;
  gpsRunning: boolean;

  /** The same object from one drawing to the next. */
  handlers: RidesHandlers;
}

/** The road that the driver is driving. */
export interface LiveCorridorView {
  corridor: {originName: string; destName: string; totalKm: number};
  maxCorridorWidthKm: number;
  progress?: LiveCorridorProgress;
}

/** What the rides tab asks of the app. */
export interface RidesHandlers {
  onAcceptCard(card: RideCard): void;
  onUndoAcceptCard(card: RideCard): void;
  onCompleteRide(card: RideCard): void;
  onRequestCancelCard(card: RideCard): void;
  onDismissCard(cardId: string): void;
  onRestoreCard(card: RideCard): void;
  onBlockSender(senderId: string, senderName: string): void;
  onBlockGroup(groupName: string, groupId: string): void;
  onReplayTts(card: RideCard): void;
  dialPhoneNumber(phone: string): void;
  onCopyPhone(phone: string): void;
  onOpenFullRouteMaps(card: RideCard): void;
  onOpenMaps(query: string): void;
  onPlayVoiceNote(cardId: string, voiceUrl: string): void;
  onStopVoiceNote(): void;
  onOpenDmWithPoster(card: RideCard): void;
  onOpenGroupThread(groupId: string, groupName: string): void;
  /** Passes the ride on to other groups. */
  onForwardCard(card: RideCard): void;

  onToggleTts(): void;
  onToggleMonitoring(): void;
  /** Null ends the pause. */
  onSetPauseMinutes(minutes: null): void;
  onDisableQuietHours(): void;
  onRequestPostNotifications(): void;
  onOpenTtsSettings(): void;
  onTestSimulateRide(): void;
  onOpenDmAlert(threadId: string): void;
  onDismissDmAlert(): void;
  onAcceptReturnTrip(): void;
  onDismissReturnTrip(): void;
  onToggleQuickAutoAccept(): void;
  onToggleFocusFullscreen(): void;
  onOpenHistory(): void;
  onOpenZaloConnect(): void;
  onOpenZaloGroups(): void;
  onOpenFilters(): void;
  /** Where no filter is on. */
  onCreateFirstFilter(): void;
  onStopCorridor(): void;
  /** The one that has just ended. */
  onResumeCorridor(): void;
  onEditCorridor(): void;
  onEnsureSmartCorridorGps(): void;
  onOpenLocationSettings(): void;
}
