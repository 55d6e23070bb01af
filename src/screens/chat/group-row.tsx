/*
 * Draws one line of the group list: avatar, name, status text, unread mark and a gear. Pressing
 * the line toggles whether the group is watched, while the gear opens the settings sheet for this
 * group alone. It keeps no state of its own, so what it shows follows from its props, the handlers
 * and the theme.
 */
import {memo} from 'react';
import type {ChatGroup} from '../../model/chat/group-settings';
import {Avatar} from '../../ui/avatar';
import {IconButton} from '../../ui/button';
import {withHaptic} from '../../ui/haptics';
import {SettingsGearIcon, StarIcon} from '../../ui/icons';
import {useTheme} from '../../ui/theme';
import {TickRow} from '../../ui/tick-row';
import type {MessengerHandlers} from './props';

interface GroupRowProps {
  /**
   * Props are compared by identity, so a new object here or in `handlers` redraws the row even
   * when the contents are equal.
   */
  group: ChatGroup;
  isOn: boolean;
  isVip: boolean;
  isMuted: boolean;
  line: string;
  handlers: MessengerHandlers;
}

/** A row is drawn anew only when the driver changes something about its group. */
export const GroupRow = memo(function GroupRow({group, isOn, isVip, isMuted, line, handlers}: GroupRowProps) {
  const {colors} = useTheme();
  const {groupId, groupName, avatarUrl} = group;
  return (
    <TickRow
      ticked={isOn}
      aria-label={`Tích chọn hiển thị nhóm ${groupName}`}
      icon={<Avatar name={groupName} url={avatarUrl} size={36} />}
      title={groupName}
      mark={isVip && <StarIcon size={16} color={colors.gold} filled />}
      line={line}
      lineTone={isOn && isVip ? 'accent' : isOn && !isMuted ? 'soft' : 'quiet'}
      count={isOn && groupId && handlers.drawUnread(groupId)}
      control={
        <IconButton
          bare
          icon={SettingsGearIcon}
          label={`Cấu hình nhóm ${groupName}`}
          tone={isOn ? 'accent' : 'quiet'}
          onPress={withHaptic(() => handlers.openSheet({kind: 'groups', groups: [group]}))}
        />
      }
      onPress={withHaptic(() => handlers.onToggleWatchedGroup(group))}
    />
  );
});
