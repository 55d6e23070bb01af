import {attempt} from '../../base/attempt';
import {filled, listOf, map, rawText, record, settings, text, within} from '../../base/guards';
import {
  type BroadcastSession,
  claimerKey,
  createBroadcastSession,
  MAX_BROADCAST_CLAIM_WINDOW_MS,
} from '../../model/broadcast/broadcast-session';
import {asSent} from '../../model/broadcast/draft-text';
import {normalizeBroadcastDrafts} from '../../store/broadcast-records';
import {watch} from '../base/watch';
import type {BroadcastTools} from './broadcast-tools';
import type {RideDraft} from './ride-draft';

export type Interruption = ReturnType<typeof createInterruption>;

/**
 * A broadcast ends with the app, and whoever takes its ride then is not answered. Once the app is back the driver is told
 * so, and can have the ride in his composer as he wrote it. Those who had taken one before still wait for its customer.
 */
export function createInterruption(tools: BroadcastTools, {exchangeRide}: Pick<RideDraft, 'exchangeRide'>) {
  const {outside, life, saved, nav, state} = tools;
  const {getState} = state;
  let cancelCheck = () => {};

  /**
   * Keeps the ride on the phone from when it is on its way, for as long as the app would answer whoever takes it, and the
   * takers until they have theirs.
   */
  function note(session = getState().activeSession) {
    cancelCheck();
    const {activeSession, handedOffClaimerKeys, lateTakers} = getState();
    const {status, lastSentAtMs, originalText: draftText, handoffContent, autoAssign, claimers, cardId} = session ?? {};
    const restMs = (lastSentAtMs ?? Date.now()) + MAX_BROADCAST_CLAIM_WINDOW_MS - Date.now();
    const isGiven = session?.id === activeSession?.id && handedOffClaimerKeys.length > 0;
    const isOpen = session !== null && status !== 'stopped' && !isGiven && restMs > 0;
    const takerName = claimers?.[0]?.senderName;
    const ride = {draftText, sentText: draftText, handoffContent, autoAssign, isHandoffSpent: true, cardId, takerName};
    const last = activeSession?.status === 'stopped' ? null : activeSession;
    const waiting = last?.claimers.filter(one => !handedOffClaimerKeys.includes(claimerKey(one))) ?? [];
    const takers = [...lateTakers, ...waiting.map(claimer => ({rides: last ? [last] : [], claimer}))];
    saved.disk.saveDraft('waitingRide', isOpen || takers.length > 0 ? {...(isOpen && ride), takers} : null);
    if (isOpen) cancelCheck = life.after(restMs, () => note());
  }

  async function tell() {
    const ride = attempt(() => saved.disk.loadDraft('waitingRide'), null);
    const {draftText, takerName, takers} = readWaitingRide(ride);
    state.setState({lateTakers: takers});
    if (!draftText) return;
    const taker = takerName ? `${takerName} đã nhận mà chưa được giao.` : 'Ai đã nhắn nhận thì bạn tự trả lời nhé.';
    const chosen = await outside.ask({
      title: 'Ứng dụng đã tắt khi đang bắn cuốc',
      message: `“${draftText}”\n\n${taker}`,
      buttons: [{label: 'Đã hiểu'}, {label: 'Xem cuốc'}],
    });
    if (life.over) return;
    note();
    if (chosen !== 1) return;
    const other = getState().draftText;
    if (asSent(other) !== draftText) {
      exchangeRide(ride);
      saved.change(before => ({
        ...before,
        broadcastDrafts: normalizeBroadcastDrafts([{id: `bd_${Date.now()}`, text: other}, ...before.broadcastDrafts]),
      }));
    }
    nav.openTab('pass');
  }

  return {
    noteInterruption: note,
    startInterruption() {
      void tell();
      const noteNow = () => note();
      life.add(watch(state, ({activeSession}) => activeSession, noteNow));
      life.add(watch(state, ({handedOffClaimerKeys}) => handedOffClaimerKeys, noteNow));
      life.add(watch(state, ({lateTakers}) => lateTakers, noteNow));
    },
  };
}

const readRide = map(
  record({id: text(), originalText: text(), handoffContent: rawText(), cardId: text()}, 'id', 'originalText'),
  ({id, originalText, handoffContent = '', cardId = ''}): BroadcastSession => ({
    ...createBroadcastSession({id, text: originalText, handoffContent, targetGroupIds: []}),
    cardId,
  }),
);
const readClaimer = record(
  {
    senderId: text(),
    senderName: text(),
    groupId: text(),
    groupName: text(),
    text: text(),
    timestampMs: within(0),
  },
  'senderId',
  'senderName',
  'groupId',
  'groupName',
  'text',
  'timestampMs',
);
const readWaitingRide = settings({
  draftText: rawText(),
  takerName: text(),
  takers: listOf(record({rides: filled(listOf(readRide)), claimer: readClaimer}, 'rides', 'claimer')),
});
