/** The saved login of the driver's web session. */
export interface ZaloSessionCredentials {
  /** The whole Cookie header. */
  cookies: string;
  /** The id of the device that the session was made with. */
  imei: string;
  userAgent?: string;
  /** For a login whose answer does not tell it. */
  uid?: string;
  apiType?: number;
  apiVersion?: number;
  language?: string;
}

export interface ZaloDirectClientOptions {
  apiType?: number;
  apiVersion?: number;
  /** Listeners also get what the account itself posts. */
  selfListen?: boolean;
  userCacheMaxEntries?: number;
  userCacheTtlMs?: number;
  groupCacheMaxEntries?: number;
  onGroupMetaResolved?: (group: ZaloGroupSummary) => void;
  /** So many sockets in a row that broke without a frame make the next attempt log in again. */
  reauthAfterConsecutiveAbnormalCloses?: number;
  /** How long a socket may take to show that it is alive when the app comes back. */
  probePongTimeoutMs?: number;
  nowFn?: () => number;
  /** From 0 to below 1. */
  randomFn?: () => number;
  rateLimit?: ZaloRateLimitOptions;
  pingIntervalMs?: number;
  deadSocketTimeoutMs?: number;
  maxMissedPings?: number;
  reconnectBaseMs?: number;
  reconnectMaxMs?: number;
  maxReconnectAttempts?: number;
}

export interface ZaloRateLimitOptions {
  enabled?: boolean;
  /** Waits out the jitter of a send. */
  delayFn?: (ms: number) => Promise<void>;
  // of the answers that the app sends by itself
  minIntervalMs?: number;
  maxPerMinute?: number;
  jitterRangeMs?: readonly [number, number];
  // of what the driver sends
  manualMinIntervalMs?: number;
  manualMaxPerMinute?: number;
}

export interface ZaloUserProfile {
  uid: string;
  displayName: string;
  zaloName: string;
  avatarUrl: string;
  phoneNumber?: string;
}

export interface ZaloGroupSummary {
  groupId: string;
  /** The id where the messenger gives no name. */
  name: string;
  totalMember: number;
  avatarUrl: string;
  lastMsgTs: number;
  desc?: string;
  creatorId?: string;
  version?: string;
}

export interface ZaloGroupMember {
  uid: string;
  displayName: string;
  avatar?: string;
}
