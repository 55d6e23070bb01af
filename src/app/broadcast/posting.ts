import {attemptAsync} from '../../base/attempt';
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import {
  type BroadcastSession,
  isSameRide,
  MAX_BROADCAST_CLAIM_WINDOW_MS,
} from '../../model/broadcast/broadcast-session';
import {detectGroupClaimMessage} from '../../pipeline/group-replies';
import type {ZaloRealtimeMessage, ZaloUndoEvent} from '../../zalo';
import {resolveSafeDisplayName} from '../base/names';
import type {ZaloClient} from '../outside';
import {HOPELESS} from '../zalo';
import type {BroadcastDeps} from './broadcast-tools';
import {type Answer, createGroupTalk, type Speech} from './group-talk';
import type {RideReference} from './ride-draft';

const KEPT_RIDES = 10;

interface ForwardRequest {
  message: string;
  threadIds: readonly string[];
  reference?: RideReference | undefined;
}

/** What one request has done. */
export interface Delivery {
  message: string;
  reached: readonly {threadId: string; ids: readonly string[]}[];
  leftAtMs: number;
  /** For the driver; also when only some groups have the text. */
  error?: string | undefined;
  /** Whatever is tried next fails as well. */
  isFinal: boolean;
}

/** What was posted in one group. All ids and times are the messenger's. */
interface Posts {
  ids: Set<string>;
  latestIds: readonly string[];
  leftAtMs: number[];
}

export type Posting = ReturnType<typeof createPosting>;

/** Puts a ride into groups, and knows later which answers mean it. */
export function createPosting(deps: BroadcastDeps) {
  const {life, groups, zalo, chat, rides} = deps;
  /** The posts of the last broadcast. The chat list forgets them within minutes. */
  let posts = {sessionId: '', message: '', byGroup: new Map<string, Posts>()};
  /** Rides that nobody had when the next one took their place, with the ids of their posts. */
  let left: {ride: BroadcastSession; ids: ReadonlySet<string>}[] = [];
  const {startListening, forgetTalk, isAbout, isOwnWordAbout, findAnswered, mayMeanOther} = createGroupTalk(deps);
  /** For each request what waits until it is known what has become of it. */
  const onItsWay = new Set<(() => void)[]>();
  /** Counts the drivers and accounts for whom it asks. */
  let requester = 0;

  /** Null: nobody is signed in, or the app has ended or belongs to somebody else meanwhile. */
  async function ask<T>(send: (client: ZaloClient) => Promise<T>): Promise<T | null> {
    const [client, own] = [zalo.signedInClient(), requester];
    if (!client) return null;
    const answer = await attemptAsync(() => send(client), null);
    return life.over || requester !== own ? null : answer;
  }

  /** One request. `record` notes what it has done before an answer is judged that came meanwhile. */
  async function handleForwardZaloMessage(request: ForwardRequest, record: (delivery: Delivery) => void) {
    const {message} = request;
    const leftAtMs = zalo.client()?.getClockOffset().serverNowMs() ?? Date.now();
    const error = zalo.signedInClient() ? FAILED : 'Hãy kết nối Zalo trước để bắn cuốc sang nhóm khác.';
    const waiting: (() => void)[] = [];
    onItsWay.add(waiting);
    const answer = await ask(client => client.forwardMessage({...request, threadType: 'GROUP'}));
    onItsWay.delete(waiting);
    const delivery: Delivery = {
      message,
      leftAtMs,
      ...(answer ? readAnswer(answer) : {reached: [], error, isFinal: false}),
    };
    for (const {threadId, msgId, clientId: cliMsgId} of answer?.success ?? []) {
      const groupName = resolveSafeDisplayName([nameOf(threadId)], threadId, 'Nhóm Zalo');
      const sent = {msgId, cliMsgId};
      chat.addOwn({threadId, threadType: 'GROUP', groupName, text: message, sent, idPrefix: `fwd_${threadId}_`});
    }
    if (!life.over) record(delivery);
    for (const act of waiting) act();
    return delivery;
  }

  const nameOf = (threadId: string) => groups.knownGroups().find(({groupId}) => groupId === threadId)?.groupName;

  const findPosts = (sessionId: string, groupId: string) =>
    posts.sessionId === sessionId ? posts.byGroup.get(groupId) : undefined;

  const isPost = ({text}: {text: string}) => text === posts.message;

  /** Whether words without a quote mean the ride. */
  function isMeantBare({ids, leftAtMs}: Posts, speech: Speech): boolean {
    const atMs = leftAtMs.findLast(leftAtMs => leftAtMs <= speech.timestampMs) ?? -Infinity;
    return (
      speech.timestampMs - atMs <= MAX_BROADCAST_CLAIM_WINDOW_MS &&
      !mayMeanOther(speech, {atMs, ids, text: posts.message})
    );
  }

  return {
    startListening,
    ask,
    handleForwardZaloMessage,
    /**
     * At once, or when it is known what has become of the request that is on its way. Also when it goes to other groups:
     * it may begin the broadcast of a ride that this group has already.
     */
    whenSettled(act: () => void) {
      const waiting = [...onItsWay].at(-1);
      if (waiting) waiting.push(act);
      else act();
    },
    forgetTalk,
    /** Also what is on its way. */
    forgetRides() {
      requester++;
      posts = {sessionId: '', message: '', byGroup: new Map()};
      left = [];
    },

    /** Notes new posts beside the old ones: whoever answers the first may take a ride that is sent a second time. */
    keepPosts(sessionId: string, {message, reached, leftAtMs}: Delivery) {
      if (posts.message !== message) {
        posts = {sessionId, message, byGroup: new Map()};
        rides.notePassedOn(message);
      }
      posts.sessionId = sessionId;
      for (const {threadId, ids} of reached) {
        const known = posts.byGroup.get(threadId);
        posts.byGroup.set(threadId, {
          ids: new Set([...(known?.ids ?? []), ...ids]),
          latestIds: ids,
          leftAtMs: [...(known?.leftAtMs ?? []), leftAtMs],
        });
      }
    },
    /** Another ride takes the place of one that is free. Its posts still stand in the groups. */
    leaveOpen(ride: BroadcastSession) {
      if (posts.sessionId !== ride.id) return;
      const ids = new Set([...posts.byGroup.values()].flatMap(post => [...post.ids]));
      left = [{ride, ids}, ...left].slice(0, KEPT_RIDES);
    },
    /** The ride has its driver, or needs none: nobody takes it by an earlier post, as one at its old price. */
    closeLeft(ride: BroadcastSession) {
      left = left.filter(one => !isSameRide(one.ride, ride));
    },
    /** The ride among those whose post he quotes. Only the first one takes it. */
    takeLeft({quote}: ZaloRealtimeMessage): BroadcastSession | undefined {
      const taken = left.find(({ids}) => quote && (ids.has(quote.globalMsgId) || ids.has(quote.cliMsgId)));
      left = left.filter(one => one !== taken);
      return taken?.ride;
    },
    reachedGroupIds: (sessionId: string) => (posts.sessionId === sessionId ? [...posts.byGroup.keys()] : []),

    /** Whether the driver speaks of the ride to a group that has it. What quotes nothing may be about any. */
    isAboutRide(sessionId: string, message: ZaloRealtimeMessage): boolean {
      const post = findPosts(sessionId, message.threadId);
      return (
        post !== undefined &&
        !isPost(message) &&
        (!message.quote || isAbout(message, {ids: post.ids, text: posts.message}))
      );
    },
    /** What somebody has said to the ride, if the driver answers that. */
    findAnswered(sessionId: string, message: Answer & {text: string}): string | undefined {
      const {threadId} = message;
      const [post, answered] = [findPosts(sessionId, threadId), findAnswered(message)];
      if (!post || !answered || isPost(message)) return undefined;
      const {ids, speakerId: senderId, text, timestampMs, quote} = answered;
      const isBareClaim =
        !quote && detectGroupClaimMessage(text) && isMeantBare(post, {threadId, senderId, timestampMs});
      const isToRide = isBareClaim || isAbout({threadId, msgId: ids[0] ?? ''}, {ids: post.ids, text: posts.message});
      return isToRide ? text : undefined;
    },
    isLatest: (sessionId: string, {threadId, msgId, cliMsgId}: ZaloUndoEvent) =>
      findPosts(sessionId, threadId)?.latestIds.some(id => id === msgId || id === cliMsgId) === true,

    /** Whether an answer means the ride: most in these groups mean somebody else's offer. */
    isMeant(sessionId: string, message: ZaloRealtimeMessage): boolean {
      const {threadId, quote} = message;
      const post = findPosts(sessionId, threadId);
      if (!post) return false;
      if (!quote) return isMeantBare(post, message);
      const isPostQuoted = post.ids.has(quote.globalMsgId) || post.ids.has(quote.cliMsgId);
      return isPostQuoted || isOwnWordAbout(threadId, quote, {ids: post.ids, text: posts.message});
    },
  };
}

type ForwardAnswer = Awaited<ReturnType<ZaloClient['forwardMessage']>>;

function readAnswer({
  success,
  fail,
  errorKind,
  error,
  userMessageVi,
}: ForwardAnswer): Omit<Delivery, 'message' | 'leftAtMs'> {
  const reached = success.map(({threadId, msgId, clientId}) => ({
    threadId,
    ids: [msgId, clientId].flatMap(id => id || []),
  }));
  const isFinal = errorKind !== undefined && HOPELESS.has(errorKind);
  if (fail.length === 0 && reached.length > 0) return {reached, isFinal};
  const reason =
    reached.length > 0
      ? `✓ Đã gửi ${reached.length}/${reached.length + fail.length} nhóm (${fail.length} nhóm lỗi)`
      : toDriverFriendlyErrorVi(userMessageVi || error, 'Chưa gửi được sang nhóm đã chọn.', 'zalo');
  return {reached, isFinal, error: reason};
}

const FAILED = 'Không bắn cuốc được lúc này, vui lòng thử lại.';
