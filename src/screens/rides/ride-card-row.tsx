/*
 * Draws one ride of the list, either as a plain tile or as a swipeable card with its buttons under
 * the offer. The stored card and the selected trip index are first merged into an effective card,
 * which the offer, the accepting, the undoing and the calling use, while dismissal is handed the
 * stored one. Whether the ride is withdrawn or folded then decides which rows of buttons appear: a
 * folded card has none, and an accepted one that is not withdrawn gets a second row.
 */
import {memo} from 'react';
import {StyleSheet, View} from 'react-native';
import type {RideCard} from '../../ride/ride-card';
import {isCancelled, isGone, phoneOf} from '../../ride/ride-state';
import {Button, IconButton} from '../../ui/button';
import {Card} from '../../ui/card';
import {withHaptic} from '../../ui/haptics';
import {ChatIcon, PhoneIcon, UndoIcon} from '../../ui/icons';
import {RADIUS, SPACE, themed} from '../../ui/theme';
import {NextStepButton} from './next-step-button';
import type {RideStatus} from './props';
import type {RideActions} from './ride-actions';
import {canUndoAccept, formatPhone, isFolded, resolveEffectiveCard} from './ride-facts';
import {RideOffer} from './ride-offer';
import {SwipeDismissibleCard} from './swipe-dismissible-card';

interface RideCardRowProps {
  /** With the first trip of its message, whichever the driver has chosen. */
  card: RideCard;
  /** Which of the trips in its message. */
  selectedIdx: number;
  status: RideStatus;
  /**
   * This, textScale and onOpen are not read in the row itself; they reach RideOffer through the
   * spread of the props.
   */
  avatarUrl: string | undefined;
  textScale: number;
  /** What can be done with the ride stands beside the list. */
  isTile: boolean;
  isSelected: boolean;
  swipes: boolean;
  swipeRightToAccept: boolean;
  swapCardActionButtons: boolean;
  /**
   * memo compares props by identity, so this object and onOpen must stay the same between renders
   * of the list, or the rows are drawn anew each time.
   */
  actions: RideActions;
  onOpen: (cardId: string) => void;
}

/** One offer in the list. It is drawn anew only when something about this very ride changes. */
export const RideCardRow = memo(function RideCardRow(props: RideCardRowProps) {
  const {card: stored, selectedIdx, status, isTile, isSelected, swipes, swipeRightToAccept, actions} = props;
  const styles = useStyles();
  const card = resolveEffectiveCard(stored, selectedIdx);
  const isWithdrawn = card.recalled || isCancelled(card);
  // Folding needs the status PENDING, so a ride that is gone but was accepted keeps its full size
  // and its buttons.
  const isLow = isFolded(card, status);
  const frame = [isGone(card) && styles.over, isSelected && styles.selected];
  // The card stands after the spread and so replaces the stored one from the props. Put before it,
  // the first trip would be drawn whatever the driver chose.
  const offer = (
    <>
      <RideOffer {...props} card={card} isWithdrawn={isWithdrawn === true} isFolded={isLow} />
      {card.message.isMention && <View style={styles.mention} />}
    </>
  );
  // A tile has neither swipes nor buttons. Its ring is laid over the offer as the last child and
  // lets touches through, so the offer below can still be pressed.
  if (isTile) {
    return (
      <Card style={frame}>
        {offer}
        {isSelected && <View style={styles.ring} />}
      </Card>
    );
  }
  // Without the setting, or once the ride is withdrawn, no accept handler is passed at all.
  // Accepting takes the chosen trip, dismissing the stored card.
  return (
    <SwipeDismissibleCard
      enabled={swipes}
      onDismiss={withHaptic(() => actions.dismissCardWithUndo(stored))}
      onAccept={swipeRightToAccept && !isWithdrawn ? () => actions.accept(card) : undefined}
      style={frame}
    >
      {offer}
      {!isLow && <Steps {...props} card={card} stored={stored} />}
      {status === 'ACCEPTED' && !isWithdrawn && <StepsAfterwards card={card} actions={actions} />}
    </SwipeDismissibleCard>
  );
});

/**
 * Here card is the effective one, so the stored card has to come along under a name of its own for
 * the dismiss button.
 */
interface StepsProps extends Pick<RideCardRowProps, 'card' | 'status' | 'swapCardActionButtons' | 'actions'> {
  stored: RideCard;
}

/**
 * The first place holds the undo button as long as the acceptance can be recalled, and the dismiss
 * button otherwise. Swapping reverses only this pair; the call button lies outside it and keeps
 * its place at the end.
 */
function Steps({card, stored, status, swapCardActionButtons, actions}: StepsProps) {
  const styles = useStyles();
  const phone = phoneOf(card);
  return (
    <View style={styles.steps}>
      <View style={[styles.choice, swapCardActionButtons && styles.swapped]}>
        {canUndoAccept(card, status) ? (
          <Button
            look="danger"
            icon={UndoIcon}
            label="Thu hồi"
            aria-label="Thu hồi tin nhận cuốc"
            onPress={() => void actions.confirmUndoAccept(card)}
            style={styles.second}
          />
        ) : (
          <Button
            haptic={false}
            label="Bỏ qua"
            aria-label="Bỏ qua chuyến này"
            onPress={() => actions.pressDismiss(stored)}
            style={styles.second}
          />
        )}
        <NextStepButton card={card} status={status} actions={actions} style={styles.first} />
      </View>
      {phone && (
        <IconButton
          icon={PhoneIcon}
          tone="good"
          label={`Gọi ${formatPhone(phone)}`}
          onPress={() => actions.pressCall(card, phone)}
        />
      )}
    </View>
  );
}

function StepsAfterwards({card, actions}: Pick<RideCardRowProps, 'card' | 'actions'>) {
  const styles = useStyles();
  return (
    <View style={styles.steps}>
      <Button
        look="accent"
        icon={ChatIcon}
        label="Nhắn riêng"
        aria-label="Nhắn riêng cho người đăng cuốc"
        onPress={() => actions.handlers.onOpenDmWithPoster(card)}
        style={[styles.second, styles.calm]}
      />
      <Button
        look="danger"
        icon={UndoIcon}
        label="Xin huỷ"
        aria-label="Gửi tin xin huỷ cuốc lịch sự"
        onPress={() => void actions.confirmRequestCancel(card)}
        style={[styles.second, styles.calm]}
      />
    </View>
  );
}

/**
 * The next step gets 1.4 shares of the width against 1 for its neighbour: of 240 points that is
 * 140 and 100.
 */
const useStyles = themed((colors, isLight) => ({
  mention: {position: 'absolute', left: 0, top: 0, bottom: 0, width: 3, backgroundColor: colors.gold},
  over: {opacity: 0.56},
  selected: {backgroundColor: isLight ? colors.bgAlt : colors.surfaceElevated},
  ring: {
    ...StyleSheet.absoluteFill,
    borderWidth: 2,
    borderColor: colors.gold,
    borderRadius: RADIUS.lg,
    pointerEvents: 'none',
  },
  steps: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.sm,
    marginTop: -4,
    paddingHorizontal: SPACE.md,
    paddingBottom: SPACE.md,
  },
  choice: {flex: 1, flexDirection: 'row', gap: SPACE.sm},
  swapped: {flexDirection: 'row-reverse'},
  second: {flex: 1, paddingHorizontal: SPACE.xs},
  first: {flex: 1.4, paddingHorizontal: SPACE.xs},
  calm: {borderColor: colors.borderStrong, backgroundColor: 'transparent'},
}));
