/*
 * Lets the driver choose, write, change and remove location clusters for one end of the open
 * filter. A choice goes straight into the filter's draft through changeDraft, whereas a cluster
 * being written stays in the state of ClusterStore until handleSaveCluster accepts it. Cancelling,
 * closing and moving on to another card first pass through mayDropForm, which asks before changes
 * are lost. The cards are memoised and may hold callbacks of an earlier drawing, which is why the
 * form is also kept in a ref.
 */
import {memo, useEffect, useRef, useState} from 'react';
import {type ScrollView, View} from 'react-native';
import {toggle} from '../../base/toggle';
import type {RouteFilter} from '../../core/filters/route-filter';
import {type LocationCluster, resolveLocationClusterTerms} from '../../core/places/clusters';
import type {End} from '../../model/filters/filter-draft';
import type {ClusterForm} from '../../model/filters/terms';
import {commitTyped, typeTerms} from '../../model/filters/terms';
import {listClusterIds} from '../../store/route-filters';
import {Button} from '../../ui/button';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {EmptyState} from '../../ui/empty-state';
import {hapticLight, hapticMedium, hapticSuccess} from '../../ui/haptics';
import {LayersIcon} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {Sheet} from '../../ui/sheet';
import {Tag} from '../../ui/tag';
import {TextField} from '../../ui/text-field';
import {RADIUS, SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import type {FiltersProps} from './props';
import {TermChips, TermField} from './term-field';

interface ClusterStoreProps extends Pick<FiltersProps, 'filters' | 'locationClusters' | 'handlers'> {
  /** Of the open filter, for which clusters are chosen. */
  end: End;
  /**
   * Marks the cards and feeds the count in the footer. A tap does not change it here but in the
   * draft, from which it has to come back.
   */
  chosenIds: readonly string[];
  onClose: () => void;
}

/**
 * The null id is what makes a form a new one: its heading and the label of its save button follow
 * from it. One object serves each new form, so changes have to be made on copies.
 */
const NEW_CLUSTER: ClusterForm = {id: null, name: '', terms: [], typed: ''};

/** The driver's own areas: to choose from, and to write. */
export function ClusterStore({end, chosenIds, filters, locationClusters, handlers, onClose}: ClusterStoreProps) {
  const styles = useStyles();
  const ask = useAsk();
  const scroller = useRef<ScrollView>(null);
  /** With what it began, so that nothing is lost unasked. */
  const [editing, setEditing] = useState<{form: ClusterForm; opened: ClusterForm} | null>(null);
  // A card may call editCluster from an earlier drawing, whose `editing` is out of date; through
  // the ref it still meets the present form.
  const latest = useRef(editing); // The cards below are not drawn with each letter.
  useEffect(() => {
    latest.current = editing;
  }, [editing]);
  // Both start as the same object, so an untouched form has nothing to lose.
  const edit = (form: ClusterForm) => setEditing({form, opened: form});

  // True when the form may go. With no form open both sides are undefined, which counts as equal,
  // and nothing is asked. The comparison is by content: a letter typed and deleted again is no
  // change, but text still standing in `typed` is one.
  async function mayDropForm(): Promise<boolean> {
    const {form, opened} = latest.current ?? {};
    if (JSON.stringify(form) === JSON.stringify(opened)) return true;
    return confirmLoss(ask, {
      title: 'Bỏ các thay đổi chưa lưu?',
      message: 'Thông tin cụm địa điểm bạn đang chỉnh sửa sẽ không được lưu lại.',
      keep: 'Tiếp tục sửa',
      lose: 'Bỏ thay đổi',
    });
  }
  async function closeForm() {
    if (await mayDropForm()) setEditing(null);
  }
  // Asks about the form that is open before replacing it; a refusal leaves that form as it was.
  // The new form shares its `terms` array with the cluster, so it must not be changed in place.
  async function editCluster({id, name, terms}: LocationCluster) {
    if (!(await mayDropForm())) return;
    edit({id, name, terms, typed: ''});
    // The form stands at the top of the list, possibly far above the card that was tapped.
    scroller.current?.scrollTo({y: 0, animated: true});
  }
  // With a form open this ends only the form, and the sheet stays. It takes another press to leave
  // the sheet.
  const close = () => (editing ? void closeForm() : onClose());

  // Held in state so that the function stays the same from one drawing to the next. It keeps the
  // `end` and `handlers` of the first drawing, so both have to stay the same while the sheet is
  // mounted. The chosen ids are read from the form handed to the updater and are therefore
  // current.
  const [choose] = useState(() => (id: string) => {
    hapticLight();
    handlers.changeDraft(form => ({
      ...form,
      [end]: {...form[end], clusterIds: toggle(form[end].clusterIds, id)},
    }));
  });
  // A false answer from the handler leaves the form and the list alone.
  async function remove(id: string) {
    if (!(await handlers.handleDeleteLocationCluster(id))) return;
    hapticMedium();
    // Looks at the state after the wait: only a form for the removed cluster is closed, while one
    // for another cluster, or a new one with a null id, stays open.
    setEditing(before => (before?.form.id === id ? null : before));
  }

  // The number of terms that the chosen clusters resolve to, told in the footer beside the number
  // of clusters.
  const areas = resolveLocationClusterTerms(chosenIds, locationClusters).length;
  return (
    <Sheet
      title={`Chọn cụm · ${end === 'origin' ? 'Điểm đón' : 'Điểm đến'}`}
      closeLabel="Đóng kho cụm địa điểm"
      height={0.9}
      onClose={close}
      scrolls={false}
      footer={
        <Button
          big
          look="primary"
          label={chosenIds.length > 0 ? `Xong · Đã chọn ${chosenIds.length} cụm (${areas} khu vực)` : 'Xong'}
          onPress={close}
          style={styles.share}
        />
      }
    >
      <VisibleScrollView ref={scroller} inSheet contentContainerStyle={styles.content}>
        <Txt kind="note" tone="soft">
          Chạm vào cụm để chọn cho tuyến. Mỗi cụm sẽ tự động khớp toàn bộ địa điểm bên dưới.
        </Txt>
        {editing ? (
          <Form
            form={editing.form}
            onChange={form => setEditing({...editing, form})}
            onCancel={() => void closeForm()}
            onSave={() => {
              // When the save is turned down, the form stays open with all that was typed. After a
              // successful one it is closed directly, without the question about unsaved changes.
              if (!handlers.handleSaveCluster(editing.form, end)) return;
              hapticSuccess();
              setEditing(null);
            }}
          />
        ) : (
          <Button icon={LayersIcon} label="+ Tạo cụm mới của bạn" onPress={() => edit(NEW_CLUSTER)} />
        )}
        {locationClusters.length === 0 ? (
          <EmptyState
            title="Chưa có cụm địa điểm nào"
            line="Bấm “+ Tạo cụm mới của bạn” phía trên để gom nhiều khu vực hay chạy thành 1 cụm."
          />
        ) : (
          <Txt kind="tag" tone="soft" role="heading">
            CỤM CỦA BẠN ({locationClusters.length})
          </Txt>
        )}
        {locationClusters.map(cluster => (
          <ClusterCard
            key={cluster.id}
            cluster={cluster}
            isChosen={chosenIds.includes(cluster.id)}
            filters={filters}
            onToggle={choose}
            onEdit={() => void editCluster(cluster)}
            onRemove={() => void remove(cluster.id)}
          />
        ))}
      </VisibleScrollView>
    </Sheet>
  );
}

interface ClusterCardProps {
  /**
   * Compared by identity, so a changed cluster has to arrive as a new object for its card to be
   * drawn anew.
   */
  cluster: LocationCluster;
  isChosen: boolean;
  /**
   * Needed only to count where the cluster is used. A new array draws each card again.
   */
  filters: readonly RouteFilter[];
  /**
   * Takes the id, so that one function serves all the cards.
   */
  onToggle: (id: string) => void;
  onEdit: () => void;
  onRemove: () => void;
}

/** Drawn anew when what it tells has changed, not with each letter in the form above. */
const ClusterCard = memo(
  function ClusterCard({cluster, isChosen, filters, onToggle, onEdit, onRemove}: ClusterCardProps) {
    const styles = useStyles();
    const {id, name, terms} = cluster;
    // Counts filters, not mentions: a filter that lists the cluster twice still counts once.
    const uses = filters.filter(filter => listClusterIds(filter).includes(id)).length;
    return (
      <View style={[styles.card, isChosen && styles.chosen]}>
        <Pressable
          role="button"
          aria-selected={isChosen}
          onPress={() => onToggle(id)}
          style={({pressed}) => [styles.texts, pressed && styles.pressed]}
        >
          <View style={styles.head}>
            <Txt kind="label" lines={1} style={styles.name}>
              {name}
            </Txt>
            {isChosen && <Tag label="✓ Đang chọn" tone="accent" />}
          </View>
          <Txt kind="note" tone="soft">
            {terms.length} khu vực{uses > 0 && ` · Đang dùng ở ${uses} tuyến`}
          </Txt>
          <Txt kind="note" tone="soft" lines={4}>
            {terms.join(' · ')}
          </Txt>
        </Pressable>
        <View style={styles.controls}>
          <Button look="plain" tone="accent" label="Sửa" aria-label={`Sửa cụm ${name}`} onPress={onEdit} />
          <Button look="plain" tone="soft" label="Xoá" aria-label={`Xoá cụm ${name}`} onPress={onRemove} />
        </View>
      </View>
    );
  },
  (before, now) => before.cluster === now.cluster && before.isChosen === now.isChosen && before.filters === now.filters,
);

interface FormProps {
  form: ClusterForm;
  /**
   * Gets the whole form each time, not only the field that changed.
   */
  onChange: (form: ClusterForm) => void;
  onCancel: () => void;
  onSave: () => void;
}

/**
 * Keeps no state: what is typed goes up as a new form and comes back down as a prop. This lets
 * ClusterStore compare it at any time with the form as it was opened.
 */
function Form({form, onChange, onCancel, onSave}: FormProps) {
  const styles = useStyles();
  return (
    <View style={styles.form}>
      <Txt kind="label" role="heading">
        {form.id ? 'Đang sửa cụm địa điểm' : 'Tạo cụm địa điểm mới'}
      </Txt>
      <TextField
        label="Tên cụm"
        hidesLabel
        placeholder="Tên cụm (vd: Quê Thái Bình, Tây Hà Nội...)"
        value={form.name}
        onChangeText={name => onChange({...form, name})}
      />
      <TermField
        label="Địa điểm trong cụm"
        hidesLabel
        placeholder="Gõ phường, xã, quận, KCN... (dấu phẩy để tách)"
        typed={form.typed}
        onType={text => onChange(typeTerms(form, text))}
        addLabel="Thêm địa điểm vào cụm"
        onAdd={() => {
          // Blank text is not committed, and there is no haptic either.
          if (!form.typed.trim()) return;
          hapticLight();
          onChange(commitTyped(form));
        }}
      />
      <TermChips
        terms={form.terms}
        removeLabel={term => `Xoá địa điểm ${term}`}
        onRemove={term => onChange({...form, terms: form.terms.filter(other => other !== term)})}
      />
      <View style={styles.buttons}>
        <Button label="Huỷ" onPress={onCancel} style={styles.share} />
        <Button
          look="accent"
          label={form.id ? 'Cập nhật cụm' : '+ Lưu cụm'}
          haptic={false}
          onPress={onSave}
          style={styles.save}
        />
      </View>
    </View>
  );
}

/**
 * A hook rather than a constant, because the colours come from the theme; the sheet, its cards and
 * the form share it.
 */
const useStyles = themed(colors => ({
  content: {gap: SPACE.md, paddingHorizontal: SPACE.lg, paddingBottom: SPACE.lg},
  share: {flex: 1},
  card: {
    flexDirection: 'row',
    overflow: 'hidden',
    borderWidth: 1,
    borderColor: colors.borderStrong,
    borderRadius: RADIUS.md,
    backgroundColor: colors.surface,
  },
  chosen: {borderColor: colors.gold, backgroundColor: colors.goldSoft},
  texts: {flex: 1, gap: 2, padding: SPACE.md},
  pressed: {backgroundColor: colors.surfacePressed},
  head: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  name: {flexShrink: 1},
  controls: {justifyContent: 'space-around', paddingVertical: 6, paddingRight: SPACE.sm, gap: SPACE.md},
  form: {gap: SPACE.sm, padding: SPACE.md, borderRadius: RADIUS.md, backgroundColor: colors.surfaceElevated},
  buttons: {flexDirection: 'row', gap: SPACE.md, marginTop: SPACE.xs},
  save: {flex: 2},
}));
