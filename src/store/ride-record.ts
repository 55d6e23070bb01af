import {
  above0Rounded,
  boolean,
  filled,
  finite,
  from0Rounded,
  type Guard,
  ifGiven,
  keepNull,
  listOf,
  oneOf,
  only,
  or,
  positive,
  rawText,
  record,
  rounded,
  text,
} from '../base/guards';

export const readRideStatus = oneOf('PENDING', 'ACCEPTED', 'COMPLETED', 'DISMISSED', 'EXPIRED');
export const readRideNote = text(400);

const name = text(120);
const url = text(1500);
const numberOrNull = or(finite, null);
/** Null: looked for in the offer and not found. */
const foundNumber = ifGiven(numberOrNull);
const onlyTrue: Guard<boolean | undefined> = oneOf(true);

/** The driver has the ride, or has driven it. */
export const isMine = (status: RideRecord['status'] | undefined): boolean =>
  status === 'ACCEPTED' || status === 'COMPLETED';

/** Its offer was deleted. Dispatchers do so, too, where it has its driver: one that he has driven is his all the same. */
export const isRecalled = ({recalled, status}: RideRecord): boolean => recalled === true && status !== 'COMPLETED';

/**
 * Most rides that the app answers go to others, and nobody tells the driver. Whoever gives him one speaks to him soon, but
 * for the app's own server. What he has asked for himself is his, as he may have phoned her, unless its poster has only said
 * that it is gone.
 */
export const isUnanswered = (ride: RideRecord, minutes = 30, nowMs = Date.now()): boolean =>
  (ride.isAutoAnswer || ride.isSettled) === true &&
  !ride.isPosterHeard &&
  ride.status !== 'COMPLETED' &&
  ride.sourceKind !== 'internal-dispatch' &&
  nowMs - (ride.sentAcceptAtMs ?? Infinity) > minutes * 60_000;

/** An offer that fitted the driver's filters, and what became of it. */
export type RideRecord = NonNullable<ReturnType<typeof sanitizePersistedRideRecord>>;

export const sanitizePersistedRideRecord = or(
  record(
    {
      /** The id of the ride's card, and of its message. */
      id: text(),
      receivedAtMs: rounded,
      completedAtMs: keepNull(above0Rounded),
      sourceKind: or(text(), 'zalo-web'),
      groupId: or(text(), ''),
      groupName: or(text(160), ''),
      senderId: name,
      senderName: or(name, ''),
      text: or(rawText(2000), ''),
      filterId: or(text(), ''),
      filterName: or(text(160), ''),
      originName: name,
      destName: name,
      score: or(finite, 0),
      priceVnd: numberOrNull,
      distanceKm: foundNumber,
      distanceEstimated: boolean,
      pricePerKmVnd: foundNumber,
      /** Owed to the poster. */
      commissionVnd: from0Rounded,
      /** The driver's own. */
      note: readRideNote,
      departureMinute: numberOrNull,
      /** The first moment of the day that the offer names. */
      departureDayMs: finite,
      /** Within it the ride leaves, where no hour is told. */
      departurePart: record({fromMs: finite, toMs: finite}, 'fromMs', 'toMs'),
      /** Its customer waits already. */
      isImmediate: onlyTrue,
      isMention: or(boolean, false),
      isVoiceNote: onlyTrue,
      voiceSttLatencyMs: rounded,
      senderBlocked: onlyTrue,
      replyText: or(rawText(600), ''),
      spokenText: or(rawText(400), null),
      status: or(readRideStatus, 'PENDING'),
      replyOutcome: or(rawText(), null),
      replyDetail: only(rawText(300), detail => detail.trim() !== ''),
      replyMethod: text(),
      replyLatencyMs: finite,
      phoneNumbers: filled(listOf(text(), {max: 8})),
      /** Told to the driver once he had the ride. */
      customerPhone: text(),
      seatCount: foundNumber,
      /** How many people travel. */
      passengerCount: finite,
      isParcelOrDelivery: boolean,
      isSharedSeat: onlyTrue,
      /** There and back, and how long the driver waits there: until then he can take no other ride. */
      isRoundTrip: onlyTrue,
      nights: finite,
      waitHours: positive,
      /** Where the card offers several rides of its message: which ones, its own first. */
      segmentIndexes: filled(listOf(from0Rounded, {max: 4})),
      photoUrl: url,
      photoThumbUrl: url,
      voiceUrl: url,
      voiceDurationMs: from0Rounded,
      recalled: onlyTrue,
      takenByOther: boolean,
      takenByName: name,
      /** The poster confirmed another driver. */
      confirmedTaken: boolean,
      confirmedTakenByName: name,
      cancelled: boolean,
      cancelledByName: name,
      lifecycleStatus: oneOf(
        'active',
        'taken_by_other',
        'confirmed_taken',
        'cancelled',
        'accepted_by_me',
        'recalled_by_me',
      ),
      isFreeCommission: boolean,
      alsoInGroups: filled(listOf(name, {max: 20, key: group => group})),
      bumpCount: from0Rounded,
      lastBumpedAtMs: above0Rounded,
      /** Its posts in the messenger, first the one that an answer quotes, each with a key of its words. */
      posts: filled(listOf(record({id: text(), words: text(), isGone: onlyTrue}, 'id', 'words'), {max: 20})),
      /** The app has answered it for the driver, or tries to. */
      isAutoAnswer: onlyTrue,
      /** The message that accepted the ride, for taking it back. */
      sentAcceptMsgId: name,
      sentAcceptCliMsgId: name,
      sentAcceptThreadId: name,
      sentAcceptThreadType: oneOf('GROUP', 'USER'),
      sentAcceptAtMs: above0Rounded,
      /** Its poster has spoken to the driver, who had taken it. */
      isPosterHeard: onlyTrue,
      /** Its poster has said that it is gone, perhaps to the driver: her next post in the same words is a new ride. */
      isSettled: onlyTrue,
      acceptUndone: boolean,
    },
    'id',
    'receivedAtMs',
  ),
  null,
);

/** Of the offers that the app makes up to show a match: watched always, answered to nobody, and paid by nobody. */
export const SAMPLE_GROUP_ID = 'sim-group';
