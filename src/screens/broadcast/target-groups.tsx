import {memo, useCallback, useDeferredValue, useMemo} from 'react';
import {type LayoutChangeEvent, View} from 'react-native';
import {toggle} from '../../base/toggle';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {hapticLight, hapticMedium} from '../../ui/haptics';
import {ChevronDownIcon, ChevronUpIcon, GroupsMiniIcon, SearchIcon, StarIcon} from '../../ui/icons';
import {Section} from '../../ui/section';
import {TextField} from '../../ui/text-field';
import {SPACE, themed, useTheme} from '../../ui/theme';
import {TickRow} from '../../ui/tick-row';
import {Txt} from '../../ui/txt';
import type {ChangeForm, Form} from './form';
import {areAllChosen, findGroups, pickRideGroups, toggleShown} from './group-choice';
import type {BroadcastProps, BroadcastTargetGroup} from './props';

const COLLAPSED_GROUP_ROW_LIMIT = 6;

interface TargetGroupsProps
  extends Pick<BroadcastProps, 'groups' | 'watchedGroups'>,
    Pick<Form, 'search' | 'isExpanded'> {
  chosenIds: readonly string[];
  /** Stays the same function, or every row is drawn anew. */
  onChange: (change: (chosenIds: readonly string[]) => readonly string[]) => void;
  onChangeForm: ChangeForm;
  onLayout: (event: LayoutChangeEvent) => void;
  onOpenZaloGroups: () => void;
}

export const TargetGroups = memo(function TargetGroups(props: TargetGroupsProps) {
  const {groups, watchedGroups, chosenIds, onChange, search, isExpanded, onChangeForm, onLayout, onOpenZaloGroups} =
    props;
  const styles = useStyles();
  // There may be hundreds: typing goes on while they are drawn.
  const soughtFor = useDeferredValue(search);
  const showsAll = useDeferredValue(isExpanded);
  const found = useMemo(() => findGroups(groups, soughtFor), [groups, soughtFor]);
  const meant = useMemo(() => pickRideGroups(found, watchedGroups), [found, watchedGroups]);
  const shown = showsAll ? found : found.slice(0, COLLAPSED_GROUP_ROW_LIMIT);
  const chosen = useMemo(() => new Set(chosenIds), [chosenIds]);
  const choose = useCallback(
    (groupId: string) => {
      hapticLight();
      onChange(ids => toggle(ids, groupId));
    },
    [onChange],
  );
  return (
    <View onLayout={onLayout}>
      <Section
        label={`Nhóm nhận cuốc (${chosenIds.length}/${groups.length})`}
        action={
          found.length > 0
            ? {
                label: areAllChosen(chosenIds, meant) ? 'Bỏ chọn hết' : 'Chọn tất cả',
                onPress: () => onChange(ids => toggleShown(ids, found, meant)),
              }
            : undefined
        }
      >
        <Card>
          <View style={styles.search}>
            <TextField
              bare
              icon={SearchIcon}
              label="Tìm nhóm để bắn..."
              value={search}
              onChangeText={text => onChangeForm({search: text})}
              onClear={() => onChangeForm({search: ''})}
              clearLabel="Xoá từ khoá tìm nhóm"
            />
          </View>
          {shown.map(group => (
            <GroupRow key={group.groupId} group={group} isChosen={chosen.has(group.groupId)} onToggle={choose} />
          ))}
          {found.length > COLLAPSED_GROUP_ROW_LIMIT && (
            <Button
              look="plain"
              tone="accent"
              icon={isExpanded ? ChevronUpIcon : ChevronDownIcon}
              label={isExpanded ? 'Thu gọn' : `Xem thêm ${found.length - shown.length} nhóm`}
              aria-expanded={isExpanded}
              style={styles.more}
              onPress={() => onChangeForm({isExpanded: !isExpanded})}
            />
          )}
          {found.length === 0 && (
            <View style={styles.empty}>
              <Txt kind="note" tone="soft">
                {groups.length > 0
                  ? 'Không tìm thấy nhóm khớp từ khoá.'
                  : 'Chưa đồng bộ được nhóm Zalo nào. Bấm nút bên dưới để mở và tải danh sách nhóm.'}
              </Txt>
              {groups.length === 0 && (
                <Button
                  look="accent"
                  icon={GroupsMiniIcon}
                  label="Mở & tải danh sách nhóm Zalo"
                  haptic={false}
                  onPress={() => {
                    hapticMedium();
                    onOpenZaloGroups();
                  }}
                />
              )}
            </View>
          )}
        </Card>
      </Section>
    </View>
  );
});

interface GroupRowProps {
  group: BroadcastTargetGroup;
  isChosen: boolean;
  onToggle: (groupId: string) => void;
}

const GroupRow = memo(function GroupRow({
  group: {groupId, groupName, isVip, memberCount = 0},
  isChosen,
  onToggle,
}: GroupRowProps) {
  const {colors} = useTheme();
  return (
    <TickRow
      ticked={isChosen}
      title={groupName}
      line={memberCount > 0 ? `${memberCount} thành viên` : undefined}
      mark={isVip && <StarIcon size={16} color={colors.gold} filled />}
      onPress={() => onToggle(groupId)}
    />
  );
});

const useStyles = themed(() => ({
  search: {paddingHorizontal: SPACE.lg, paddingTop: SPACE.xs},
  more: {minHeight: 48, marginVertical: 0},
  empty: {gap: SPACE.md, padding: SPACE.lg},
}));
