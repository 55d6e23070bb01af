import {readRides} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import {
  type BroadcastSession,
  hasSeveralCustomers,
  isExactBroadcastOkReply,
  isSameRide,
  MAX_BROADCAST_CLAIM_WINDOW_MS,
} from '../../model/broadcast/broadcast-session';
import {detectGroupClaimMessage} from '../../pipeline/group-replies';
import type {ZaloRealtimeMessage, ZaloUndoEvent} from '../../zalo';
import type {BroadcastDeps} from './broadcast-tools';
import {findNamedCustomers, offersOther} from './customers';
import {ANSWER_MS, type Answer, createGroupTalk, type Ride, type Speech} from './group-talk';
import type {Delivery} from './posting';
import {takesOneOf} from './taker-words';

/** A dispatcher has so many for the next morning. */
const KEPT_RIDES = 30;

/** What was posted in one group. All ids and times are the messenger's. */
interface Posts {
  ids: ReadonlySet<string>;
  latestIds: readonly string[];
  leftAtMs: readonly number[];
}

interface PassedRide {
  /** The last one that has posted it. */
  sessionId: string;
  /** What the groups read. */
  text: string;
  offers: readonly TripSegment[];
  byGroup: ReadonlyMap<string, Posts>;
  /** Null: nobody takes it any more. Its posts still stand in the groups. */
  ride: BroadcastSession | null;
}

/** Whose customer somebody asks for. */
interface Meant {
  /** Of several only he can tell which: the driver has to ask him. */
  rides: readonly BroadcastSession[];
  /** His words can mean nothing else, so that the app may give him the customer. */
  isSure: boolean;
  /** He quotes the post itself: an "ok" to the driver's words may only tell that he has read them. */
  quotesPost?: boolean;
}

/** What the driver speaks of to a group that has his ride. */
export interface Topic {
  /** What somebody else has said before, if he answers that. */
  said?: string;
  /** That was about the ride. Else it may have been. */
  isToRide: boolean;
  /** What else of his stands there. */
  otherRides: readonly TripSegment[];
}

export type PassedRides = ReturnType<typeof createPassedRides>;

/** Knows what the driver has passed on, and which of it the words in a group mean. */
export function createPassedRides(deps: BroadcastDeps) {
  const talk = createGroupTalk(deps);
  /** The latest first. The chat list forgets their posts within minutes. */
  let passed: readonly PassedRide[] = [];

  /** The rides that a group has, with what it has read of them by then. */
  function listIn(groupId: string, atMs = Infinity) {
    const allIds = new Set(passed.flatMap(({byGroup}) => [...(byGroup.get(groupId)?.ids ?? [])]));
    return passed.flatMap(one => {
      const posts = one.byGroup.get(groupId) ?? NO_POSTS;
      const postedAtMs = posts.leftAtMs.findLast(leftAtMs => leftAtMs <= atMs);
      return postedAtMs === undefined ? [] : {...one, ...posts, postedAtMs, allIds};
    });
  }

  const findIn = (sessionId: string, groupId: string) => listIn(groupId).find(one => one.sessionId === sessionId);

  /** Without a quote: the rides that he names, or the last one. What went out just before that he may mean as well. */
  function findMeantBare(speech: Speech, text: string): Meant | undefined {
    const {threadId, timestampMs} = speech;
    const here = listIn(threadId, timestampMs);
    const ours = here.filter(({ride}) => ride !== null);
    const isOlder = (one: PassedRide, newer: PassedRide) => one.ride && newer.ride && isSameRide(one.ride, newer.ride);
    const open = ours.filter((one, index) => !ours.slice(0, index).some(newer => isOlder(one, newer))); // At its last price.
    const isOk = isExactBroadcastOkReply(text);
    const named = isOk ? [] : findNamedCustomers(text, listRides(open));
    const [last] = here;
    const isFresh = ({postedAtMs}: {postedAtMs: number}) => timestampMs - postedAtMs <= ANSWER_MS;
    const takesLast = last?.ride && (isOk || (hasSeveralCustomers(last.ride) && detectGroupClaimMessage(text)));
    const meant =
      named.length > 0
        ? open.filter(one => named.some(({ride}) => ride === one.ride))
        : open.filter(one => takesLast && (one === last || isFresh(one)));
    const [first] = meant;
    if (!first || timestampMs - first.postedAtMs > MAX_BROADCAST_CLAIM_WINDOW_MS) return undefined;
    // Where the driver looks at it first, what others take is no reason to pass him over.
    const isPassedOver = isOk ? isExactBroadcastOkReply : takesOneOf;
    if (talk.mayMeanOther(speech, first.postedAtMs, joinPosts(isOk ? ours : here), isPassedOver)) return undefined;
    return {rides: listRides(meant), isSure: isOk && meant.length === 1};
  }

  return {
    startListening: talk.startListening,
    forgetTalk: talk.forgetTalk,
    forgetRides() {
      passed = [];
    },

    /** Notes new posts beside the old ones: whoever answers the first may take a ride that is sent a second time. */
    keepPosts(ride: BroadcastSession, {message: text, reached, leftAtMs}: Delivery) {
      const known = passed.find(one => one.text === text && (!one.ride || isSameRide(one.ride, ride)));
      if (!known) deps.rides.notePassedOn(text);
      const byGroup = new Map(known?.byGroup);
      for (const {threadId, ids} of reached) {
        const before = byGroup.get(threadId) ?? NO_POSTS;
        const posts = {ids: new Set([...before.ids, ...ids]), latestIds: ids, leftAtMs: [...before.leftAtMs, leftAtMs]};
        byGroup.set(threadId, posts);
      }
      const now = {sessionId: ride.id, text, offers: readRides(text), byGroup, ride};
      passed = [now, ...passed.filter(one => one !== known)].slice(0, KEPT_RIDES);
    },
    /** The ride has its driver, or needs none: nobody takes it by an earlier post either, as one at its old price. */
    close(ride: BroadcastSession) {
      passed = passed.map(one => (one.ride && isSameRide(one.ride, ride) ? {...one, ride: null} : one));
    },
    reachedGroupIds: (sessionId: string) => [
      ...(passed.find(one => one.sessionId === sessionId)?.byGroup.keys() ?? []),
    ],
    isLatest: (sessionId: string, {threadId, msgId, cliMsgId}: ZaloUndoEvent) =>
      passed
        .find(one => one.sessionId === sessionId)
        ?.byGroup.get(threadId)
        ?.latestIds.some(id => id === msgId || id === cliMsgId) === true,

    /** The rides that went out beside this one, and still seek a driver. */
    listOthers: (ride: BroadcastSession) =>
      listRides(passed).filter(one => one.id !== ride.id && !isSameRide(one, ride)),
    isIn: (groupId: string) => passed.some(({byGroup}) => byGroup.has(groupId)),
    /** Undefined: most who answer in these groups mean somebody else's offer. */
    findMeant(message: ZaloRealtimeMessage, text: string): Meant | undefined {
      const {threadId, quote} = message;
      if (!quote) return findMeantBare(message, text);
      const here = listIn(threadId);
      const isPost = ({ids}: Posts) => ids.has(quote.globalMsgId) || ids.has(quote.cliMsgId);
      const quoted = here.find(isPost);
      const ride = (quoted ?? here.find(one => talk.isOwnWordAbout(threadId, quote, one)))?.ride;
      if (!ride) return undefined;
      const isOk = isExactBroadcastOkReply(text);
      const takes = isOk || hasSeveralCustomers(ride) || findNamedCustomers(text, listRides(here)).length > 0;
      return takes ? {rides: [ride], isSure: isOk, quotesPost: quoted !== undefined} : undefined;
    },

    /** Whether somebody quotes the ride, or what was said to it. */
    isAbout(sessionId: string, message: ZaloRealtimeMessage): boolean {
      const post = findIn(sessionId, message.threadId);
      return post !== undefined && talk.isAbout(message, post);
    },

    /** Undefined: he speaks of something else, or posts a ride. */
    findTopic(sessionId: string, message: Answer & Pick<ZaloRealtimeMessage, 'msgId' | 'text'>): Topic | undefined {
      const {threadId, msgId, quote, text, mentions} = message;
      const post = findIn(sessionId, threadId);
      if (!post || post.allIds.has(msgId) || passed.some(one => one.text === text)) return undefined;
      const otherRides = listIn(threadId).flatMap(({sessionId: id, offers}) => (id === sessionId ? [] : offers));
      const answered = talk.findAnswered(message, post);
      if (!answered) {
        if (quote) return talk.isAbout(message, post) ? {isToRide: true, otherRides} : undefined;
        const isToOne = mentions.some(({type}) => type !== TO_ALL);
        return {...(isToOne && {said: ''}), isToRide: false, otherRides};
      }
      const {text: said, quote: earlier, isToRide} = answered;
      if (isToRide) return {said, isToRide, otherRides};
      const isElsewhere = earlier !== undefined || offersOther(said, post.text);
      if (isElsewhere && (quote || detectGroupClaimMessage(text))) return undefined; // He takes somebody's offer.
      const {speakerId: senderId, timestampMs} = answered;
      const isClaim = detectGroupClaimMessage(said) && findMeantBare({threadId, senderId, timestampMs}, 'ok');
      return {said, isToRide: Boolean(isClaim), otherRides};
    },
  };
}

const NO_POSTS: Posts = {ids: new Set(), latestIds: [], leftAtMs: []};
const TO_ALL = 1;

/** As one ride: whatever is said to any of them is no news. */
const joinPosts = (rides: readonly Ride[]): Ride => ({
  ids: new Set(rides.flatMap(({ids}) => [...ids])),
  allIds: rides[0]?.allIds ?? new Set(),
  text: rides.map(({text}) => text).join('\n'),
  offers: rides.flatMap(({offers}) => offers),
});

const listRides = (passed: readonly Pick<PassedRide, 'ride'>[]) => passed.flatMap(({ride}) => ride ?? []);
