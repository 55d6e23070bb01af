/*
 * Shows the rarer settings of the filter being edited, folded behind a row that sums them up. The
 * values are read from draft.form, and each change goes back through changeDraft as a function of
 * the form at that moment, so nothing is kept here but the marks needed for scrolling. The summary
 * in the row and hasOptions draw on the same listOptions, and GroupChoice decides between chips
 * and a row that opens a sheet.
 */
import {memo, useEffect, useRef} from 'react';
import {StyleSheet, View} from 'react-native';
import {toggle} from '../../base/toggle';
import type {FilterDraft, FilterForm} from '../../model/filters/filter-draft';
import {commitTyped, type TermsForm, typeTerms} from '../../model/filters/terms';
import type {SampleGroup} from '../../ride/sample-report';
import {Chip} from '../../ui/chip';
import {hapticLight, withHaptic} from '../../ui/haptics';
import {ChevronDownIcon, ChevronRightIcon, ChevronUpIcon, GroupsMiniIcon} from '../../ui/icons';
import {ListRow, SwitchRow} from '../../ui/list-row';
import {TextField} from '../../ui/text-field';
import {SPACE, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {describeConditions, joinFirstTwo} from './describe-filter';
import type {FiltersHandlers} from './props';
import {TermChips, TermField} from './term-field';
import {TimeWindows} from './time-windows';

interface EditorOptionsProps {
  draft: FilterDraft;
  groups: readonly SampleGroup[];
  isOpen: boolean;
  onToggle: () => void;
  /**
   * Called once per opening, with the view that holds the row and its options.
   */
  bringIntoView: (options: View | null) => void;
  onOpenGroups: () => void;
  handlers: Pick<FiltersHandlers, 'changeDraft'>;
}

/** What a driver sets less often, behind one row that tells what is set. */
export function EditorOptions(props: EditorOptionsProps) {
  const {draft, groups, isOpen, onToggle, bringIntoView, onOpenGroups, handlers} = props;
  const {form} = draft;
  const {changeDraft} = handlers;
  const {colors} = useTheme();
  const Chevron = isOpen ? ChevronUpIcon : ChevronDownIcon;
  // Applies a change to the excluded words alone. It works on the form that changeDraft passes in,
  // not on the one last drawn, and leaves the other fields as they are.
  const changeReject = (act: (reject: TermsForm) => TermsForm) =>
    changeDraft(before => ({...before, reject: act(before.reject)}));
  const place = useRef<View>(null);
  // Starts with the present value, so options that are open from the beginning do not scroll the
  // sheet.
  const wasOpen = useRef(isOpen);
  useEffect(() => {
    if (isOpen && !wasOpen.current) bringIntoView(place.current); // On most phones they open below the edge.
    // Noted on closing too; otherwise a second opening would not be recognised as one.
    wasOpen.current = isOpen;
  }, [isOpen, bringIntoView]);
  return (
    <View ref={place}>
      <ListRow
        title="Tuỳ chọn thêm"
        line={listOptions(draft).join(' · ') || 'Khung giờ, miễn phế, loại trừ, nhóm, trả lời riêng'}
        right={<Chevron size={20} color={colors.textSecondary} />}
        aria-expanded={isOpen}
        onPress={withHaptic(onToggle)}
      />
      {isOpen && (
        <View style={styles.options}>
          <TimeWindows windows={form.timeWindows} changeDraft={changeDraft} />
          <View style={styles.toEdges}>
            <SwitchRow
              title="Chỉ nhận cuốc miễn phế"
              line="Bỏ qua các cuốc có thu phế / hoa hồng"
              value={form.freeCommissionOnly}
              onValueChange={freeCommissionOnly => changeDraft(before => ({...before, freeCommissionOnly}))}
            />
          </View>
          <View style={styles.part}>
            <TermField
              label="Từ khoá loại trừ"
              placeholder="vd: gửi đồ, ghép, xe máy"
              typed={form.reject.typed}
              onType={text => changeReject(before => typeTerms(before, text))}
              addLabel="Thêm từ khoá loại trừ"
              onAdd={() => {
                // Text of nothing but spaces is not taken as a word.
                if (!form.reject.typed.trim()) return;
                hapticLight();
                // Handed over as a function, so it commits the text that stands in the form when
                // the change is applied.
                changeReject(commitTyped);
              }}
            />
            <TermChips
              terms={form.reject.terms}
              removeLabel={keyword => `Bỏ loại trừ ${keyword}`}
              onRemove={keyword =>
                changeReject(before => ({...before, terms: before.terms.filter(other => other !== keyword)}))
              }
            />
          </View>
          <GroupChoice
            groups={groups}
            chosenIds={form.enabledGroupIds}
            changeDraft={changeDraft}
            onOpenGroups={onOpenGroups}
          />
          <TextField
            label="Mẫu trả lời riêng"
            placeholder="Mặc định: ok"
            value={form.replyTemplate}
            onChangeText={replyTemplate => changeDraft(before => ({...before, replyTemplate}))}
          />
        </View>
      )}
    </View>
  );
}

/**
 * The mode is read from `opened` because the form has no such field. Parts that are not set come
 * out as false and are filtered away, so an empty list means that the row shows its general hint
 * instead. A reply template is not listed here; hasOptions looks at it separately.
 */
const listOptions = ({opened, form}: FilterDraft): string[] => {
  const {reject, enabledGroupIds} = form;
  return [
    ...describeConditions(form),
    reject.terms.length > 0 && `${reject.terms.length} từ loại trừ`,
    enabledGroupIds.length > 0 && `${enabledGroupIds.length} nhóm`,
    opened.mode === 'advanced' && 'Lọc nâng cao',
  ].filter(option => option !== false);
};

/** The driver has set one of them. */
export const hasOptions = (draft: FilterDraft) =>
  listOptions(draft).length > 0 || draft.form.replyTemplate.trim() !== '';

interface GroupChoiceProps {
  groups: readonly SampleGroup[];
  /**
   * Empty stands for all groups, not for none.
   */
  chosenIds: FilterForm['enabledGroupIds'];
  changeDraft: FiltersHandlers['changeDraft'];
  onOpenGroups: () => void;
}

/** More would fill the sheet: they have one of their own. */
export const MAX_GROUP_CHIPS = 6;

/**
 * Skipped as long as its four props stay the same objects. Typing a reply replaces the form but
 * carries the enabledGroupIds array over, so that alone does not draw the groups anew.
 */
const GroupChoice = memo(function GroupChoice({groups, chosenIds, changeDraft, onOpenGroups}: GroupChoiceProps) {
  const {colors} = useTheme();
  const known = new Map(groups.map(({id, name}) => [id, name]));
  // In the order in which they were chosen, not in that of the list.
  const chosenNames = chosenIds.flatMap(id => known.get(id) ?? []);
  // Chosen ids that are no longer among the groups. They still belong to the filter, so they get
  // chips of their own in both layouts; without these the driver could neither see them nor take
  // them off.
  const oldIds = chosenIds.filter(id => !known.has(id));
  const oldGroups = oldIds.map(id => (
    <Chip
      key={id}
      kind="action"
      chosen
      label="Nhóm cũ ×"
      onPress={withHaptic(() => changeDraft(form => toggleGroup(form, id)))}
    />
  ));
  // Six groups still stand as chips, while a seventh turns them into one row. The count in that
  // row covers only groups that are known: two known and one old id among eight groups read "2 /
  // 8", with the old one as a chip below.
  return (
    <View style={styles.part}>
      <Txt kind="tag" tone="soft">
        Chọn nhóm áp dụng
      </Txt>
      {groups.length > MAX_GROUP_CHIPS ? (
        <>
          <View style={styles.toEdges}>
            <ListRow
              icon={GroupsMiniIcon}
              title={chosenNames.length > 0 ? `Đã chọn ${chosenNames.length} / ${groups.length} nhóm` : 'Tất cả nhóm'}
              line={chosenNames.length > 0 ? joinFirstTwo(chosenNames) : 'Áp dụng cho mọi nhóm Zalo đang theo dõi'}
              right={<ChevronRightIcon color={colors.textSecondary} />}
              aria-label="Chọn nhóm Zalo áp dụng"
              onPress={withHaptic(onOpenGroups)}
            />
          </View>
          {oldGroups.length > 0 && <View style={styles.chips}>{oldGroups}</View>}
        </>
      ) : (
        <View style={styles.chips}>
          <Chip
            kind="one"
            label="Tất cả nhóm"
            chosen={chosenIds.length === 0}
            onPress={withHaptic(() => changeDraft(form => ({...form, enabledGroupIds: []})))}
          />
          {groups.map(({id, name}) => (
            <Chip
              key={id}
              kind="many"
              label={name}
              chosen={chosenIds.includes(id)}
              onPress={withHaptic(() => changeDraft(form => toggleGroup(form, id)))}
            />
          ))}
          {oldGroups}
        </View>
      )}
      {groups.length === 0 && (
        <Txt kind="note" tone="soft">
          Chưa có nhóm Zalo đồng bộ — mở mục Tin nhắn để chọn nhóm.
        </Txt>
      )}
    </View>
  );
});

/**
 * Returns a new form, so it can be used within changeDraft. Taking off the last id leaves an empty
 * list, and the filter then applies to all groups again.
 */
export const toggleGroup = (form: FilterForm, id: string): FilterForm => ({
  ...form,
  enabledGroupIds: toggle(form.enabledGroupIds, id),
});

/**
 * The negative margin of `toEdges` cancels the side padding of `options`, so the two have to
 * change together.
 */
const styles = StyleSheet.create({
  options: {gap: SPACE.lg, paddingVertical: SPACE.sm, paddingHorizontal: SPACE.lg},
  part: {gap: SPACE.sm},
  chips: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
  toEdges: {marginHorizontal: -SPACE.lg},
});
