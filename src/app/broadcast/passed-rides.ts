import {
  type BroadcastSession,
  hasSeveralCustomers,
  isExactBroadcastOkReply,
  isSameRide,
  MAX_BROADCAST_CLAIM_WINDOW_MS,
} from '../../model/broadcast/broadcast-session';
import {detectGroupClaimMessage} from '../../pipeline/group-replies';
import {isPoster} from '../../pipeline/ride-posts';
import type {ZaloRealtimeMessage, ZaloUndoEvent} from '../../zalo';
import type {BroadcastDeps} from './broadcast-tools';
import {findNamedCustomers} from './customers';
import {ANSWER_MS, createGroupTalk, type Quoted} from './group-talk';
import type {Delivery} from './posting';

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
  byGroup: ReadonlyMap<string, Posts>;
  /** Null: nobody takes it any more. Its posts still stand in the groups. */
  ride: BroadcastSession | null;
}

/** As one group has it. */
type Posted = PassedRide & Posts & {postedAtMs: number};

/** Whose customer somebody asks for. */
interface Meant {
  /** Of several only he can tell which: the driver has to ask him. */
  rides: readonly BroadcastSession[];
  /** His words can mean nothing else, so that the app may give him the customer. */
  isSure: boolean;
}

export type PassedRides = ReturnType<typeof createPassedRides>;

/** Knows what the driver has passed on, and which of it the words in a group mean. */
export function createPassedRides(deps: BroadcastDeps) {
  const talk = createGroupTalk(deps);
  /** The latest first. The chat list forgets their posts within minutes. */
  let passed: readonly PassedRide[] = [];

  /** The rides that a group has, with what it has read of them by then. */
  const listIn = (groupId: string, atMs = Infinity): Posted[] =>
    passed.flatMap(one => {
      const posts = one.byGroup.get(groupId);
      const postedAtMs = posts?.leftAtMs.findLast(leftAtMs => leftAtMs <= atMs);
      return posts && postedAtMs !== undefined ? [{...one, ...posts, postedAtMs}] : [];
    });

  /** Without a quote: the rides that he names, or the last one. What went out just before that he may mean as well. */
  function findMeantBare(message: ZaloRealtimeMessage, text: string): Meant | undefined {
    const {threadId, timestampMs} = message;
    const here = listIn(threadId, timestampMs);
    const [last] = here;
    const isOk = isExactBroadcastOkReply(text);
    if (!last?.ride || !(isOk || detectGroupClaimMessage(text))) return undefined;
    const isOlder = (one: PassedRide, newer: PassedRide) => one.ride && newer.ride && isSameRide(one.ride, newer.ride);
    const open = here.filter((one, index) => one.ride && !here.slice(0, index).some(newer => isOlder(one, newer))); // At its last price.
    const named = isOk ? [] : findNamedCustomers(text, listRides(open));
    const isFresh = (one: (typeof open)[number]) => one === last || timestampMs - one.postedAtMs <= ANSWER_MS;
    const meant =
      named.length > 0 ? open.filter(one => named.some(({ride}) => ride === one.ride)) : open.filter(isFresh);
    const [first] = meant;
    if (!first || timestampMs - first.postedAtMs > MAX_BROADCAST_CLAIM_WINDOW_MS) return undefined;
    if (!isOk && named.length === 0 && !listRides(meant).some(hasSeveralCustomers)) return undefined;
    const takes = isOk ? isExactBroadcastOkReply : detectGroupClaimMessage;
    const reading = talk.readBareOk(message, first.postedAtMs, takes);
    if (reading === 'other') return undefined;
    return {rides: listRides(meant), isSure: isOk && meant.length === 1 && reading === 'post'};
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
        const before = byGroup.get(threadId);
        const posts = {
          ids: new Set([...(before?.ids ?? []), ...ids]),
          latestIds: ids,
          leftAtMs: [...(before?.leftAtMs ?? []), leftAtMs],
        };
        byGroup.set(threadId, posts);
      }
      const now = {sessionId: ride.id, text, byGroup, ride};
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
    isIn: (sessionId: string, groupId: string) => listIn(groupId).some(one => one.sessionId === sessionId),
    /** Of some posts the messenger never gave the id. */
    isPost: ({threadId, msgId, cliMsgId, text}: ZaloRealtimeMessage) =>
      passed.some(one => one.text === text) ||
      findPosted(listIn(threadId), {globalMsgId: msgId, cliMsgId}) !== undefined,
    /** Since when somebody may want the ride, and whether he has spoken there since. */
    findAskers(sessionId: string) {
      const groups = [...(passed.find(one => one.sessionId === sessionId)?.byGroup ?? [])];
      const sinceMs = Math.min(...groups.map(([, {leftAtMs}]) => leftAtMs[0] ?? Infinity));
      return {sinceMs, hasSpoken: (id: string) => groups.some(([groupId]) => talk.hasSpoken(groupId, id, sinceMs))};
    },

    /** Whether somebody speaks with the driver about that ride, in whatever words. A poster may mean his own. */
    isAbout(sessionId: string, message: ZaloRealtimeMessage): boolean {
      const {threadId, quote} = message;
      const here = listIn(threadId);
      const quoted = quote && findPosted(here, quote);
      const post = quoted ?? here.find(one => one.sessionId === sessionId);
      if (!post?.ride || post.sessionId !== sessionId) return false;
      if (quoted) return true;
      const isToDriver = quote ? talk.find(threadId, quote)?.isSelf === true : talk.isWithDriver(message, post.ids);
      return isToDriver && !deps.rides.listWithDismissed().some(card => isPoster(message, card));
    },
    /** Undefined: most who answer in these groups mean somebody else's offer. */
    findMeant(message: ZaloRealtimeMessage, text: string): Meant | undefined {
      const {threadId, quote} = message;
      if (!quote) return findMeantBare(message, text);
      const here = listIn(threadId);
      const post = findPosted(here, quote);
      const [last] = here;
      const said = talk.find(threadId, quote);
      const isMore = last && said?.isSelf && said.toIds.length === 0 && said.timestampMs >= last.postedAtMs;
      const ride = (post ?? (isMore ? last : undefined))?.ride;
      if (!ride) return undefined;
      const isOk = isExactBroadcastOkReply(text);
      const isTaken =
        isOk ||
        (hasSeveralCustomers(ride) && detectGroupClaimMessage(text)) ||
        findNamedCustomers(text, listRides(here)).length > 0;
      return isTaken ? {rides: [ride], isSure: isOk && post !== undefined} : undefined;
    },
  };
}

const findPosted = (here: readonly Posted[], {globalMsgId, cliMsgId}: Quoted) =>
  here.find(({ids}) => ids.has(globalMsgId) || ids.has(cliMsgId));

const listRides = (passed: readonly Pick<PassedRide, 'ride'>[]) => passed.flatMap(({ride}) => ride ?? []);
