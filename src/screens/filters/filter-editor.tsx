import {useCallback, useEffect, useRef, useState} from 'react';
import {type NativeScrollEvent, type NativeSyntheticEvent, type ScrollView, View} from 'react-native';
import {getVnOldAddressAtlas, type VnOldAddressAtlas} from '../../core/geo/address-atlas';
import {type End, type FilterDraft, hasPlace} from '../../model/filters/filter-draft';
import {explainPrice} from '../../model/filters/price-text';
import {Button} from '../../ui/button';
import {ChoiceRow} from '../../ui/choice-row';
import {hapticMedium, hapticSuccess, withHaptic} from '../../ui/haptics';
import {TrashIcon} from '../../ui/icons';
import {ListRow, SwitchRow} from '../../ui/list-row';
import {Notice} from '../../ui/notice';
import {Sheet} from '../../ui/sheet';
import {TextField} from '../../ui/text-field';
import {SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import {WayEnds} from '../../ui/way-ends';
import {EditorOptions, hasOptions} from './editor-options';
import {EndFields} from './end-fields';
import type {EditorProps} from './props';

interface FilterEditorProps extends EditorProps {
  draft: FilterDraft;
  /** False while another sheet has its place. */
  visible: boolean;
  onOpenClusters: (end: End) => void;
  onOpenGroups: () => void;
}

export function FilterEditor(props: FilterEditorProps) {
  const {draft, editorError, isAutoAcceptRefused, locationClusters, groups, visible, handlers} = props;
  const {opened, isNew, form} = draft;
  const styles = useStyles();
  const scroller = useRef<ScrollView>(null);
  const content = useRef<View>(null);
  const [bringIntoView] = useState(() => (fields: View | null) => {
    if (content.current) fields?.measureLayout(content.current, (_, y) => scroller.current?.scrollTo({y}));
  });
  const scrolledTo = useRef(0);
  const followScroll = useCallback(({nativeEvent}: NativeSyntheticEvent<NativeScrollEvent>) => {
    scrolledTo.current = nativeEvent.contentOffset.y;
  }, []);
  useEffect(() => {
    // After the groups or the clusters the driver goes on where he was.
    if (visible) scroller.current?.scrollTo({y: scrolledTo.current, animated: false});
  }, [visible]);
  const [isOpen, setOpen] = useState(() => hasOptions(draft));
  const suggests = opened.mode === 'visual';
  const atlas = useAtlas(suggests);
  const isSomewhere = hasPlace(form, clusterId => locationClusters.some(({id}) => id === clusterId));
  const setPrice = (priceText: string) => handlers.changeDraft(before => ({...before, priceText}));
  const shared = {
    suggests,
    atlas,
    bringIntoView,
    handlers,
    clusters: locationClusters,
    nearPoint: props.currentGpsPosition,
    onOpenClusters: props.onOpenClusters,
  };

  if (!visible) return null;
  return (
    <Sheet
      title={isNew ? 'Thêm tuyến mới' : 'Chỉnh sửa tuyến'}
      closeLabel="Đóng trình sửa bộ lọc"
      onClose={handlers.requestCloseEditor}
      error={editorError ?? undefined}
      scrolls={false}
      height={0.9}
      footer={
        <>
          <Button big label="Huỷ" onPress={handlers.requestCloseEditor} style={styles.cancel} />
          <Button
            big
            look="primary"
            label="Lưu tuyến"
            haptic={false}
            onPress={async () => ((await handlers.handleSaveEditor()) ? hapticSuccess() : hapticMedium())}
            style={styles.save}
          />
        </>
      }
    >
      <VisibleScrollView ref={scroller} inSheet onScroll={followScroll}>
        <View ref={content} style={styles.content}>
          <WayEnds
            from={<EndFields {...shared} end="origin" form={form.origin} autoFocus={isNew && !isSomewhere} />}
            to={<EndFields {...shared} end="dest" form={form.dest} canSwap={isSomewhere} />}
          />

          <View style={styles.price}>
            <TextField
              label="Giá tối thiểu"
              aside={explainPrice(form.priceText)}
              placeholder="Nhập 250 cho 250.000 vnđ (để trống = mọi giá)"
              value={form.priceText}
              onChangeText={setPrice}
              keyboardType="number-pad"
              maxLength={9}
              onClear={withHaptic(() => setPrice(''))}
              clearLabel="Xoá giá tối thiểu"
            />
            <Txt kind="note" tone="soft">
              Nhập 250 = 250.000 vnđ · Nếu không nhập sẽ lấy mọi giá
            </Txt>
          </View>

          <View style={styles.toEdges}>
            <SwitchRow
              title="Tự động nhận"
              line={
                form.autoAccept ? 'Tự gửi câu trả lời ngay khi có cuốc khớp' : 'Báo chuông & đọc to để bạn tự bấm nhận'
              }
              value={form.autoAccept}
              onValueChange={isOn => {
                if (!handlers.setAutoAccept(isOn)) hapticMedium();
              }}
            />
            {(isAutoAcceptRefused || (form.autoAccept && suggests && !isSomewhere)) && (
              <View style={styles.warning}>
                <Notice
                  tone="warning"
                  role="alert"
                  text="Cần nhập ít nhất Điểm đón hoặc Điểm đến trước khi bật Tự động nhận."
                />
              </View>
            )}
            {form.autoAccept && (
              <ChoiceRow
                label="Tự động nhận nhiều nhất"
                hidesLabel
                options={AUTO_ACCEPT_CAP_OPTIONS}
                value={form.autoAcceptMaxCount ?? 0}
                onChange={count => handlers.changeDraft(before => ({...before, autoAcceptMaxCount: count || null}))}
              />
            )}
            <EditorOptions
              draft={draft}
              groups={groups}
              handlers={handlers}
              isOpen={isOpen}
              onToggle={() => setOpen(!isOpen)}
              bringIntoView={bringIntoView}
              onOpenGroups={props.onOpenGroups}
            />
            {!isNew && (
              <View style={styles.last}>
                <ListRow
                  icon={TrashIcon}
                  tone="bad"
                  title="Xoá tuyến này"
                  onPress={withHaptic(handlers.handleDeleteEdited)}
                />
              </View>
            )}
          </View>
        </View>
      </VisibleScrollView>
    </Sheet>
  );
}

/** 0: as many as there come. */
const AUTO_ACCEPT_CAP_OPTIONS = [
  {key: 1, label: '1 cuốc'},
  {key: 2, label: '2 cuốc'},
  {key: 0, label: 'Không giới hạn'},
];

/** The atlas takes a phone a second to build: it is there after the sheet has risen, and before the second letter. */
function useAtlas(isWanted: boolean): VnOldAddressAtlas | null {
  const [atlas, setAtlas] = useState<VnOldAddressAtlas | null>(null);
  useEffect(() => {
    if (!isWanted) return;
    const timer = setTimeout(() => setAtlas(getVnOldAddressAtlas()), 400);
    return () => clearTimeout(timer);
  }, [isWanted]);
  return atlas;
}

const useStyles = themed(colors => ({
  content: {gap: SPACE.lg, paddingTop: SPACE.xs, paddingBottom: SPACE.lg, paddingHorizontal: SPACE.lg},
  price: {gap: 6},
  toEdges: {marginHorizontal: -SPACE.lg},
  warning: {paddingHorizontal: SPACE.lg},
  last: {marginTop: SPACE.md, borderTopWidth: 1, borderColor: colors.hairline},
  cancel: {flex: 1},
  save: {flex: 2.2},
}));
