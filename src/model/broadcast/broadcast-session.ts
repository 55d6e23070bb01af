import {clamp, finite, map, or, rounded} from '../../base/guards';
import {remember} from '../../base/remember';
import {readOffers, readRides} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import {mayBeSameRide} from '../../ride/card-reconciliation';
import {isAwaited} from '../../ride/one-car';
import {detectGroupClaimMessage} from '../../ride/short-talk';
import {uniqueIds} from '../../store/text-lists';
import {extractVietnamesePhones, maskVietnamesePhones} from './phone-mask';

export const MIN_BROADCAST_REPEAT_SEC = 45;
export const MAX_BROADCAST_ROUNDS = 5;
/** Whoever speaks later, counted from the last round, means something else. */
export const MAX_BROADCAST_CLAIM_WINDOW_MS = 20 * 60_000;

export interface BroadcastSessionInput {
  id?: string;
  /** The ride as the driver wrote it. */
  text: string;
  /** For the one who takes the ride. */
  handoffContent?: string;
  autoAssign?: boolean;
  targetGroupIds: readonly string[];
  /** The groups read no number. */
  maskPhone?: boolean;
  phoneMaskPlaceholder?: string;
  repeatIntervalSec?: number;
  maxRounds?: number;
  nowMs?: number;
}

/** One ride on its way to another driver. */
export interface BroadcastSession {
  id: string;
  originalText: string;
  /** What the groups read. */
  broadcastText: string;
  handoffContent: string;
  /** The first claimer gets the ride by itself. */
  autoAssign: boolean;
  /** The first claimer has got it. */
  autoAssigned: boolean;
  /** The customer's numbers, be they hidden from the groups or not. */
  extractedPhones: string[];
  maskPhone: boolean;
  targetGroupIds: string[];
  repeatIntervalSec: number;
  maxRounds: number;
  roundsSent: number;
  /** "completed" and "claimed" still take claims, "stopped" does not. */
  status: 'idle' | 'running' | 'completed' | 'claimed' | 'stopped';
  startedAtMs: number;
  lastSentAtMs: number | null;
  nextSendAtMs: number | null;
  stoppedAtMs: number | null;
  stopReason: StopReason | null;
  claimers: BroadcastClaimer[];
  /** The card that the ride came from. */
  cardId?: string;
  /**
   * The driver gives the ride away himself: he has "spoken" to somebody who may want it, or has taken it into his own hands,
   * and it goes to no more groups ("ended").
   */
  byHand?: 'spoken' | 'ended' | undefined;
  /** Who has the customer's number from him, and never asked for it here. */
  toldTo?: string | undefined;
}

type StopReason = 'manual' | 'claimed' | 'max_rounds';

/** A driver who wants the ride. */
export interface BroadcastClaimer {
  senderId: string;
  senderName: string;
  groupId: string;
  groupName: string;
  text: string;
  timestampMs: number;
  msgId?: string;
  cliMsgId?: string;
  msgType?: string;
}

/** Somebody who speaks to the driver of his ride. */
export interface Taker {
  ride: BroadcastSession;
  /** The taker may mean another one, and has to be asked before he gets the number. */
  isUnclear?: boolean;
  /** Who it is, with all that he has said of the ride, a line each. */
  claimer: BroadcastClaimer;
  /** The taker wants to know more, or perhaps means something else. */
  isAsking?: boolean;
  /** The taker has the ride, which may have come from a card; of a list, these offers. The others still wanted it then. */
  given?: {atMs: number; offers: readonly string[]; cardId: string; others: readonly Taker[]};
  /** The ride was called off since. */
  isOff?: boolean;
}

/** The same person, for the same ride. */
export const isSameTaker = (one: Taker, other: Taker): boolean =>
  one.claimer.senderId === other.claimer.senderId && one.ride.id === other.ride.id;

/** The customer's numbers that no group has read. */
export function listHeldPhones({extractedPhones, broadcastText}: BroadcastSession): string[] {
  const read = extractVietnamesePhones(broadcastText);
  return extractedPhones.filter(phone => !read.includes(phone));
}

/**
 * Whether the driver passes one ride on by both, perhaps for another price: then its customer tells. The number may also be
 * a regular's, who rides each morning.
 */
export const isSameRide = (one: BroadcastSession, other: BroadcastSession) =>
  one.id === other.id ||
  (!areForOthers(one, other) &&
    (one.originalText === other.originalText || (haveCustomer('phones', one, other) && areOneOffer(one, other))) &&
    isUnderWay(one, other.startedAtMs) &&
    isUnderWay(other, one.startedAtMs));

/** Whether their takers are to call different people. */
const areForOthers = (one: BroadcastSession, other: BroadcastSession) =>
  [one, other].every(ride => readSession(ride).takersPhones.length > 0) && !haveCustomer('takersPhones', one, other);

/** Whether both have a customer in common. Those of a list come and go. */
function haveCustomer(where: 'phones' | 'takersPhones', one: BroadcastSession, other: BroadcastSession): boolean {
  const [phones, others] = [readSession(one)[where], readSession(other)[where]];
  const isList = hasSeveralCustomers(one) || hasSeveralCustomers(other);
  return isList ? phones.some(phone => others.includes(phone)) : areOfOne(phones, others);
}

/** Whether numbers are of one customer. Where each side has one that the other lacks, what both have is the driver's own. */
export const areOfOne = (phones: readonly string[], others: readonly string[]): boolean =>
  phones.some(phone => others.includes(phone)) &&
  (phones.every(phone => others.includes(phone)) || others.every(phone => phones.includes(phone)));

/** Of a list without some of its rides it is still the same one. */
const areOneOffer = (one: BroadcastSession, other: BroadcastSession) =>
  readSession(one).rides.some(ride => readSession(other).rides.some(otherRide => mayBeSameRide(ride, otherRide)));

/** Whether the driver may only have corrected the terms: as neither tells a customer, an "ok" sends nobody to the wrong one. */
export const isSameOrCorrected = (one: BroadcastSession, other: BroadcastSession): boolean =>
  isSameRide(one, other) ||
  ([one, other].every(ride => ride.extractedPhones.length === 0 && !ride.handoffContent) && areOneOffer(one, other));

/** Several customers in one post, as a list of rides has them: each of them gets a driver of his own. */
export const hasSeveralCustomers = (ride: BroadcastSession): boolean => readSession(ride).isList;

/** Whether a customer of it may still look for his driver. */
export const isUnderWay = (ride: BroadcastSession, atMs: number): boolean =>
  readSession(ride).rides.some(one => isAwaited(one, atMs));

/** What its texts tell. */
function readFacts({originalText, extractedPhones, handoffContent, startedAtMs}: BroadcastSession) {
  const written = extractVietnamesePhones(originalText);
  const phones = written.length > 0 ? written : extractedPhones;
  const offers = readOffers(originalText);
  const isPaidEach = offers.filter(({priceVnd}) => priceVnd !== null).length > 1;
  return {
    /** Not the driver's own, which may stand beside them: "Có gì gọi em 0900000001". */
    phones,
    /** Those that only the taker gets to read. */
    takersPhones: extractVietnamesePhones(handoffContent),
    rides: readRides(originalText, startedAtMs).map(segment => asCard(segment, startedAtMs)),
    isList: offers.length > 1 && (isPaidEach || phones.length > 1),
  };
}

/** Once for each: at every "ok" each of a dispatcher's thirty rides is held against all others. */
const readSession = remember(new WeakMap<BroadcastSession, ReturnType<typeof readFacts>>(), readFacts);

/** One number for all: whether they have one in common is asked before. */
const asCard = (segment: TripSegment, receivedAtMs: number) => ({
  id: '',
  message: {groupId: '', groupName: '', senderId: '', senderName: '', text: '', receivedAtMs},
  match: {segment: {...segment, phoneNumbers: ['0900000000']}},
});

/** How far the driver is with those who want his rides. */
export interface Takers {
  activeSession: BroadcastSession | null;
  takers: readonly Taker[];
}

export const isWaiting = ({isAsking, given}: Taker): boolean => !isAsking && !given;

/** What somebody has from the driver, or waits for. */
export const listOfTaker = ({takers}: Takers, senderId: string, atMs: number): Taker[] =>
  takers.filter(
    one => one.claimer.senderId === senderId && (isWaiting(one) || (one.given && isUnderWay(one.ride, atMs))),
  );

export const hasRide = ({takers}: Takers, taker: Taker): boolean =>
  takers.some(one => one.given && isSameTaker(one, taker));

/** Whom the driver sees: all who wait for him, and who has the latest ride. */
export const listTakers = ({activeSession, takers}: Takers): Taker[] =>
  takers.filter(one => isWaiting(one) || (one.given && one.ride.id === activeSession?.id));

/** Who has the latest ride, or has heard from the app that he gets it. */
export function findOwner({activeSession: latest, takers}: Takers): Taker | undefined {
  const isPromised = ({claimer}: Taker) => latest?.claimers.some(({senderId}) => senderId === claimer.senderId);
  return takers.findLast(one => one.ride.id === latest?.id && (one.given || isPromised(one)));
}

/** A group's message that may be a claim. */
export type BroadcastClaimCandidate = BroadcastClaimer;

export function createBroadcastSession(input: BroadcastSessionInput): BroadcastSession {
  const {autoAssign, maskPhone, phoneMaskPlaceholder} = input;
  const startedAtMs = finite(input.nowMs) ?? Date.now();
  const originalText = input.text.trim();
  const handoffContent = input.handoffContent?.trim() ?? '';
  const {maskedText, extractedPhones} = maskVietnamesePhones(originalText, phoneMaskPlaceholder ?? undefined);
  const broadcastText = maskPhone === false ? originalText : maskedText;
  const targetGroupIds = readIds(input.targetGroupIds);
  return {
    id: input.id?.trim() || `bcast_${startedAtMs}`,
    originalText,
    broadcastText,
    handoffContent,
    autoAssign: autoAssign !== false,
    autoAssigned: false,
    extractedPhones: [...new Set([...extractVietnamesePhones(handoffContent), ...extractedPhones])],
    maskPhone: maskPhone !== false,
    targetGroupIds,
    repeatIntervalSec: readInterval(input.repeatIntervalSec),
    maxRounds: readRounds(input.maxRounds),
    roundsSent: 0,
    status: targetGroupIds.length > 0 && broadcastText ? 'running' : 'idle',
    startedAtMs,
    lastSentAtMs: null,
    nextSendAtMs: null,
    stoppedAtMs: null,
    stopReason: null,
    claimers: [],
  };
}

const readIds = uniqueIds();
const readInterval = or(map(rounded, clamp(MIN_BROADCAST_REPEAT_SEC, Infinity)), 60);
const readRounds = or(map(rounded, clamp(1, MAX_BROADCAST_ROUNDS)), 3);

/** Never the same gap twice, and never a short one: the messenger takes an account that posts by the clock for a robot. */
export function computeJitteredIntervalMs(intervalSec: number, random: () => number = Math.random): number {
  const seconds = Math.max(MIN_BROADCAST_REPEAT_SEC, finite(intervalSec) ?? 0);
  const chance = clamp(0, 1)(finite(random()) ?? 0.5);
  return Math.max(MIN_BROADCAST_REPEAT_SEC * 1000, Math.round(seconds * 1000 * (0.85 + 0.3 * chance)));
}

export function recordBroadcastRound(
  session: BroadcastSession,
  nowMs = Date.now(),
  random?: () => number,
): BroadcastSession {
  if (session.status !== 'running') return session;
  const lastSentAtMs = finite(nowMs) ?? Date.now();
  const sent = {...session, lastSentAtMs, roundsSent: session.roundsSent + 1};
  if (sent.roundsSent >= session.maxRounds) return stopBroadcastSession(sent, 'max_rounds', lastSentAtMs);
  return {...sent, nextSendAtMs: lastSentAtMs + computeJitteredIntervalMs(session.repeatIntervalSec, random)};
}

/** "Ok!" and "(ok)", but not "ok ib" or "oke". */
export const isExactBroadcastOkReply = (text: string): boolean => /^[\s.,!?;:()]*ok[\s.,!?;:()]*$/i.test(text);

export interface BroadcastClaimOptions {
  /** The driver's own account. */
  selfSenderId?: string | undefined;
  maxClaimWindowMs?: number;
  firstClaimerOnly?: boolean;
  /** Nothing but "ok" is a claim. */
  strictOkOnly?: boolean;
  autoStopOnClaim?: boolean;
}

export interface ClaimerDetection {
  session: BroadcastSession;
  detected: boolean;
  isNewClaimer: boolean;
  /** No more rounds go out. */
  autoStopped: boolean;
}

export function recordBroadcastClaimer(
  session: BroadcastSession,
  candidate: BroadcastClaimCandidate,
  options: BroadcastClaimOptions = {},
): ClaimerDetection {
  const {claimers, status} = session;
  const claimer = readClaimer(candidate);
  const unchanged = {session, detected: false, isNewClaimer: false, autoStopped: false};
  if (!isClaim(session, claimer, options)) return unchanged;

  const isSame = ({senderId, groupId}: BroadcastClaimer) =>
    senderId === claimer.senderId && groupId === claimer.groupId;
  if (claimers.some(isSame)) {
    return {...unchanged, session: {...session, claimers: claimers.map(one => (isSame(one) ? claimer : one))}};
  }
  const claimed = {...session, claimers: [...claimers, claimer]};
  const autoStopped = status === 'running' && options.autoStopOnClaim !== false;
  return {
    session: autoStopped ? stopBroadcastSession(claimed, 'claimed', claimer.timestampMs) : claimed,
    detected: true,
    isNewClaimer: true,
    autoStopped,
  };
}

function isClaim(
  {status, targetGroupIds, startedAtMs, lastSentAtMs, claimers}: BroadcastSession,
  {groupId, senderId, text, timestampMs}: BroadcastClaimer,
  {selfSenderId, maxClaimWindowMs, firstClaimerOnly, strictOkOnly}: BroadcastClaimOptions,
): boolean {
  const ownId = selfSenderId?.trim();
  return (
    status !== 'idle' &&
    status !== 'stopped' &&
    targetGroupIds.includes(groupId) &&
    !(ownId && senderId === ownId) &&
    timestampMs >= startedAtMs &&
    timestampMs - (lastSentAtMs ?? startedAtMs) <= (maxClaimWindowMs ?? MAX_BROADCAST_CLAIM_WINDOW_MS) &&
    !(firstClaimerOnly && claimers.length > 0) &&
    (strictOkOnly ? isExactBroadcastOkReply : detectGroupClaimMessage)(text)
  );
}

function readClaimer({timestampMs, msgId, cliMsgId, msgType, ...named}: BroadcastClaimCandidate): BroadcastClaimer {
  const [senderId, groupId] = [named.senderId.trim(), named.groupId.trim()];
  return {
    senderId,
    senderName: named.senderName.trim() || senderId || 'Tài xế',
    groupId,
    groupName: named.groupName.trim() || groupId,
    text: named.text.trim(),
    timestampMs: finite(timestampMs) ?? Date.now(),
    ...(msgId && {msgId}),
    ...(cliMsgId && {cliMsgId}),
    ...(msgType && {msgType}),
  };
}

/** Only the driver stops a broadcast that has ended. */
export function stopBroadcastSession(
  session: BroadcastSession,
  stopReason: StopReason = 'manual',
  nowMs = Date.now(),
): BroadcastSession {
  const {status} = session;
  const hasEnded = status !== 'running' && status !== 'idle';
  if (status === 'stopped' || (hasEnded && stopReason !== 'manual')) return session;
  return {
    ...session,
    status: stopReason === 'claimed' ? 'claimed' : stopReason === 'max_rounds' ? 'completed' : 'stopped',
    nextSendAtMs: null,
    stoppedAtMs: finite(nowMs) ?? Date.now(),
    stopReason,
  };
}
