import {useState} from 'react';
import {useStore} from 'zustand';
import {useShallow} from 'zustand/react/shallow';
import {formatZaloErrorVi} from '../../base/error-texts';
import {indexLastMessages} from '../../screens/chat/group-rows';
import {ZaloDirectScreen} from '../../screens/chat/messenger-screen';
import type {MessengerHandlers} from '../../screens/chat/props';
import {Count} from '../../ui/count';
import {getZaloChatNativeView} from '../../zalo/phone/native-chat-view';
import type {App} from '../compose';
import {findRuleOf} from '../groups';
import {readGroupSettings} from '../groups/group-settings';
import type {ZaloState} from '../zalo';
import {readQrPhase} from '../zalo/qr-panel';
import {Conversations} from './conversations';
import {useApp} from './use-app';

export function MessengerTab({app}: {app: App}) {
  const [handlers] = useState(() => createHandlers(app));
  const {subView, isRoomOpen, isWebPageShown, sheet} = useStore(app.chat.view);
  const panel = useStore(app.zalo.qrPanel.state);
  return (
    <ZaloDirectScreen
      {...useApp(app, pickMessenger)}
      {...useStore(app.zalo.state, useShallow(pickLogin))}
      qrSource={panel.source}
      hasQrTimedOut={panel.hasTimedOut}
      isQrRetrying={panel.isRetrying}
      isLoginSlow={panel.isSlow}
      WebPage={getZaloChatNativeView()}
      subView={subView}
      isRoomOpen={isRoomOpen}
      isWebPageShown={isWebPageShown}
      sheet={sheet}
      conversations={<Conversations app={app} />}
      handlers={handlers}
    />
  );
}

function pickMessenger(app: App) {
  const {zaloDirectEnabled, selectedZaloGroupIds, groupRules, customReplyTemplates, blockedSenders, uiSettings} =
    app.saved.getState();
  const {hasLinkedSession, zaloDirectReconnecting} = app.zalo.status.getState();
  return {
    isEnabled: zaloDirectEnabled,
    hasLinkedSession,
    isReconnecting: zaloDirectReconnecting,
    knownGroups: app.groups.knownGroups(),
    watchedGroups: app.groups.watchedGroups(),
    selectedGroupIds: selectedZaloGroupIds,
    groupRules,
    defaultReplyText: uiSettings.defaultReplyText,
    defaultReplyTemplateId: uiSettings.defaultReplyTemplateId,
    customReplyTemplates,
    blockedSenders,
  };
}

function pickLogin(state: ZaloState) {
  const {stage, telemetry, qrState, isLoadingGroups, isSyncingMessages} = state;
  return {
    stage,
    connectionState: telemetry.connectionState,
    lastError: formatZaloErrorVi(telemetry.lastError),
    isLoadingGroups,
    isSyncingMessages,
    qrPhase: readQrPhase(state),
    qrImage: qrState?.dataUrl ?? '',
    isQrExpired: qrState?.expired ?? false,
    isQrScanned: qrState?.scanned ?? false,
    qrName: qrState?.displayName ?? '',
  };
}

function createHandlers(app: App): MessengerHandlers {
  const {zalo, chat, groups} = app;
  return {
    openQrPanel: zalo.qrPanel.open,
    retryQr: zalo.qrPanel.retry,
    onToggleEnabled: zalo.onToggleEnabled,
    onLogout: zalo.logoutZaloSession,
    onRefreshConnection: zalo.onRefreshConnection,
    showWebPage: chat.showWebPage,

    openGroups: chat.openGroups,
    openInbox: chat.openInbox,
    openSheet: chat.openSheet,
    closeSheet: chat.closeSheet,

    onScanGroups: () => void zalo.onScanGroups(),
    findRuleOf,
    lastMessageTimes: () => indexLastMessages(chat.state.getState().chatMessages),
    drawUnread: groupId => <Unread app={app} groupId={groupId} />,
    onToggleWatchedGroup: ({groupId = '', groupName}) => groups.toggleWatchedGroup(groupId, groupName),
    watchGroups: groups.watchGroups,
    unwatchAll: listed => void groups.unwatchAll(listed),
    unwatchGroups: groups.unwatchGroups,

    readGroupSettings,
    setNotifications: groups.setNotifications,
    setVip: groups.setVip,
    setPinned: groups.setPinned,
    setReplyMethod: groups.setReplyMethod,

    onRemoveBlockedSender: groups.handleRemoveBlockedZaloSender,
  };
}

function Unread({app, groupId}: {app: App; groupId: string}) {
  const count = useStore(app.chat.state, ({unreadByThread}) => unreadByThread.get(groupId) ?? 0);
  return count > 0 && <Count value={count > 99 ? '99+' : count} />;
}
