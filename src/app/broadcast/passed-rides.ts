import {readOffers} from '../../core/text/read-offers';
import {
  type BroadcastSession,
  hasSeveralCustomers,
  isExactBroadcastOkReply,
  isSameRide,
  isUnderWay,
  MAX_BROADCAST_CLAIM_WINDOW_MS,
} from '../../model/broadcast/broadcast-session';
import {findDescribedRides} from '../../pipeline/named-ride';
import {takesRide} from '../../pipeline/ride-talk';
import type {LiveChatMessage} from '../../store/chat-message';
import type {ZaloRealtimeMessage, ZaloUndoEvent} from '../../zalo';
import {isSameTrip} from '../rides';
import type {BroadcastDeps} from './broadcast-tools';
import {findNamedCustomers} from './customers';
import {ANSWER_MS, createGroupTalk, type Quoted, type Said} from './group-talk';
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

/** Of which ride somebody speaks. */
interface Meant {
  /** Of several only he can tell which: the driver has to ask him. */
  rides: readonly BroadcastSession[];
  /** False: he has only answered it, in words of his own. */
  isTaken: boolean;
  /** His words can mean nothing else, so that the app may give him the customer. */
  isSure: boolean;
}

export type PassedRides = ReturnType<typeof createPassedRides>;

/** Knows what the driver has passed on, and which of it the words in a group mean. */
export function createPassedRides(deps: BroadcastDeps) {
  const {chat, zalo} = deps;
  const talk = createGroupTalk(deps);
  /** The latest first. The chat list forgets their posts within minutes. */
  let passed: readonly PassedRide[] = [];

  const postsOf = (sessionId: string): PassedRide['byGroup'] =>
    passed.find(one => one.sessionId === sessionId)?.byGroup ?? new Map();

  /** The rides that a group has, with what it has read of them by then. */
  const listIn = (groupId: string, atMs = Infinity): Posted[] =>
    passed.flatMap(one => {
      const posts = one.byGroup.get(groupId);
      const postedAtMs = posts?.leftAtMs.findLast(leftAtMs => leftAtMs <= atMs);
      return posts && postedAtMs !== undefined ? [{...one, ...posts, postedAtMs}] : [];
    });

  /** The ride of which somebody speaks there: of one that the driver offers in the messenger the app has no customer. */
  function findSubject(groupId: string, {isSelf, text, quote, timestampMs}: Said): Posted | undefined {
    const here = listIn(groupId, timestampMs);
    const offers = readOffers(text).filter(one => one.originId ?? one.destId ?? one.departureMinute);
    const isIn = (post: Posted) =>
      offers.every(one => isSelf && readOffers(post.text).some(own => isSameTrip(own, one)));
    if (offers.length > 0 || !quote) return here.find(isIn);
    const said = talk.find(groupId, quote);
    return findPosted(here, quote) ?? (said && said.timestampMs < timestampMs ? findSubject(groupId, said) : undefined);
  }

  /** By its post, or by what the driver has said of it. */
  function findQuoted(groupId: string, quote: Quoted): Posted | undefined {
    const said = talk.find(groupId, quote);
    return findPosted(listIn(groupId), quote) ?? (said?.isSelf ? findSubject(groupId, said) : undefined);
  }

  /** Without a quote: the rides that he names, or the last one. What went out just before that he may mean as well. */
  function findMeantBare(message: ZaloRealtimeMessage, text: string): Pick<Meant, 'rides' | 'isSure'> | undefined {
    const {threadId, timestampMs} = message;
    const here = listIn(threadId, timestampMs);
    const takes = isExactBroadcastOkReply(text) ? isExactBroadcastOkReply : takesRide;
    if (!here[0]?.ride || !takes(text)) return undefined;
    const isOlder = (one: PassedRide, newer: PassedRide) => one.ride && newer.ride && isSameRide(one.ride, newer.ride);
    const open = here.filter((one, index) => one.ride && !here.slice(0, index).some(newer => isOlder(one, newer))); // At its last price.
    const named = findNamedCustomers(text, listRides(open));
    const isFresh = (one: (typeof open)[number]) => one === here[0] || timestampMs - one.postedAtMs <= ANSWER_MS;
    const meant = open.filter(one => (named.length > 0 ? named.some(({ride}) => ride === one.ride) : isFresh(one)));
    const [first] = meant;
    if (!first || timestampMs - first.postedAtMs > MAX_BROADCAST_CLAIM_WINDOW_MS) return undefined;
    const fits = (offer: string) => findDescribedRides(text, readOffers(offer), timestampMs).length > 0;
    const isRival = (one: Said) => !one.isSelf && one.timestampMs < timestampMs && fits(one.text);
    const isNamed = fits(first.text) && !talk.listSince(threadId, first.postedAtMs).some(isRival);
    const reading = isNamed ? 'post' : talk.readBareOk(message, first.postedAtMs, takes);
    return reading === 'other' ? undefined : {rides: listRides(meant), isSure: reading === 'post'};
  }

  /** Without a word of which: that of which he has just spoken with the driver, else the latest one that he may mean. */
  function findTalkedOf(message: ZaloRealtimeMessage): BroadcastSession | undefined {
    const {threadId, timestampMs, isMentioningSelf} = message;
    const subjects = talk
      .listWithDriver(message)
      .map(said => (said.isSelf ? findSubject(threadId, said) : said.quote && findQuoted(threadId, said.quote)));
    const read = isMentioningSelf ? listIn(threadId, timestampMs) : passed.filter(one => asksPrivately(message, one));
    return listRides(subjects).at(-1) ?? listRides(read).find(ride => isUnderWay(ride, Date.now()));
  }

  /** The post itself asks for it: somebody of the group writes to the driver for the first time. */
  function asksPrivately(message: ZaloRealtimeMessage, {byGroup}: PassedRide): boolean {
    const {threadType, threadId: senderId, timestampMs} = message;
    const isBefore = (one: LiveChatMessage) => one.threadId === senderId && one.timestampMs < timestampMs;
    const isKnown = () => chat.state.getState().chatMessages.some(isBefore);
    const isThere = (groupId: string) => zalo.client()?.isGroupMember(groupId, senderId) === true;
    return threadType === 'USER' && [...byGroup.keys()].some(isThere) && !isKnown();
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
        const {ids: oldIds = [], leftAtMs: before = []} = byGroup.get(threadId) ?? {};
        byGroup.set(threadId, {ids: new Set([...oldIds, ...ids]), latestIds: ids, leftAtMs: [...before, leftAtMs]});
      }
      const now = {sessionId: ride.id, text, byGroup, ride};
      passed = [now, ...passed.filter(one => one !== known)].slice(0, KEPT_RIDES);
    },
    /** The ride has its driver, or needs none: nobody takes it by an earlier post either, as one at its old price. */
    close(ride: BroadcastSession) {
      passed = passed.map(one => (one.ride && isSameRide(one.ride, ride) ? {...one, ride: null} : one));
    },
    reachedGroupIds: (sessionId: string) => [...postsOf(sessionId).keys()],
    isLatest: (sessionId: string, {threadId, msgId, cliMsgId}: ZaloUndoEvent) =>
      postsOf(sessionId)
        .get(threadId)
        ?.latestIds.some(id => id === msgId || id === cliMsgId) === true,
    /** Of some posts the messenger never gave the id. */
    isPost: ({threadId, msgId, cliMsgId, text}: ZaloRealtimeMessage) =>
      passed.some(one => one.text === text) ||
      findPosted(listIn(threadId), {globalMsgId: msgId, cliMsgId}) !== undefined,
    /** Since when somebody may want the ride, and who has spoken there since. */
    findAskers(sessionId: string) {
      const groups = [...postsOf(sessionId)];
      const sinceMs = Math.min(...groups.map(([, {leftAtMs}]) => leftAtMs[0] ?? Infinity));
      return {sinceMs, speakerIds: groups.flatMap(([id]) => talk.listSince(id, sinceMs).map(one => one.speakerId))};
    },

    /** Undefined: most who answer in these groups mean somebody else's offer. */
    findMeant(message: ZaloRealtimeMessage, text: string): Meant | undefined {
      const {threadId, quote} = message;
      const here = listIn(threadId);
      const bare = quote ? undefined : findMeantBare(message, text);
      const ride = quote ? findQuoted(threadId, quote)?.ride : findTalkedOf(message);
      const isPost = quote !== undefined && findPosted(here, quote) !== undefined;
      const {rides, isSure = isPost} = bare ?? {rides: ride ? [ride] : []};
      if (rides.length === 0) return undefined;
      const isOk = isExactBroadcastOkReply(text);
      const isOfList = rides.some(hasSeveralCustomers) && takesRide(text);
      const isTaken = isOk || isOfList || findNamedCustomers(text, listRides(here)).length > 0;
      return {rides, isTaken, isSure: isOk && isSure && rides.length === 1};
    },
  };
}

const findPosted = (here: readonly Posted[], {globalMsgId, cliMsgId}: Quoted) =>
  here.find(({ids}) => ids.has(globalMsgId) || ids.has(cliMsgId));

const listRides = (passed: readonly (PassedRide | undefined)[]) => passed.flatMap(one => one?.ride ?? []);
