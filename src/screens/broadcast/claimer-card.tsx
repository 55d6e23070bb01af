/*
 * Draws one taker: who he is, what he wrote and how far the handoff has come, with one button that
 * gives the taker back to the caller. It keeps no state: labels and tags follow from the taker and
 * two optional flags, and "given" goes before "answered".
 */
import {View} from 'react-native';
import {formatTimeOfDay} from '../../base/day-texts';
import type {Taker} from '../../model/broadcast/broadcast-session';
import {OFF} from '../../model/broadcast/ride-fate';
import {Avatar} from '../../ui/avatar';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {hapticSuccess} from '../../ui/haptics';
import {ChatIcon, CheckCircleIcon} from '../../ui/icons';
import {Tag} from '../../ui/tag';
import {SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';

interface ClaimerCardProps {
  taker: Taker;
  /** It may be another ride than the one that stands beside him. */
  showsRide?: boolean;
  /** The app has told him that he gets the ride. */
  isAnswered?: boolean;
  onHandOff: (taker: Taker) => void;
}

/** Who has the customer, or waits for him. */
export function ClaimerCard({taker, showsRide = false, isAnswered = false, onHandOff}: ClaimerCardProps) {
  const styles = useStyles();
  const {ride, claimer, given, isOff} = taker;
  const {senderName, groupName, text, timestampMs} = claimer;
  // The ride stands below his answer within the same quotation marks, hence four lines instead of
  // two.
  const said = showsRide ? `${text}\n${ride.broadcastText}` : text;
  // A written handoff or a number from the ride is enough to have something to give; without
  // either, the button offers just a private message.
  const hasHandoff = ride.handoffContent || ride.extractedPhones.length > 0;
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Avatar name={senderName} size={48} />
        <View style={styles.grow}>
          <Txt kind="title" lines={1}>
            {senderName}
          </Txt>
          <Txt kind="note" tone="soft">
            {groupName} · {formatTimeOfDay(timestampMs)}
          </Txt>
        </View>
      </View>
      <View style={styles.head}>
        <Txt lines={showsRide ? 4 : 2} style={styles.grow}>
          “{said}”
        </Txt>
        {given && <Tag tone="good" icon={CheckCircleIcon} label="Đã giao" />}
        {isAnswered && !given && <Tag tone="accent" label="Đã “ok ib”" />}
      </View>
      {isOff && <Txt tone="bad">{OFF}</Txt>}
      <Button
        look={given ? 'neutral' : 'primary'}
        icon={ChatIcon}
        label={
          given
            ? 'Mở tin riêng / Gửi lại thủ công'
            : hasHandoff
              ? 'Giao cuốc thủ công qua tin riêng'
              : 'Nhắn riêng giao cuốc'
        }
        haptic={false}
        onPress={() => {
          // The button's own haptic is off, so that this one is not felt on top of another.
          hapticSuccess();
          onHandOff(taker);
        }}
      />
    </Card>
  );
}

const useStyles = themed(() => ({
  card: {gap: SPACE.md, padding: SPACE.lg},
  head: {flexDirection: 'row', alignItems: 'center', gap: SPACE.md},
  grow: {flex: 1},
}));
