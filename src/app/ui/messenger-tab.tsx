/*
 * Joins the messenger screen to the app. Props are picked from the saved settings, the Zalo login
 * and its QR panel, the chat view and the groups, while handlers lead back to those parts. Unread
 * counts take another path: the screen asks for a badge for each group, and each badge listens to
 * the chat state by itself, so that a new message need not redraw the rows.
 */
import {useState} from 'react';
import {useStore} from 'zustand';
import {formatZaloErrorVi} from '../../base/error-texts';
import {indexLastMessages} from '../../screens/chat/group-rows';
import {ZaloDirectScreen} from '../../screens/chat/messenger-screen';
import type {MessengerHandlers} from '../../screens/chat/props';
import {Count, capCount} from '../../ui/count';
import {getZaloChatNativeView} from '../../zalo/phone/native-chat-view';
import type {App} from '../compose';
import {readQrPhase} from '../zalo/qr-panel';
import {Conversations} from './conversations';
import {useApp} from './use-app';

export function MessengerTab({app}: {app: App}) {
  const [handlers] = useState(() => createHandlers(app));
  return (
    <ZaloDirectScreen
      {...useApp(app, pickMessenger)}
      WebPage={getZaloChatNativeView()}
      conversations={<Conversations app={app} />}
      handlers={handlers}
    />
  );
}

function pickMessenger(app: App) {
  const {zaloDirectEnabled, selectedZaloGroupIds, groupRules, customReplyTemplates, blockedSenders, uiSettings} =
    app.saved.getState();
  const {hasLinkedSession, zaloDirectReconnecting} = app.zalo.status.getState();
  const login = app.zalo.state.getState();
  // Two sources tell of the connection, and wsConnected wins: while it is true the screen reads
  // CONNECTED, whatever connectionState says. Before there is a QR code qrState may be missing,
  // and then the expired and scanned flags read as false.
  const {qrState, telemetry} = login;
  const panel = app.zalo.qrPanel.state.getState();
  const {subView, isRoomOpen, isWebPageShown, sheet} = app.chat.view.getState();
  return {
    subView,
    isRoomOpen,
    isWebPageShown,
    sheet,

    isEnabled: zaloDirectEnabled,
    hasLinkedSession,
    isReconnecting: zaloDirectReconnecting,
    isKeyboardOpen: app.nav.state.getState().keyboardVisible,
    stage: login.stage,
    connectionState: telemetry.wsConnected ? 'CONNECTED' : telemetry.connectionState,
    lastError: formatZaloErrorVi(telemetry.lastError),
    isLoadingGroups: login.isLoadingGroups,
    isSyncingMessages: login.isSyncingMessages,

    qrPhase: readQrPhase(login),
    qrImage: qrState?.dataUrl ?? '',
    isQrExpired: qrState?.expired ?? false,
    isQrScanned: qrState?.scanned ?? false,
    qrName: qrState?.displayName ?? '',
    qrSource: panel.source,
    hasQrTimedOut: panel.hasTimedOut,
    isQrRetrying: panel.isRetrying,
    isLoginSlow: panel.isSlow,

    knownGroups: app.groups.knownGroups(),
    watchedGroups: app.groups.watchedGroups(),
    watchedGroupCount: app.groups.watchedGroupCount(),
    selectedGroupIds: selectedZaloGroupIds,
    groupRules,
    defaultReplyText: uiSettings.defaultReplyText,
    defaultReplyTemplateId: uiSettings.defaultReplyTemplateId,
    customReplyTemplates,
    blockedSenders,
  };
}

function createHandlers(app: App): MessengerHandlers {
  const {outside, zalo, chat, groups} = app;
  return {
    openQrPanel: zalo.qrPanel.open,
    retryQr: zalo.qrPanel.retry,
    onToggleEnabled: zalo.onToggleEnabled,
    onLogout: zalo.logoutZaloSession,
    onRefreshConnection: zalo.onRefreshConnection,
    showWebPage: chat.showWebPage,

    openGroups: chat.openGroups,
    openInbox: chat.openInbox,
    openGroupThread({groupId, groupName}) {
      // A group with an id opens as a thread inside the app. Without one there is only the name to
      // go by, so the web page is brought up first and the bridge is then asked to open the group
      // there.
      if (groupId) return chat.openThread({threadId: groupId, threadName: groupName, threadType: 'GROUP'});
      chat.showWebPage(true);
      outside.zaloBridge.openGroup(groupName);
    },
    openSheet: chat.openSheet,
    closeSheet: chat.closeSheet,

    onScanGroups: () => void zalo.onScanGroups(),
    // A function and not a prop: the messages are read when the screen asks, and pickMessenger
    // itself does not read them, so the times are as fresh as the last call.
    lastMessageTimes: () => indexLastMessages(chat.state.getState().chatMessages),
    drawUnread: groupId => <Unread app={app} groupId={groupId} />,
    onToggleWatchedGroup: ({groupId = '', groupName}) => groups.toggleWatchedGroup(groupId, groupName),
    watchGroups: groups.watchGroups,
    // The result is dropped, so the screen cannot wait for the outcome; the same holds for
    // onScanGroups.
    unwatchAll: listed => void groups.unwatchAll(listed),
    unwatchGroups: groups.unwatchGroups,

    setNotifications: groups.setNotifications,
    setVip: groups.setVip,
    setPinned: groups.setPinned,
    setReplyMethod: groups.setReplyMethod,
    // Choosing a template changes no group yet. It opens the template sheet with the chosen
    // groups, and setReplyTemplate is a handler of its own.
    onChooseTemplate: chosen => chat.openSheet({kind: 'templates', groups: chosen}),
    setReplyTemplate: groups.setReplyTemplate,
    onSaveCustomReplyTemplates: app.settings.saveCustomReplyTemplates,

    onRemoveBlockedSender: groups.handleRemoveBlockedZaloSender,
  };
}

function Unread({app, groupId}: {app: App; groupId: string}) {
  // Picks a single number, so the badge is drawn anew only when the count of its own group
  // changes; a message in another group leaves it alone. A group that is not in the map counts as
  // 0.
  const count = useStore(app.chat.state, ({unreadByThread}) => unreadByThread.get(groupId) ?? 0);
  // The comparison yields false for 0, which React leaves out; a bare count in its place would
  // hand React the 0 itself.
  return count > 0 && <Count value={capCount(count)} />;
}
