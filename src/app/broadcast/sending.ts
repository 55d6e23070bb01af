import type {BroadcastRequest, BroadcastResult, RepeatBroadcastRequest} from '../../model/broadcast/broadcast-request';
import {
  type BroadcastSession,
  type BroadcastSessionInput,
  createBroadcastSession,
  hasSeveralCustomers,
  isSameRide,
  MIN_BROADCAST_REPEAT_SEC,
  recordBroadcastRound,
  stopBroadcastSession,
  type Taker,
} from '../../model/broadcast/broadcast-session';
import {isForSeveral} from '../../model/broadcast/customers';
import {watch} from '../base/watch';
import {createSendUnlessCalledOff, type DraftTools, type Ride} from './before-sending';
import type {Delivery} from './posting';
import type {RideReference} from './ride-draft';

/** The account may send some thirty messages a minute, and the taker must get the customer's number at once. */
const MAX_REQUESTS = 10;

/** Sends the ride once, or again and again until somebody takes it. */
export function createSending(tools: DraftTools) {
  const {outside, life, saved, state, posting, passed, keepSession} = tools;
  const {toast} = outside;
  const {getState, setState} = state;
  const sendUnlessCalledOff = createSendUnlessCalledOff(tools);
  /** What is being sent, until its first round is through. */
  let current: Promise<BroadcastResult> | null = null;
  let cancelRound = () => {};
  /** How often Zalo was switched off, or the login has ended. */
  let drops = 0;

  const findSession = (id: string) => {
    const {activeSession} = getState();
    return activeSession?.id === id ? activeSession : null;
  };

  /** A second press gets what the first one does. */
  function startOnce(send: (ride: Ride) => Promise<BroadcastResult>): Promise<BroadcastResult> {
    if (current) return current;
    const own = sendUnlessCalledOff(send).finally(() => {
      if (current === own) endSending();
    });
    current = own;
    return own;
  }

  function endSending() {
    current = null;
    setState({sending: null});
  }

  let sessionCount = 0;
  function makeSession(ride: Ride, request: Partial<BroadcastSessionInput>) {
    const id = `bcast_${Date.now()}_${++sessionCount}`;
    const session = {...createBroadcastSession({targetGroupIds: [], ...request, ...ride, id}), cardId: ride.cardId};
    const {status, targetGroupIds: lastBroadcastGroupIds} = session;
    if (status === 'running') {
      saved.change(before => ({...before, lastBroadcastGroupIds}));
      passed.keepPosts(session, {reached: [], leftAtMs: 0}); // Groups may tell of its posts late.
    }
    return isForSeveral(session) ? {...session, autoAssign: false} : session;
  }

  let endedRounds = '';
  /** With the first news of a ride the driver hears that the one before goes out no more. */
  function tell(text: string, tone: 'success' | 'warning' | 'error') {
    toast(text + endedRounds, tone);
    endedRounds = '';
  }

  /** Where a ride goes out again, those who want it still wait for it, and the taker who had it has given it back. */
  function leaveLast(next: BroadcastSession) {
    const {activeSession: last, takers: before} = getState();
    endedRounds = last?.status === 'running' && !isSameRide(last, next) ? ' Cuốc trước đã dừng bắn lặp.' : '';
    const isAgain = ({ride}: Taker) => isSameRide(ride, next) && !hasSeveralCustomers(ride);
    const takers = before.flatMap(one => (isAgain(one) ? (one.given?.others ?? one) : one));
    setState({takers: takers.map(one => (isAgain(one) ? {...one, ride: next} : one))});
    passed.setOpen(next, true);
  }

  async function sendOnce(ride: Ride, request: BroadcastRequest): Promise<BroadcastResult> {
    const session = makeSession(ride, {...request, maxRounds: 1});
    const {id, broadcastText: message, targetGroupIds} = session;
    if (session.status !== 'running') return {ok: false};

    const total = targetGroupIds.length;
    const own = drops;
    let [sent, tried] = [0, 0];
    let error: string | undefined;
    /** After each part of the groups: somebody may take the ride before the last group has it. */
    function record(delivery: Delivery) {
      if (delivery.reached.length === 0 || drops !== own) return;
      const known = sent === 0 ? recordBroadcastRound(session) : findSession(id);
      if (sent === 0) leaveLast(session);
      sent += delivery.reached.length;
      if (!known) return;
      passed.keepPosts(known, delivery);
      keepSession(known);
    }
    function isWanted() {
      const known = findSession(id);
      const isOpen = known?.status === 'completed' && known.claimers.length === 0 && known.byHand !== 'ended';
      return !life.over && drops === own && (sent === 0 || isOpen);
    }

    setState({sending: {sent: 0, total}});
    const size = Math.ceil(total / MAX_REQUESTS);
    for (let first = 0; first < total; first += size) {
      const threadIds = targetGroupIds.slice(first, first + size);
      const reference = sent === 0 ? ride.reference : undefined;
      const delivery = await posting.handleForwardZaloMessage({message, threadIds, reference}, record);
      tried += threadIds.length;
      // Of a part of the groups the figures would be wrong.
      if (delivery.reached.length === 0 || threadIds.length === total) error ??= delivery.error;
      if (delivery.isFinal || !isWanted()) break;
      setState({sending: {sent: tried, total}});
    }
    if (life.over) return {ok: false};
    if (sent === total) tell(`⚡ Đã bắn cuốc sang ${sent} nhóm thành công!`, 'success');
    else if (sent > 0) tell((tried === total && error) || `Đã gửi ${sent}/${total} nhóm.`, 'warning');
    return {ok: sent > 0, error};
  }

  async function startRounds(ride: Ride, request: RepeatBroadcastRequest): Promise<BroadcastResult> {
    const session = makeSession(ride, request);
    if (session.status !== 'running') {
      const error = 'Hãy nhập nội dung và chọn ít nhất 1 nhóm để bắn lặp.';
      toast(error, 'warning');
      return {ok: false, error};
    }
    leaveLast(session);
    setState({activeSession: session, sending: {sent: 0, total: 0}});
    return sendRound(session.id, ride.reference);
  }

  async function sendRound(id: string, reference?: RideReference): Promise<BroadcastResult> {
    const session = findSession(id);
    if (session?.status !== 'running') return {ok: false, error: 'Phiên bắn lặp đã dừng.'};
    const {broadcastText: message, targetGroupIds: threadIds} = session;
    const {reached, error} = await posting.handleForwardZaloMessage({message, threadIds, reference}, delivery =>
      recordRound(id, delivery),
    );
    return {ok: reached.length > 0, error};
  }

  function recordRound(id: string, delivery: Delivery) {
    const session = findSession(id);
    if (!session) return;
    const {reached, error = 'Chưa gửi được cuốc — đã tạm dừng bắn lặp, vui lòng kiểm tra Zalo.'} = delivery;
    if (reached.length > 0) passed.keepPosts(session, delivery);
    if (session.status !== 'running') return keepSession(session); // It has ended meanwhile.
    if (reached.length === 0) {
      // Whoever has read an earlier round may still take the ride.
      keepSession(stopBroadcastSession(session, session.roundsSent > 0 ? 'max_rounds' : 'manual'));
      passed.setOpen(session, true);
      return tell(error, 'error');
    }
    const sent = recordBroadcastRound(session);
    keepSession(sent);
    const rounds = `${sent.roundsSent}/${sent.maxRounds}`;
    const isLast = sent.status === 'completed';
    tell(isLast ? `✓ Đã bắn đủ ${rounds} lượt.` : `⚡ Đã bắn lượt ${rounds} sang ${reached.length} nhóm.`, 'success');
  }

  /** Waits for the next round. Whatever ends a broadcast, or replaces it, calls that off. */
  function awaitRound(session: BroadcastSession | null) {
    cancelRound();
    if (session?.status !== 'running' || session.nextSendAtMs === null) return;
    const waitMs = Math.max(MIN_BROADCAST_REPEAT_SEC * 1000, session.nextSendAtMs - Date.now());
    cancelRound = life.after(waitMs, () => void sendRound(session.id));
  }

  function stopRunning(): boolean {
    const {activeSession} = getState();
    if (activeSession?.status !== 'running') return false;
    keepSession(stopBroadcastSession(activeSession));
    return true;
  }

  return {
    start() {
      life.add(watch(state, ({activeSession}) => activeSession, awaitRound));
    },
    handleSendBroadcastToGroups: (request: BroadcastRequest) => startOnce(ride => sendOnce(ride, request)),
    /** Answers when the first round is through. */
    handleStartRepeatBroadcast: (request: RepeatBroadcastRequest) => startOnce(ride => startRounds(ride, request)),
    stopRepeatBroadcast() {
      if (stopRunning()) toast('Đã dừng bắn lặp cuốc.');
    },
    /** Stops without a word: the driver has switched Zalo off, or the login is over. */
    stopSending() {
      drops++;
      endSending();
      stopRunning();
    },
  };
}
