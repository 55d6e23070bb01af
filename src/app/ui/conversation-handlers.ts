import type {ConversationHandlers} from '../../screens/chat/conversation-props';
import {hapticSuccess} from '../../ui/haptics';
import type {App} from '../compose';
import {feelSpeech} from './feel-speech';

/** Felt by a driver who looks at the road. */
const feel = async (sending: Promise<boolean>) => {
  if (await sending) hapticSuccess();
};

export function createConversationHandlers({
  chat,
  zalo,
  groups,
  traffic,
  device,
  filters,
  broadcast,
}: App): ConversationHandlers {
  const {room, composer, voiceMessage} = chat;

  const record = (act: () => Promise<void>) =>
    feelSpeech(act, () => {
      const {voice, composerText: written} = composer.state.getState();
      return {isListening: voice.mode !== 'idle', written};
    });

  return {
    openThread: thread => chat.openThread(thread),
    chooseFirstThread: chat.chooseFirstThread,
    leaveRoom: chat.leaveRoom,
    openGroups: chat.openGroups,
    openSheet: chat.openSheet,
    closeSheet: chat.closeSheet,
    openGroupSettings: room.openGroupSettings,
    closeNewest: chat.closeNewest,
    showRoom: room.showRoom,
    readBack: room.readBack,

    syncMessagesNow: () => void zalo.syncMessagesNow(),
    onRefreshConnection: zalo.onRefreshConnection,
    handleLoadOlderMessages: () => void room.handleLoadOlderMessages(),
    setChatSearchOpen: room.setChatSearchOpen,
    setChatSearchQuery: room.setChatSearchQuery,
    revealQuoted: room.revealQuoted,

    onReactToMessage: ({msg, albumPhotos}, emoji) => void chat.handleReactToMessage(msg, emoji, albumPhotos),
    onPlayVoiceMessage: ({msgId, voiceUrl = ''}) => void chat.handlePlayVoiceNote(msgId, voiceUrl),
    onStopVoiceNote: chat.handleStopVoiceNote,
    onTranscribeVoiceNote: (msgId, voiceUrl) => void chat.handleTranscribeVoiceNote(msgId, voiceUrl),
    onOpenLocationMaps: (lat, lng) => traffic.openMaps(`${lat},${lng}`),
    onCallPhone: phone => void device.handleCallPhone(phone),
    onOpenZaloChat: phone => void device.handleOpenZaloChat(phone),
    openLinkSafely: (link, kind) => void device.openLinkSafely(link, kind),
    onCopyMessageText: device.handleCopyMessageText,
    onCreateFilterFromMessage: filters.handleCreateFilterFromMessage,
    onDeleteMessage: message => void chat.handleDeleteMessage(message),
    onUndoMessage: message => void chat.handleUndoZaloMessage(message),
    onOpenSmartBroadcast: text => broadcast.openBroadcastComposer(text),
    onAddBlockedSender: (senderId, senderName) => groups.handleAddBlockedZaloSender(senderId, senderName),

    handleChatInputChange: composer.handleChatInputChange,
    pickMention: composer.pickMention,
    handleInsertAtSign: composer.handleInsertAtSign,
    setQuoteTarget: composer.setQuoteTarget,
    toggleTagQuotedSender: composer.toggleTagQuotedSender,
    setAttachMenuOpen: composer.setAttachMenuOpen,
    handleSendChat: () => void feel(composer.send()),
    handlePickPhoto: () => void composer.handlePickPhoto(),
    dropPhoto: composer.dropPhoto,
    handleSendCurrentLocation: () => void composer.handleSendCurrentLocation(),
    handleStartVoiceMessage: () => void record(voiceMessage.handleStartVoiceMessage),
    handleStopAndSendVoice: () => void feel(voiceMessage.handleStopAndSendVoice()),
    handleCancelVoiceCapture: voiceMessage.handleCancelVoiceCapture,
    handleToggleDictation: () => void record(voiceMessage.handleToggleDictation),
  };
}
