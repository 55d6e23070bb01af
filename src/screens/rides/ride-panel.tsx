/*
 * Shows the selected ride as a panel with its main actions, and offers a second card with three
 * counts. The panel merges the stored card with the selected trip and uses the result for the
 * title, the fare, the next step, the call and the maps. The choice of trips, the voice button and
 * the dismissal get the stored card instead.
 */
import {View} from 'react-native';
import type {RideCard} from '../../ride/ride-card';
import {resolveMatchHeadline} from '../../ride/ride-ends';
import {phoneOf} from '../../ride/ride-state';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {withHaptic} from '../../ui/haptics';
import {PhoneIcon, UndoIcon} from '../../ui/icons';
import {SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {Fare} from './fare';
import {NextStepButton} from './next-step-button';
import type {RideStatus, RidesProps} from './props';
import type {RideActions} from './ride-actions';
import {canUndoAccept, describeDistance, describeHour, formatPhone, resolveEffectiveCard} from './ride-facts';
import {TripChoice} from './trip-choice';
import {VoiceButton} from './voice-button';

interface RidePanelProps extends Pick<RidesProps, 'playingVoiceId'> {
  /** With the first trip of its message, whichever the driver has chosen. */
  stored: RideCard;
  /**
   * Counts from the stored card: 0 is its own trip, 1 the first of its alternates.
   */
  selectedIdx: number;
  status: RideStatus;
  actions: RideActions;
  /**
   * The panel keeps no selection of its own, so a choice becomes visible only when a new
   * selectedIdx comes in.
   */
  onChooseTrip: (card: RideCard, trip: number) => void;
}

/** The selected ride beside the list, for a phone in the car's holder. */
export function RidePanel({stored, selectedIdx, status, playingVoiceId, actions, onChooseTrip}: RidePanelProps) {
  const styles = useStyles();
  const card = resolveEffectiveCard(stored, selectedIdx);
  const {segment} = card.match;
  const hour = describeHour(card);
  // An empty string, not undefined, when neither distance nor rate is known; the line below the
  // title relies on it being falsy.
  const distance = describeDistance(segment);
  // Without a number the call button is left out, and the buttons below move up.
  const phone = phoneOf(card);
  // Taken off their object and called on their own, so these handlers must not depend on this.
  const {onReplayTts, onOpenFullRouteMaps} = actions.handlers;
  // The line below the title joins hour and distance, as in "14:00 · 35 km". With only one of them
  // it shows that one without the dot, and with neither it falls back to the group's name. The map
  // button has two actions: a press calls openMaps, a long press onOpenFullRouteMaps.
  return (
    <Card style={styles.panel}>
      <View style={styles.line}>
        <View style={styles.ride}>
          <Txt kind="route" lines={1} ellipsizeMode="middle">
            {resolveMatchHeadline(card.match).title}
          </Txt>
          <Txt kind="note" tone="soft" lines={1} style={styles.figures}>
            {hour && <Txt kind="tag">{hour}</Txt>}
            {hour && distance && ' · '}
            {distance || (!hour && card.message.groupName)}
          </Txt>
        </View>
        <Fare trip={segment} />
      </View>
      <NextStepButton big card={card} status={status} actions={actions} />
      <TripChoice card={stored} selectedIdx={selectedIdx} onChooseTrip={onChooseTrip} margin={SPACE.md} />
      {canUndoAccept(card, status) && (
        <Button
          look="danger"
          icon={UndoIcon}
          label="Thu hồi tin nhận"
          aria-label="Thu hồi tin nhận cuốc"
          onPress={() => void actions.confirmUndoAccept(card)}
        />
      )}
      {phone && (
        <Button
          haptic={false}
          look="good"
          icon={PhoneIcon}
          label={`Gọi ${formatPhone(phone)}`}
          onPress={() => actions.pressCall(card, phone)}
        />
      )}
      <VoiceButton card={stored} playingVoiceId={playingVoiceId} actions={actions} />
      <View style={styles.line}>
        <Button label="Đọc loa" onPress={() => onReplayTts(card)} style={styles.small} />
        <Button
          label="Bản đồ"
          onPress={() => actions.openMaps(card)}
          onLongPress={withHaptic(() => onOpenFullRouteMaps(card))}
          style={styles.small}
        />
        <Button haptic={false} label="Bỏ qua" onPress={() => actions.pressDismiss(stored)} style={styles.small} />
      </View>
    </Card>
  );
}

type WatchFiguresProps = Pick<RidesProps, 'activeGroupCount' | 'activeRouteCount'> & {acceptedCount: number};

export function WatchFigures({activeGroupCount, activeRouteCount, acceptedCount}: WatchFiguresProps) {
  const styles = useStyles();
  // The constant titles are literal types, so the comparison with "Đã nhận" that picks the green
  // tone fails to compile if the title is reworded here alone.
  const figures = [
    ['Nhóm Zalo', activeGroupCount],
    ['Tuyến bật', activeRouteCount],
    ['Đã nhận', acceptedCount],
  ] as const;
  // Marking each pair as accessible lets a screen reader tell title and count in one go. The
  // dividing line is a left border, which the first figure goes without.
  return (
    <Card style={styles.watch}>
      {figures.map(([title, count], index) => (
        <View accessible key={title} style={[styles.figure, index > 0 && styles.divided]}>
          <Txt kind="note" tone="soft" lines={1}>
            {title}
          </Txt>
          <Txt kind="figure" tone={title === 'Đã nhận' ? 'good' : 'plain'}>
            {count}
          </Txt>
        </View>
      ))}
    </Card>
  );
}

/**
 * The ride takes the width that the fare leaves over, so a long title is shortened in its middle
 * and the fare stays whole.
 */
const useStyles = themed(colors => ({
  panel: {gap: SPACE.sm, padding: SPACE.md},
  line: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  ride: {flex: 1},
  figures: {fontVariant: ['tabular-nums']},
  small: {flex: 1, paddingHorizontal: SPACE.xs},
  watch: {flexDirection: 'row', alignItems: 'center', paddingVertical: SPACE.sm},
  figure: {flex: 1, alignItems: 'center'},
  divided: {borderLeftWidth: 1, borderColor: colors.hairline},
}));
