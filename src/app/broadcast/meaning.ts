import {
  type BroadcastSession,
  isExactBroadcastOkReply,
  isSameOrCorrected,
  isSameRide,
  isUnderWay,
  isWaiting,
  listOfTaker,
  MAX_BROADCAST_CLAIM_WINDOW_MS,
  type Taker,
} from '../../model/broadcast/broadcast-session';
import {namesOther, namesRide, offersRide, saysMereYes, saysOnlyOk, takes} from '../../model/broadcast/claim-words';
import {isPoster} from '../../ride/ride-posts';
import {asks, givesRideBack, readFate} from '../../ride/ride-talk';
import type {ZaloRealtimeMessage} from '../../zalo';
import type {BroadcastTools} from './broadcast-tools';
import type {GroupTalk, Said} from './group-talk';

/** What was said to somebody, or to all, is answered by then. */
const ANSWER_MS = 2 * 60_000;
/** For so long an "ok" may still be for somebody with whom its writer has just spoken. */
const TALK_MS = 5 * 60_000;

/** What somebody's words mean for a ride of the driver's. */
interface Meaning extends Pick<Taker, 'ride' | 'isUnclear'> {
  /**
   * "takes": an "ok" that can be for nothing else, so that its writer may get the customer. "wants": the driver is told.
   * "perhaps": he may read it. A taker who has the ride, or waits for it, "returns" it, or "tells" more of it.
   */
  kind: 'takes' | 'wants' | 'perhaps' | 'returns' | 'tells';
  /** What the taker has or waits for. Unclear: only the driver can tell which of it he gives back, if any. */
  returned?: readonly Taker[];
}

/** Judges by what somebody quotes and who speaks to whom. Words tell only whether he wants a ride. */
export function createMeaning({zalo, chat, rides, state, passed, talk}: BroadcastTools & {talk: GroupTalk}) {
  /** Undefined: nothing. Most who speak in these groups mean somebody else's offer. */
  function findMeaning(message: ZaloRealtimeMessage, text: string, saidAtMs: number): Meaning | undefined {
    const {threadId, threadType, senderId, quote, isMentioningSelf} = message;
    const post = quote && passed.findQuoted(threadId, quote);
    const isToOther = !post && speaksToOther(message);
    const isMeant = ({ride}: Taker) => !post || isSameRide(ride, post.ride);
    const his = listOfTaker(state.getState(), senderId, saidAtMs).filter(isMeant);
    const [own, called] = [his.findLast(({given}) => given), his.findLast(isWaiting)];
    const isToDriver = threadType === 'USER' || quote !== undefined || isMentioningSelf;
    const isHere = ({ride, claimer}: Taker) => [claimer.groupId, ...passed.reachedGroupIds(ride)].includes(threadId);
    const returns = isToOther ? undefined : readReturn(text, isToDriver ? his : his.filter(isHere), isToDriver);
    if (returns) return returns;

    const tells = his[0] && !saysOnlyOk(text) ? ({kind: 'tells', ride: his[0].ride} as const) : undefined;
    if (post) {
      const kind = isExactBroadcastOkReply(text) ? 'takes' : asks(text) ? 'perhaps' : 'wants';
      const goesOn = own && !takes(text) && !namesRide(text, post.ride); // He has one of a list.
      return post.isOpen && !goesOn ? {kind, ride: post.ride} : tells;
    }
    if (isToOther || rides.activeAcceptedRides().some(card => isPoster(message, card))) return undefined;
    if (threadType === 'USER') return own && !called ? undefined : readPrivate(message, text, saidAtMs, called);
    const isThanks = own?.given && saidAtMs - own.given.atMs < ANSWER_MS;
    const isTold = his.some(isHere) && answersDriver(message) && !offersRide(text);
    return (isThanks ? undefined : readInGroup(message, text)) ?? (isTold ? tells : undefined);
  }

  /** Whether a taker goes on with the driver in the group. What he answers to words for all is small talk. */
  function answersDriver({threadId, senderId, timestampMs, quote, isMentioningSelf}: ZaloRealtimeMessage): boolean {
    const findAbove = (atMs: number) => talk.listBetween(threadId, atMs - TALK_MS, atMs).at(-1);
    const said = quote ? talk.find(threadId, quote) : findAbove(timestampMs);
    if (isMentioningSelf) return true;
    if (!said?.isSelf) return quote !== undefined; // The driver's words of an hour ago are forgotten.
    return said.toIds.length > 0 ? said.toIds.includes(senderId) : findAbove(said.timestampMs)?.speakerId === senderId;
  }

  /** Whether somebody else is meant, or an offer that the driver posted without this app, which knows no customer of it. */
  function speaksToOther({threadId, senderId, quote, mentions, isMentioningSelf}: ZaloRealtimeMessage): boolean {
    if (!quote) return !isMentioningSelf && mentions.length > 0;
    return (
      ![zalo.ownId(), senderId].includes(quote.ownerId) || offersRide(talk.find(threadId, quote)?.text ?? quote.msg)
    );
  }

  /** Many posts ask their takers to write in private: "ib em". Whoever is called already has more to say. */
  function readPrivate(message: ZaloRealtimeMessage, text: string, saidAtMs: number, called?: Taker) {
    const {threadId, senderId, timestampMs} = message;
    const isThere = (one: BroadcastSession) => one.startedAtMs <= saidAtMs && isUnderWay(one, saidAtMs);
    const open = passed.listOpen(called ? undefined : senderId).filter(isThere);
    const ride = called?.ride ?? open[0];
    if (!ride) return undefined;

    const sinceMs = timestampMs - MAX_BROADCAST_CLAIM_WINDOW_MS;
    /** The writer may mean one of these, and be late for it. */
    const others = [...open, ...passed.listSince(sinceMs)].filter(one => !isSameRide(one, ride));
    const {chatMessages} = chat.state.getState();
    const last = chatMessages.find(one => one.threadId === threadId && one.timestampMs < timestampMs);
    const isAnswer = last?.outgoing === true && last.timestampMs > sinceMs;
    /** "Còn cuốc Long Biên em đi không?" */
    const isAsked = isAnswer && namesRide(last.text, ride) && !others.some(one => namesRide(last.text, one));
    const isReply = isAnswer ? !isAsked && saysMereYes(text) : last && hasLeft(last, timestampMs);
    const isTalk = !called && last !== undefined && (isReply || !takes(text));

    const wishes = state.getState().takers.filter(one => !one.given && one.claimer.senderId === senderId);
    const said = isAsked ? text : [...wishes.map(({claimer}) => claimer.text), text].join('\n');
    const mayMeanOther = isTalk || namesOther(said, ride) || (others.length > 0 && !isAsked);
    /** By "chị ơi" nobody has taken a ride yet. */
    const isSure = called && !called.isUnclear && (called.claimer.groupId !== threadId || takes(called.claimer.text));
    const kind: Meaning['kind'] = called || isTalk ? 'perhaps' : 'wants';
    return {kind, ride, isUnclear: mayMeanOther && !isSure};
  }

  /** A message that quotes no post is about the last one in the group. */
  function readInGroup(message: ZaloRealtimeMessage, text: string): Meaning | undefined {
    const {threadId, senderId, quote, timestampMs, isMentioningSelf} = message;
    if (!takes(text)) return undefined;
    /** A quote of other words of the driver's is about a ride that stood there when he wrote them. */
    const aboutMs = (quote && talk.find(threadId, quote)?.timestampMs) ?? timestampMs;
    const [last, ...others] = passed.listIn(threadId, aboutMs);
    if (!last?.isOpen || timestampMs - last.postedAtMs > MAX_BROADCAST_CLAIM_WINDOW_MS) return undefined;
    const {ride, postedAtMs} = last;
    const [isYes, isToDriver] = [saysMereYes(text), quote !== undefined || isMentioningSelf];

    const said = talk
      .listBetween(threadId, Math.min(postedAtMs, timestampMs) - TALK_MS, timestampMs)
      .filter(one => !one.isSelf || !passed.isPost(threadId, one));
    const withHim = said.filter(({speakerId, toIds}) => speakerId === senderId || toIds.includes(senderId));
    const toHim = withHim.filter(({speakerId, isSelf}) => speakerId !== senderId && !isSelf);
    const toAll = said.filter(({speakerId, toIds}) => speakerId !== senderId && toIds.length === 0);
    const lately = toAll.filter(one => one.timestampMs > postedAtMs - ANSWER_MS);
    /** What others have said since the post: the message may answer that. */
    const news = lately.filter(one => one.timestampMs >= postedAtMs && !one.isSelf && !takes(one.text));

    const isLeaver = withHim.some(one => one.timestampMs > postedAtMs && hasLeft(one, timestampMs));
    const isInTalk = isYes && withHim.some(one => one.timestampMs > timestampMs - TALK_MS);
    /** Two that went out one right after the other are read together, however late. */
    const [firstAtMs = postedAtMs] = last.posts.flatMap(post => (post.threadId === threadId ? post.leftAtMs : []));
    const isRival = (one: typeof last) =>
      (one.isOpen ? firstAtMs : timestampMs) - one.postedAtMs < ANSWER_MS && !isSameOrCorrected(one.ride, ride);
    const mayBeMeant = (one: Said) => offersRide(one.text) || (isYes && !takes(one.text));
    const mayMeanOther = !isToDriver && (isInTalk || lately.some(mayBeMeant));
    const isUnclear = mayMeanOther || others.some(isRival) || namesOther(text, ride);

    /** The first that holds counts. */
    const ends: readonly [Meaning['kind'] | undefined, boolean][] = [
      ['perhaps', isToDriver && (isLeaver || (isYes && quote !== undefined))], // An "ok" answers what it quotes.
      ['wants', isToDriver],
      [undefined, news.some(one => asks(one.text) || offersRide(one.text))], // The "ok" answers that, or takes that ride.
      [undefined, isYes && toHim.some(one => one.timestampMs > timestampMs - ANSWER_MS)], // Or whoever has spoken to its writer.
      ['perhaps', isLeaver || (isYes && news.length > 0)],
      ['wants', isUnclear || lately.length > 0 || talk.mayLackWords(postedAtMs) || !isExactBroadcastOkReply(text)],
      ['takes', true],
    ];
    const [kind] = ends.find(([, holds]) => holds) ?? [];
    return kind && {kind, ride, isUnclear};
  }

  return findMeaning;
}

/** Whether somebody gives back one of the rides that he has or waits for. */
function readReturn(text: string, his: readonly Taker[], isToDriver: boolean): Meaning | undefined {
  const named = his.filter(({ride}) => namesRide(text, ride)); // "Cuốc 18h em không đi được"
  const returned = named.length > 0 ? named : his;
  const [{ride, given} = {}, ...others] = returned;
  if (!ride || (!isToDriver && offersRide(text))) return undefined;
  const isUnclear = others.length > 0 || (!isToDriver && given !== undefined); // To all a taker may mean another offer.
  if (givesRideBack(text)) return {kind: 'returns', ride, returned, isUnclear};
  // "Khách huỷ rồi chị": the driver is to hear it, and there is nothing to give back.
  return isToDriver && readFate(text) === 'off' ? {kind: 'returns', ride, isUnclear: true} : undefined;
}

/** Whoever has just given a ride back says "ok" to the driver's answer. */
const hasLeft = ({text, timestampMs}: Pick<Said, 'text' | 'timestampMs'>, atMs: number) =>
  timestampMs > atMs - ANSWER_MS && givesRideBack(text);
