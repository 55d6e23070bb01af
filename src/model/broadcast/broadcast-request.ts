/** What goes out is what stands in the composer. */
export interface BroadcastRequest {
  targetGroupIds: readonly string[];
  maskPhone: boolean;
}

export interface RepeatBroadcastRequest extends BroadcastRequest {
  repeatIntervalSec: number;
  maxRounds: number;
}

export interface BroadcastResult {
  /** At least one group has the ride. */
  ok: boolean;
  /** Somebody has the ride already, and the driver leaves it at that. */
  isCalledOff?: boolean;
  /** For the driver. */
  error?: string | undefined;
}
