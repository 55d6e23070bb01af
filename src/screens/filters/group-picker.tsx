/*
 * Draws two sheets for picking Zalo groups over one shared, searchable list. One edits the set of
 * groups of the open filter: each press goes through changeDraft as a change of the form, and the
 * sheet stays up until it is closed. The other picks a single group, or null for no particular
 * one, and closes on that choice. Both give GroupPicker a test for what is ticked and a handler
 * for presses, so the search text is the one state kept here. What is chosen belongs to the
 * callers and comes back through the props.
 */
import {memo, type ReactElement, type ReactNode, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {foldSearchText} from '../../core/text/ride-text';
import type {SampleGroup} from '../../ride/sample-report';
import {Button} from '../../ui/button';
import {hapticLight, withHaptic} from '../../ui/haptics';
import {SearchIcon} from '../../ui/icons';
import {LongList} from '../../ui/long-list';
import {Sheet} from '../../ui/sheet';
import {TextField} from '../../ui/text-field';
import {SPACE} from '../../ui/theme';
import {TickRow} from '../../ui/tick-row';
import {Txt} from '../../ui/txt';
import {toggleGroup} from './editor-options';
import type {FiltersHandlers} from './props';

interface FilterGroupPickerProps {
  groups: readonly SampleGroup[];
  /** Also of groups that are no longer known. */
  chosenIds: readonly string[];
  handlers: Pick<FiltersHandlers, 'changeDraft'>;
  onClose: () => void;
}

/** The groups that the open filter is for. */
export function FilterGroupPicker({groups, chosenIds, handlers: {changeDraft}, onClose}: FilterGroupPickerProps) {
  const chosen = new Set(chosenIds);
  // Counts the listed groups that are chosen, not the ids: with ids a, b and x, where x is in no
  // listed group, this is 2.
  const known = groups.filter(({id}) => chosen.has(id)).length;
  // Replaces the whole list of ids. "Chọn tất cả" adds the groups that the search shows to those
  // already chosen, so the Set is needed against duplicates: a and b chosen with b and c shown
  // give a, b, c. An empty list is how a filter applies to all groups.
  const choose = (ids: readonly string[]) => changeDraft(form => ({...form, enabledGroupIds: [...new Set(ids)]}));
  return (
    <GroupPicker
      title="Chọn nhóm áp dụng"
      groups={groups}
      isChosen={({id}) => chosen.has(id)}
      onPress={({id}) => changeDraft(form => toggleGroup(form, id))}
      onClose={onClose}
      tools={shown => (
        <>
          <View style={styles.tools}>
            <Button
              look="plain"
              tone="accent"
              label="Chọn tất cả"
              onPress={() => choose([...chosenIds, ...shown.map(({id}) => id)])}
            />
            <Button look="plain" tone="bad" label="Bỏ chọn" onPress={() => choose([])} />
          </View>
          <Txt kind="note" tone="soft">
            {chosenIds.length > 0
              ? `Đang lọc riêng trong ${chosenIds.length} / ${groups.length} nhóm.`
              : 'Không chọn nhóm nào = áp dụng cho tất cả nhóm Zalo.'}
          </Txt>
        </>
      )}
      footer={
        <Button
          big
          look="primary"
          label={known > 0 ? `Xong · Đã chọn ${known}/${groups.length} nhóm` : 'Xong · Tất cả nhóm'}
          onPress={onClose}
          style={styles.done}
        />
      }
    />
  );
}

interface SampleGroupPickerProps {
  groups: readonly SampleGroup[];
  /** Null: none plays a part. */
  chosen: SampleGroup | null;
  /**
   * Null comes from the row "Tất cả nhóm".
   */
  onChoose: (group: SampleGroup | null) => void;
  onClose: () => void;
}

/** The group that the message of the tester comes from. */
export function SampleGroupPicker({groups, chosen, onChoose, onClose}: SampleGroupPickerProps) {
  // One press settles a single choice, so it reports the group and closes the sheet at once. The
  // row for all groups passes null through the same path.
  const choose = (group: SampleGroup | null) => {
    onChoose(group);
    onClose();
  };
  return (
    <GroupPicker
      title="Chọn nhóm kiểm tra"
      groups={withChosen(groups, chosen)}
      isChosen={({id}) => id === chosen?.id}
      onPress={choose}
      onClose={onClose}
      first={<TickRow title="Tất cả nhóm" ticked={chosen === null} onPress={withHaptic(() => choose(null))} />}
    />
  );
}

/** A group that is no longer known stands first while it is chosen. */
export const withChosen = (groups: readonly SampleGroup[], chosen: SampleGroup | null): readonly SampleGroup[] =>
  chosen && !groups.some(({id}) => id === chosen.id) ? [chosen, ...groups] : groups;

interface GroupPickerProps {
  title: string;
  groups: readonly SampleGroup[];
  /**
   * Asked anew for each row that is drawn; its answer, not this function, is what GroupRow
   * compares.
   */
  isChosen: (group: SampleGroup) => boolean;
  onPress: (group: SampleGroup) => void;
  onClose: () => void;
  /** Above the groups that the search has left. */
  tools?: (shown: readonly SampleGroup[]) => ReactNode;
  first?: ReactElement;
  footer?: ReactNode;
}

/** There may be hundreds, and most of them begin alike. */
function GroupPicker({title, groups, isChosen, onPress, onClose, tools, first, footer}: GroupPickerProps) {
  const [search, setSearch] = useState('');
  // Both the search and the names are folded before they are compared, so "ha noi" finds a group
  // with "Hà Nội" in its name. An empty search keeps the list as it was given.
  const wanted = foldSearchText(search);
  const shown = wanted ? groups.filter(({name}) => foldSearchText(name).includes(wanted)) : groups;
  return (
    <Sheet title={title} closeLabel="Đóng chọn nhóm Zalo" onClose={onClose} scrolls={false} fills footer={footer}>
      <View style={styles.head}>
        <TextField
          label="Tìm tên nhóm Zalo..."
          icon={SearchIcon}
          value={search}
          onChangeText={setSearch}
          returnKeyType="search"
          onClear={withHaptic(() => setSearch(''))}
          clearLabel="Xoá từ khoá tìm nhóm"
        />
        {tools?.(shown)}
      </View>
      <LongList
        data={shown}
        keyExtractor={({id}) => id}
        renderItem={({item}) => <GroupRow group={item} isChosen={isChosen(item)} onPress={onPress} />}
        ListHeaderComponent={first}
        ListEmptyComponent={
          <Txt tone="soft" style={styles.none}>
            Không tìm thấy nhóm nào khớp “{search.trim()}”.
          </Txt>
        }
      />
    </Sheet>
  );
}

interface GroupRowProps extends Pick<GroupPickerProps, 'onPress'> {
  group: SampleGroup;
  isChosen: boolean;
}

/**
 * With hundreds of rows, a press should redraw just those whose tick changes. The comparison
 * leaves out onPress, which is a new function at each drawing of the pickers, so a row may go on
 * calling an older one. Toggling bears that because changeDraft hands over the current form; a
 * handler that reads values from its own drawing would see old ones here.
 */
const GroupRow = memo(
  ({group, isChosen, onPress}: GroupRowProps) => (
    <TickRow
      title={group.name}
      ticked={isChosen}
      onPress={() => {
        hapticLight();
        onPress(group);
      }}
    />
  ),
  (before, now) => before.group === now.group && before.isChosen === now.isChosen,
);

const styles = StyleSheet.create({
  head: {gap: SPACE.sm, paddingHorizontal: SPACE.lg, paddingBottom: SPACE.sm},
  tools: {flexDirection: 'row', justifyContent: 'space-between', marginTop: 6},
  none: {padding: SPACE.xl, textAlign: 'center'},
  done: {flex: 1},
});
