import {attempt} from '../../base/attempt';
import {rawText, settings, text} from '../../base/guards';
import {MAX_BROADCAST_CLAIM_WINDOW_MS} from '../../model/broadcast/broadcast-session';
import {asSent} from '../../model/broadcast/draft-text';
import {normalizeBroadcastDrafts} from '../../store/broadcast-records';
import {watch} from '../base/watch';
import type {BroadcastTools} from './broadcast-tools';
import type {RideDraft} from './ride-draft';

/**
 * A broadcast ends with the app, and whoever takes its ride then is not answered. Once the app is back the driver is told
 * so, and can have the ride in his composer as he wrote it.
 */
export function createInterruption(tools: BroadcastTools, {exchangeRide}: Pick<RideDraft, 'exchangeRide'>) {
  const {outside, life, saved, nav, state} = tools;
  const {getState} = state;
  let cancelCheck = () => {};

  /** Keeps the ride on the phone for as long as the app would answer whoever takes it. */
  function note() {
    cancelCheck();
    const {activeSession: session, handedOffClaimerKeys} = getState();
    const {status, lastSentAtMs, originalText: draftText, handoffContent, autoAssign, claimers, cardId} = session ?? {};
    const restMs = (lastSentAtMs ?? 0) + MAX_BROADCAST_CLAIM_WINDOW_MS - Date.now();
    const isOpen = status !== 'stopped' && handedOffClaimerKeys.length === 0 && restMs > 0;
    const takerName = claimers?.[0]?.senderName;
    const ride = {draftText, sentText: draftText, handoffContent, autoAssign, isHandoffSpent: true, cardId, takerName};
    saved.disk.saveDraft('waitingRide', isOpen ? ride : null);
    if (isOpen) cancelCheck = life.after(restMs, note);
  }

  async function tell() {
    const ride = attempt(() => saved.disk.loadDraft('waitingRide'), null);
    const {draftText, takerName} = readWaitingRide(ride);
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
      life.add(watch(state, ({activeSession}) => activeSession, note));
      life.add(watch(state, ({handedOffClaimerKeys}) => handedOffClaimerKeys, note));
    },
  };
}

const readWaitingRide = settings({draftText: rawText(), takerName: text()});
