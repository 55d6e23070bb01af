export type NoiseReasonCode =
  | 'ALREADY_TAKEN'
  | 'CANCELLED'
  | 'SPAM_OR_CHATTER'
  | 'TRAFFIC_OR_ALERT'
  /** "chot" in a post that is no priced trip. */
  | 'ALREADY_CLOSED_WEAK'
  /** A driver's own empty car, looking for passengers. */
  | 'EMPTY_CAR_POST';

export type NoiseVerdict = {isNoise: true; reason: NoiseReasonCode} | {isNoise: false; reason: null};
