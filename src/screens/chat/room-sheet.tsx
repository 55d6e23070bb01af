import type {OpenThread} from '../../model/chat/conversation';
import {HistoryIcon, RefreshIcon, SettingsGearIcon, SlidersIcon} from '../../ui/icons';
import {ListRow} from '../../ui/list-row';
import {Sheet} from '../../ui/sheet';
import type {ConversationHandlers} from './conversation-props';

interface RoomSheetProps {
  thread: OpenThread;
  title: string;
  handlers: ConversationHandlers;
}

/** What can be done with the open conversation. */
export function RoomSheet({thread, title, handlers}: RoomSheetProps) {
  const closing = (act: () => void) => () => {
    handlers.closeSheet();
    act();
  };
  return (
    <Sheet title={title} closeLabel="Đóng tuỳ chọn cuộc trò chuyện" onClose={handlers.closeSheet}>
      {thread.threadType === 'GROUP' && (
        <ListRow icon={SettingsGearIcon} title="Cài đặt nhóm này" onPress={closing(handlers.openGroupSettings)} />
      )}
      <ListRow icon={RefreshIcon} title="Tải lại tin nhắn" onPress={closing(handlers.onRefreshConnection)} />
      <ListRow icon={HistoryIcon} title="Tải thêm tin cũ" onPress={closing(handlers.handleLoadOlderMessages)} />
      <ListRow
        icon={SlidersIcon}
        title="Tuỳ chọn Zalo"
        onPress={closing(() => handlers.openSheet({kind: 'options'}))}
      />
    </Sheet>
  );
}
