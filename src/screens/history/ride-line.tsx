/*
 * Draws one ride as a row: a head with time, state, source and money, then the text, the note, the
 * editor while it is open, and the buttons. Whether the ride counts is worked out once, and it
 * sets the ground and the tones of the row. The row keeps no state: the draft arrives as a prop,
 * and a press goes out through the actions. Which buttons appear follows from the data of the
 * ride, such as a phone number, a sender or a group.
 */
import {memo} from 'react';
import {View} from 'react-native';
import {formatVndCompact} from '../../base/figures';
import {positive} from '../../base/guards';
import {normalizeDoubleHyphenToEnDash} from '../../model/dictation-text';
import {phoneOf} from '../../ride/ride-state';
import {canWriteTo} from '../../store/blocked-senders';
import {isCounted, mayCount} from '../../store/ride-income';
import {type RideRecord, SAMPLE_GROUP_ID} from '../../store/ride-record';
import {Button} from '../../ui/button';
import {CheckCircleIcon, PhoneIcon} from '../../ui/icons';
import {getCardElevation, RADIUS, SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {BookActions} from './book-actions';
import type {RideEdit} from './ride-edit';
import {RideEditor} from './ride-editor';
import {formatRecordTimestamp, resolveRecordStatusBadge} from './ride-words';

interface RideLineProps {
  ride: RideRecord;
  /** Too old to be taken. */
  isOver: boolean;
  /** While its editor is open. */
  edit: RideEdit | undefined;
  /** Leaves the icons out, so that what can be done fits into two lines. */
  isNarrow: boolean;
  actions: BookActions;
}

/** One ride. What the driver let pass lies flat on the ground, so that those that count stand out. */
export const RideLine = memo(function RideLine({ride, isOver, edit, isNarrow, actions}: RideLineProps) {
  const styles = useStyles();
  // Decides looks only. Whether the ride may be marked as completed is asked separately, with
  // mayCount.
  const counts = isCounted(ride);
  return (
    <View style={[styles.ride, counts && styles.raised]}>
      <Head ride={ride} isOver={isOver} counts={counts} />
      <Txt tone={counts ? 'plain' : 'soft'} lines={4}>
        {normalizeDoubleHyphenToEnDash(ride.text)}
      </Txt>
      {ride.note && (
        <View style={styles.note}>
          <Txt kind="note">Ghi chú: {ride.note}</Txt>
        </View>
      )}
      {edit && <RideEditor edit={edit} actions={actions} />}
      <Steps ride={ride} isEdited={edit !== undefined} isNarrow={isNarrow} actions={actions} />
    </View>
  );
});

/**
 * The source takes the free width and the money only what it needs, so long group names wrap
 * instead of pushing the price away.
 */
function Head({ride, isOver, counts}: Pick<RideLineProps, 'ride' | 'isOver'> & {counts: boolean}) {
  const {receivedAtMs, groupName, senderName, priceVnd, commissionVnd, isFreeCommission} = ride;
  const styles = useStyles();
  // The age matters only where nothing else is known of the ride: an accepted one that is too old
  // still reads "Đã nhận", an open one "Hết hạn".
  const {label, tone} = resolveRecordStatusBadge(ride, isOver);
  // A name of nothing but spaces becomes empty, which leaves out the whole "Đăng bởi" part and not
  // just the name.
  const sender = senderName.trim();
  // Holds the amount, or something falsy for 0 or NaN. An amount wins over isFreeCommission: with
  // 30,000 the row shows the commission even if the ride is also marked as free, and with neither
  // it shows nothing.
  const commission = positive(commissionVnd);
  return (
    <View style={styles.head}>
      <View style={styles.source}>
        <Txt kind="figure" tone={counts ? 'plain' : 'soft'} lines={1}>
          {formatRecordTimestamp(receivedAtMs)}
          <Txt kind="tag" tone={tone}>{` · ${label}`}</Txt>
        </Txt>
        <Txt kind="note" tone="quiet" lines={2}>
          {groupName || 'Nhóm Zalo'}
          {sender && ` · Đăng bởi: ${sender}`}
        </Txt>
      </View>
      <View style={styles.money}>
        {positive(priceVnd) ? (
          <Txt kind={counts ? 'cardPrice' : 'figure'} tone={counts ? 'fare' : 'soft'} lines={1}>
            {formatVndCompact(priceVnd)}
          </Txt>
        ) : (
          <Txt kind="note" tone="quiet">
            Chưa ghi giá
          </Txt>
        )}
        {commission ? (
          <Txt kind="tag" tone={counts ? 'accent' : 'quiet'} style={styles.even}>
            Phế {formatVndCompact(commission)}
          </Txt>
        ) : (
          isFreeCommission && (
            <Txt kind="tag" tone={counts ? 'good' : 'quiet'}>
              Miễn phế
            </Txt>
          )
        )}
      </View>
    </View>
  );
}

interface StepsProps extends Pick<RideLineProps, 'ride' | 'isNarrow' | 'actions'> {
  /**
   * Only whether the editor is open; what is typed there does not concern the buttons.
   */
  isEdited: boolean;
}

/**
 * Calling and copying need a phone number, and writing needs a sender that canWriteTo accepts.
 * Opening the group needs an id that is neither blank nor that of the sample group. Editing and
 * deleting are offered for each ride, so the row of buttons is not empty even for a ride without
 * any contact.
 */
function Steps({ride, isEdited, isNarrow, actions}: StepsProps) {
  const {groupId, groupName, senderId, senderName, status} = ride;
  const styles = useStyles();
  // Trimmed once, so that the spoken label, the call and the copy all use the same number, and a
  // blank one hides both buttons.
  const phone = phoneOf(ride)?.trim();
  // One button serves both directions. Its visible label tells the state, "Đã xong", while its
  // spoken label tells what a press will do, "Bỏ đánh dấu hoàn thành".
  const isDone = status === 'COMPLETED';
  // Later styles win, so on a narrow screen the side padding of 5 replaces that of 7.
  const step = [styles.step, isNarrow && styles.close];
  return (
    <View style={[styles.steps, isNarrow && styles.wider]}>
      {phone && (
        <>
          <Button
            look="plain"
            tone="good"
            icon={isNarrow ? undefined : PhoneIcon}
            label="Gọi khách"
            aria-label={`Gọi khách ${phone}`}
            onPress={() => actions.callCustomer(phone)}
            style={step}
          />
          <Button
            look="plain"
            tone="soft"
            label="Chép SĐT"
            aria-label={`Sao chép số điện thoại ${phone}`}
            onPress={() => actions.copyPhone(phone)}
            style={step}
          />
        </>
      )}
      {senderId && canWriteTo(senderId) && (
        <Button
          look="plain"
          tone="soft"
          label="Nhắn riêng"
          aria-label={`Nhắn riêng cho ${senderName}`}
          onPress={() => actions.writeToPoster(ride)}
          style={step}
        />
      )}
      {groupId.trim() !== '' && groupId.trim() !== SAMPLE_GROUP_ID && (
        <Button
          look="plain"
          tone="soft"
          label="Mở nhóm"
          aria-label={`Mở nhóm ${groupName}`}
          onPress={() => actions.openGroup(ride)}
          style={step}
        />
      )}
      <Button
        look="plain"
        tone={isEdited ? 'accent' : 'soft'}
        label="Sửa giá / Phế"
        aria-label="Sửa giá cước, phế hoặc ghi chú"
        aria-expanded={isEdited}
        onPress={() => actions.toggleRecordEditor(ride)}
        style={step}
      />
      {mayCount(ride) && (
        <Button
          look="plain"
          tone="good"
          haptic={false}
          icon={isNarrow ? undefined : isDone ? FilledCheck : CheckCircleIcon}
          label={isDone ? 'Đã xong' : 'Hoàn thành'}
          aria-label={isDone ? 'Bỏ đánh dấu hoàn thành' : 'Đánh dấu hoàn thành'}
          onPress={() => actions.toggleCompleted(ride)}
          style={step}
        />
      )}
      <Button
        look="plain"
        tone="soft"
        haptic={false}
        label="Xoá"
        aria-label="Xoá cuốc khỏi lịch sử"
        onPress={() => actions.confirmDeleteRecord(ride)}
        style={[step, styles.apart]}
      />
    </View>
  );
}

/**
 * Defined outside the component on purpose: made during a render it would be a new component type
 * each time, and React would mount the icon anew. The fill stands after the spread, so no passed
 * prop can undo it.
 */
const FilledCheck = (props: object) => <CheckCircleIcon {...props} filled />;

/**
 * The negative margin of the button row equals the side padding of its buttons, 7 normally and 5
 * when narrow, so that the first label lines up with the text above. Change both numbers of a pair
 * together. On a dark ground each row has a border of 1, transparent until the ride counts, so the
 * content does not shift when a ride starts or stops counting.
 */
const useStyles = themed((colors, isLight) => ({
  ride: {
    gap: SPACE.sm,
    paddingTop: SPACE.md,
    paddingHorizontal: SPACE.md,
    borderWidth: isLight ? 0 : 1,
    borderColor: 'transparent',
    borderRadius: RADIUS.lg,
  },
  raised: {borderColor: colors.hairline, backgroundColor: colors.surface, ...getCardElevation(isLight)},
  head: {flexDirection: 'row', gap: SPACE.md},
  source: {flex: 1},
  money: {alignItems: 'flex-end'},
  even: {fontVariant: ['tabular-nums']},
  note: {paddingVertical: 6, paddingHorizontal: 10, borderRadius: RADIUS.sm, backgroundColor: colors.skySoft},
  steps: {flexDirection: 'row', flexWrap: 'wrap', marginHorizontal: -7},
  step: {marginVertical: 0, paddingHorizontal: 7, gap: 6},
  wider: {marginHorizontal: -5},
  close: {paddingHorizontal: 5},
  apart: {marginLeft: 'auto'}, // Out of reach of a hasty thumb.
}));
