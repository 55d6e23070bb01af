/*
 * Draws the sheet in which notifications, VIP, pinning and the reply are set for one group or for
 * several at once. The values shown are read from the rules on each render, and a change goes
 * straight to a handler together with the whole list of groups, so nothing waits for the closing
 * button. One group brings its name, avatar and a way into its chat; several bring their count
 * instead.
 */
import {StyleSheet, View} from 'react-native';
import {type ChatGroup, readGroupSettings} from '../../model/chat/group-settings';
import {REPLY_METHODS} from '../../model/chat/reply-methods';
import {Avatar} from '../../ui/avatar';
import {Button} from '../../ui/button';
import {ChoiceRow} from '../../ui/choice-row';
import {withHaptic} from '../../ui/haptics';
import {BellIcon, ChatIcon, ChevronRightIcon, PinIcon, StarIcon, TrashIcon} from '../../ui/icons';
import {ListRow, SwitchRow} from '../../ui/list-row';
import {Sheet} from '../../ui/sheet';
import {SPACE, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {describeTemplate} from './group-rows';
import type {GroupsProps, MessengerHandlers} from './props';

interface GroupSettingsSheetProps extends GroupsProps {
  groups: readonly ChatGroup[];
  handlers: MessengerHandlers;
}

/** How loud one group is, or several at once, and how the app answers in it. */
export function GroupSettingsSheet({groups, groupRules, handlers, ...templates}: GroupSettingsSheetProps) {
  // The theme hook has to run before the early return, since React expects the same hooks on every
  // render.
  const {colors} = useTheme();
  // Gives one set of values for the whole list, and also runs for an empty list, which is turned
  // away below.
  const {isHeard, isVip, isPinned, replyMethod, replyTemplateId} = readGroupSettings(groups, groupRules);
  const [first, ...others] = groups;
  if (!first) return null;
  const count = groups.length;
  const isOne = others.length === 0;
  // Fits a handler that wants groups and a state to a switch that gives just the state. With three
  // groups, switching VIP on calls `setVip` once with all three and true.
  const change = (act: (groups: readonly ChatGroup[], isOn: boolean) => void) => (isOn: boolean) => act(groups, isOn);
  return (
    <Sheet
      icon={
        isOne ? <Avatar name={first.groupName} url={first.avatarUrl} /> : <Avatar name="" whenEmpty={String(count)} />
      }
      title={isOne ? first.groupName : `Cấu hình ${count} nhóm đã chọn`}
      line={isOne ? 'Cài đặt riêng cho nhóm này' : `Mỗi lựa chọn áp cho cả ${count} nhóm`}
      closeLabel="Đóng cấu hình nhóm"
      onClose={handlers.closeSheet}
      footer={<Button big look="primary" label="Xong" style={styles.done} onPress={handlers.closeSheet} />}
    >
      <SwitchRow
        icon={BellIcon}
        title="Nhận thông báo"
        line="Bật để quét cuốc và báo chuông / giọng đọc từ nhóm này"
        accessibilityLabel="Nhận thông báo từ nhóm"
        value={isHeard}
        onValueChange={change(handlers.setNotifications)}
      />
      <SwitchRow
        icon={<StarIcon size={22} color={colors.gold} filled />}
        title="Nhóm VIP (Ưu tiên đọc loa)"
        line="Ưu tiên đọc giọng nói và xếp nổi bật lên đầu danh sách nhóm"
        accessibilityLabel="Nhóm VIP ưu tiên đọc loa"
        value={isVip}
        onValueChange={change(handlers.setVip)}
      />
      <SwitchRow
        icon={PinIcon}
        title="Ghim nhóm lên đầu"
        line="Luôn ghim lên đầu danh sách Tin nhắn"
        value={isPinned}
        onValueChange={change(handlers.setPinned)}
      />
      <Txt kind="tag" tone="soft" role="heading" style={styles.heading}>
        TRẢ LỜI
      </Txt>
      <ChoiceRow
        label="Phương thức trả lời"
        options={REPLY_METHODS}
        value={replyMethod}
        line={REPLY_METHODS.find(({key}) => key === replyMethod)?.hint}
        onChange={method => handlers.setReplyMethod(groups, method)}
      />
      <ListRow
        title="Mẫu trả lời"
        line={describeTemplate(replyTemplateId, templates)}
        right={<ChevronRightIcon color={colors.textSecondary} />}
        onPress={withHaptic(() => handlers.onChooseTemplate(groups))}
      />
      {isOne && (
        <ListRow
          icon={ChatIcon}
          title="Mở phòng chat nhóm này"
          right={<ChevronRightIcon color={colors.textSecondary} />}
          onPress={withHaptic(() => {
            // The sheet is closed before the chat opens, so it does not stay over it.
            handlers.closeSheet();
            handlers.openGroupThread(first);
          })}
        />
      )}
      <View style={styles.apart}>
        <ListRow
          icon={TrashIcon}
          tone="bad"
          title={isOne ? 'Bỏ chọn nhóm này' : `Bỏ chọn ${count} nhóm`}
          onPress={async () => {
            // The sheet stays open when the answer is falsy, and its groups remain in view.
            if (await handlers.unwatchGroups(groups)) handlers.closeSheet();
          }}
        />
      </View>
    </Sheet>
  );
}

/**
 * `apart` sets the row that unticks groups off from the settings above.
 */
const styles = StyleSheet.create({
  heading: {paddingTop: SPACE.md, paddingHorizontal: SPACE.lg},
  done: {flex: 1},
  apart: {marginTop: SPACE.sm},
});
