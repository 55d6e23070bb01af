/*
 * Lets the driver paste or pick a message and see at once how his filters judge it. The sample,
 * text and group together, is owned by the caller: each edit goes out through onChange and returns
 * as a prop. From it testSampleMessage yields one result, which Verdict sums up and Reasons breaks
 * down filter by filter, where a press opens that filter. Without text there is no result and both
 * parts are absent. Groups are offered as chips while they are few, and otherwise through the
 * picker that onOpenGroups opens.
 */
import {useMemo} from 'react';
import {View} from 'react-native';
import {formatVndCompact} from '../../base/figures';
import {namePlace} from '../../core/filters/labels';
import type {RouteFilter} from '../../core/filters/route-filter';
import {SAMPLE_TEST_MESSAGES} from '../../core/filters/sample-messages';
import type {TripSegment} from '../../core/text/trip-segment';
import {formatRejectionReasonVi} from '../../model/filters/filter-names';
import type {SampleGroup, SampleTestResult} from '../../ride/sample-report';
import {Chip} from '../../ui/chip';
import {withHaptic} from '../../ui/haptics';
import {ChevronRightIcon, GroupsMiniIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {ListRow} from '../../ui/list-row';
import {Notice} from '../../ui/notice';
import {Sheet} from '../../ui/sheet';
import {Tag} from '../../ui/tag';
import {TextField} from '../../ui/text-field';
import {SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {MAX_GROUP_CHIPS} from './editor-options';
import {withChosen} from './group-picker';
import type {FiltersProps} from './props';

/** The message that the driver tries his filters on. */
export interface Sample {
  text: string;
  /** Where it comes from; null: no group plays a part. */
  group: SampleGroup | null;
}

interface MessageTesterProps
  extends Pick<FiltersProps, 'filters' | 'disabledFilterIds' | 'groups' | 'testSampleMessage'> {
  sample: Sample;
  /**
   * Takes a whole sample, so a change of the text must carry the current group along, and a change
   * of the group the current text.
   */
  onChange: (sample: Sample) => void;
  onOpenGroups: () => void;
  onOpenFilter: (filter: RouteFilter) => void;
  onClose: () => void;
}

export function MessageTester(props: MessageTesterProps) {
  const {filters, disabledFilterIds, groups, testSampleMessage, sample, onChange, onOpenGroups, onOpenFilter, onClose} =
    props;
  const {text, group} = sample;
  const {colors} = useTheme();
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  // Counted from the filters rather than by subtracting lengths, so a disabled id that belongs to
  // no filter does no harm: 5 filters with 2 disabled ids, one of them unknown, give 4.
  const activeCount = filters.filter(({id}) => !disabledFilterIds.includes(id)).length;
  // A blank message is not judged; null hides the verdict and the reasons. The text and the group
  // are listed apart, since the sample around them is a new object after each change.
  // testSampleMessage must be listed too: a new function is the sign that filters or settings have
  // changed, and the old verdict would otherwise stay.
  const result = useMemo(() => (text.trim() ? testSampleMessage(text, group) : null), [testSampleMessage, text, group]);
  // Keeps the chosen group among the chips even when it is missing from groups; without this no
  // chip would be marked as chosen. An added group also counts toward MAX_GROUP_CHIPS.
  const offered = withChosen(groups, group);

  // The field and the choices are built once, apart from the layout, because the two layouts below
  // put them in a different order.
  const field = (
    <View style={styles.parts}>
      <TextField
        label="Tin nhắn cần kiểm tra"
        hidesLabel
        multiline
        placeholder="Dán tin nhắn cuốc xe vào đây..."
        value={text}
        onChangeText={typed => onChange({text: typed, group})}
      />
    </View>
  );
  const choices = (
    <View style={[styles.parts, !isWide && styles.below]}>
      <Txt kind="note" tone="soft">
        Dán tin nhắn Zalo để kiểm tra với {activeCount} tuyến đang bật.
      </Txt>
      {offered.length > 0 && (
        <View style={styles.part}>
          <Txt kind="tag" tone="soft">
            Nhóm Zalo gửi tin
          </Txt>
          {offered.length > MAX_GROUP_CHIPS ? (
            <View style={styles.toEdges}>
              <ListRow
                icon={GroupsMiniIcon}
                title={group?.name ?? 'Tất cả nhóm'}
                line={`${offered.length} nhóm khả dụng · Chạm để chọn`}
                right={<ChevronRightIcon color={colors.textSecondary} />}
                aria-label="Chọn nhóm Zalo gửi tin để kiểm tra"
                onPress={withHaptic(onOpenGroups)}
              />
            </View>
          ) : (
            <View style={styles.chips}>
              {[null, ...offered].map(one => (
                <Chip
                  key={one?.id ?? ''}
                  label={one?.name ?? 'Tất cả nhóm'}
                  chosen={one?.id === group?.id}
                  onPress={withHaptic(() => onChange({text, group: one}))}
                />
              ))}
            </View>
          )}
        </View>
      )}
      <View style={styles.part}>
        <Txt kind="tag" tone="soft">
          Tin mẫu thử nhanh
        </Txt>
        <View style={styles.chips}>
          {SAMPLE_TEST_MESSAGES.map(one => (
            <Chip
              key={one.label}
              kind="action"
              label={one.label}
              onPress={withHaptic(() => onChange({text: one.text, group}))}
            />
          ))}
        </View>
      </View>
    </View>
  );

  // On a wide screen the input stands left and the result right. On a narrow one the verdict comes
  // straight after the field, before the choices, so that it is seen without scrolling past the
  // chips; the reasons come last.
  return (
    <Sheet title="Kiểm tra tin mẫu" closeLabel="Đóng kiểm tra tin mẫu" height={0.9} onClose={onClose}>
      {isWide ? (
        <View style={styles.columns}>
          <View style={styles.share}>
            {field}
            {choices}
          </View>
          {result && (
            <View style={styles.share}>
              <Verdict {...result} />
              <Reasons {...result} onOpenFilter={onOpenFilter} />
            </View>
          )}
        </View>
      ) : (
        <>
          {field}
          {result && <Verdict {...result} />}
          {choices}
          {result && <Reasons {...result} onOpenFilter={onOpenFilter} />}
        </>
      )}
    </Sheet>
  );
}

/** Whether it matched. */
function Verdict({segments, bestMatch, isGroupMuted, selectedGroupLabel}: SampleTestResult) {
  const styles = useStyles();
  // The notice about a muted group stands outside the status region and does not replace the
  // verdict: a message can match a filter although its group is muted, and then both are shown.
  return (
    <View>
      {isGroupMuted && (
        <View style={styles.muted}>
          <Notice tone="warning" text={`Nhóm “${selectedGroupLabel}” đang tắt theo dõi.`} />
        </View>
      )}
      <View role="status" aria-live="polite" style={[styles.verdict, bestMatch && styles.matched]}>
        <Txt kind="route" tone={bestMatch ? 'good' : 'plain'}>
          {bestMatch ? `✓ Khớp tuyến: ${bestMatch.filterName}` : 'Không khớp tuyến nào'}
        </Txt>
        {segments.map((segment, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two offers of a message may read the same.
          <Txt key={index} kind="note" tone="soft">
            {describeSegment(segment)}
          </Txt>
        ))}
      </View>
    </View>
  );
}

/** Why it did, or did not, filter by filter. */
const Reasons = ({filterRows, onOpenFilter}: SampleTestResult & Pick<MessageTesterProps, 'onOpenFilter'>) =>
  filterRows.map(({filter, passed, detailText}) => (
    <ListRow
      key={filter.id}
      title={filter.name || 'Tuyến chưa đặt tên'}
      line={detailText}
      right={<Tag label={passed ? 'Khớp' : 'Loại'} tone={passed ? 'good' : 'soft'} />}
      onPress={withHaptic(() => onOpenFilter(filter))}
    />
  ));

/** "Sân bay Nội Bài → Cầu Giấy · 280k". */
function describeSegment({originId, destId, rawSegment, priceVnd, isNoiseOrTaken, noiseReason}: TripSegment) {
  // One known end is enough for a route, with "?" for the other: only an origin gives "Sân bay Nội
  // Bài → ?". With neither, the driver sees the first 52 characters of the trimmed segment in
  // quotes, to tell which part of his message is meant.
  const route =
    originId || destId
      ? `${namePlace(originId) ?? '?'} → ${namePlace(destId) ?? '?'}`
      : `“${rawSegment.trim().slice(0, 52)}”`;
  // A price of zero counts as none given.
  const price = priceVnd ? formatVndCompact(priceVnd) : 'Chưa ghi giá';
  // For an offer that is neither noise nor taken the third part is false, and the filter drops it,
  // so no separator is left hanging. One that is marked without a reason is described as UNKNOWN.
  return [route, price, isNoiseOrTaken && formatRejectionReasonVi(noiseReason ?? 'UNKNOWN')]
    .filter(Boolean)
    .join(' · ');
}

/**
 * The negative margin of toEdges equals the side padding of parts and cancels it, so the group row
 * reaches the edges of the sheet. If one changes, the other must follow.
 */
const useStyles = themed(colors => ({
  parts: {gap: SPACE.md, paddingHorizontal: SPACE.lg, paddingBottom: SPACE.md},
  below: {paddingTop: SPACE.md},
  part: {gap: SPACE.sm},
  chips: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
  toEdges: {marginHorizontal: -SPACE.lg},
  columns: {flexDirection: 'row'},
  share: {flex: 1},
  muted: {paddingHorizontal: SPACE.lg, paddingBottom: SPACE.sm},
  verdict: {gap: 2, paddingVertical: SPACE.md, paddingHorizontal: SPACE.lg, backgroundColor: colors.surfaceElevated},
  matched: {backgroundColor: colors.emeraldSoft},
}));
