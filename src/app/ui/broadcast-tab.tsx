import {useState} from 'react';
import type {DictationTarget} from '../../model/broadcast/draft-text';
import {PassBroadcasterScreen} from '../../screens/broadcast/broadcast-screen';
import type {BroadcastHandlers, BroadcastProps} from '../../screens/broadcast/props';
import type {App} from '../compose';
import {feelSpeech} from './feel-speech';
import {useApp} from './use-app';

export function BroadcastTab({app}: {app: App}) {
  const [handlers] = useState(() => createHandlers(app));
  return <PassBroadcasterScreen {...useApp(app, pickBroadcast)} handlers={handlers} />;
}

function pickBroadcast({saved, zalo, online, groups, broadcast}: App): Omit<BroadcastProps, 'handlers'> {
  const {lastBroadcastGroupIds, broadcastPresets, broadcastDrafts} = saved.getState();
  const {hasLinkedSession, zaloDirectReconnecting} = zalo.status.getState();
  return {
    ...broadcast.state.getState(),
    zaloConnected: hasLinkedSession,
    zaloReconnecting: zaloDirectReconnecting,
    isDeviceOnline: online.isDeviceOnline(),
    groups: groups.broadcastGroups(),
    watchedGroups: groups.watchedGroups(),
    lastBroadcastGroupIds,
    presets: broadcastPresets,
    drafts: broadcastDrafts,
  };
}

const dictate = ({state, toggleDictation}: App['broadcast'], target: DictationTarget) =>
  feelSpeech(
    () => toggleDictation(target),
    () => {
      const {dictation, draftText, handoffContent} = state.getState();
      return {isListening: dictation?.phase === 'listening', written: draftText + handoffContent};
    },
  );

const createHandlers = ({outside, nav, broadcast}: App): BroadcastHandlers => ({
  changeDraftText: broadcast.changeDraftText,
  changeHandoffContent: broadcast.changeHandoffContent,
  replaceRide: broadcast.replaceRide,
  changeAutoAssign: broadcast.changeAutoAssign,
  changeSelectedGroupIds: broadcast.changeSelectedGroupIds,
  readClipboard: () => outside.nativeAdapter.readFromClipboard() ?? '',
  toggleDictation: target => void dictate(broadcast, target),
  cancelDictation: broadcast.cancelDictation,

  onSavePresets: broadcast.saveBroadcastPresets,
  onSaveDrafts: broadcast.saveBroadcastDrafts,

  onSendToGroups: broadcast.handleSendBroadcastToGroups,
  onStartRepeatSession: broadcast.handleStartRepeatBroadcast,
  onStopRepeatSession: broadcast.stopRepeatBroadcast,
  onDismissSession: broadcast.onDismissSession,
  handoffToClaimer: broadcast.handoffToClaimer,

  onOpenZaloTab: nav.openZaloTab,
  onOpenZaloGroups: nav.onOpenZaloGroups,
});
