import {boolean, finite, listOf, oneOf, or, positive, rawText, record, text} from '../base/guards';

/** How the driver treats one of his groups, as his account keeps it. */
export type CloudGroupSetting = ReturnType<typeof readGroupSettings>[number];

export const readGroupSettings = listOf(
  record(
    {
      groupId: rawText(),
      groupName: text(),
      mode: or(oneOf('VIP', 'MUTED'), 'NORMAL'),
      /** Null: as for all groups. */
      autoAccept: or(boolean, null),
      replyTemplate: rawText(),
      pinned: boolean,
      minPriceVnd: or(positive, null),
      updatedAtMs: finite,
    },
    'groupName',
  ),
);

/** A poster whose rides the driver does not want, as his account keeps it. */
export type CloudBlockedSender = ReturnType<typeof readBlockedSenders>[number];

export const readBlockedSender = record(
  {blockedZaloId: text(), displayName: rawText(), reason: rawText(), createdAtMs: finite},
  'blockedZaloId',
);
export const readBlockedSenders = listOf(readBlockedSender);

/** The words of a voice note. */
export interface VoiceTranscript {
  ok: boolean;
  /** Whether the server can do it at all. */
  sttAvailable: boolean;
  text: string;
  /** Written as drivers write offers. */
  normalizedText: string;
  latencyMs: number;
  model?: string;
  durationSec?: number;
  /** For the driver. */
  error?: string;
}

/** What a driver tells the others of the road. */
export interface CommunityAlertReport {
  kind: string;
  lat: number;
  lng: number;
  roadName?: string | null | undefined;
  bearingDeg?: number | null | undefined;
  speedLimitKmh?: number | null | undefined;
  name?: string | undefined;
  deviceId?: string | undefined;
  authToken?: string | undefined;
}

/** The message is for the driver; the other fields come with a report that was taken. */
export interface CommunityReportResult {
  ok: boolean;
  message: string;
  /** The new zone, or the one that was there. */
  zoneId?: string;
  confirmedCount?: number;
  /** The zone was known already. */
  deduplicated?: boolean;
  alreadyVoted?: true;
}

export type ZoneVote = 'confirm' | 'dismiss';

/** The message is for the driver; the other fields come with a vote that was taken. */
export interface ZoneVoteResult {
  ok: boolean;
  message: string;
  /** The zone is gone. */
  expired?: boolean;
  /** Nobody can vote it away. */
  protectedVerified?: boolean;
  confirmedCount?: number;
  dismissCount?: number;
}

/** What the server tells about itself. The app keeps it whole, also the fields that it does not know yet. */
export interface RemoteAppConfig {
  ok?: boolean;
  zaloWebKillSwitch?: boolean;
  /** Whether the server turns voice notes into words. */
  sttAvailable?: boolean;
  maintenanceMode?: boolean;
  announcement?: {
    enabled?: boolean;
    title?: string;
    message?: string;
    /** "maintenance", "warning"; anything else is for information. */
    level?: string;
    actionUrl?: string;
    actionLabel?: string;
    dismissible?: boolean;
    /** Once closed it stays closed, until there is a newer one. */
    updatedAtMs?: number;
  };
  /** Whether and from where the phone may fetch the model that understands speech without a server. */
  sttOfflineModel?: {enabled?: boolean; baseUrl?: string};
}
