import {View} from 'react-native';
import {formatTimeOfDay} from '../../base/day-texts';
import type {BroadcastClaimer} from '../../model/broadcast/broadcast-session';
import {Avatar} from '../../ui/avatar';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {hapticSuccess} from '../../ui/haptics';
import {ChatIcon, CheckCircleIcon} from '../../ui/icons';
import {Tag} from '../../ui/tag';
import {SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';

interface ClaimerCardProps {
  claimer: BroadcastClaimer;
  isHandedOff: boolean;
  /** The driver has to give him the ride. */
  isNext: boolean;
  /** Of what he has said, or of the rides that he may mean. */
  lines?: number;
  /** The driver has something to give him. */
  hasHandoff: boolean;
  onHandOff: (claimer: BroadcastClaimer) => void;
}

/** Who has the customer. */
export function ClaimerCard({claimer, isHandedOff, isNext, lines = 2, hasHandoff, onHandOff}: ClaimerCardProps) {
  const styles = useStyles();
  const {senderName, groupName, text, timestampMs} = claimer;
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
        <Txt lines={lines} style={styles.grow}>
          “{text}”
        </Txt>
        {isHandedOff && <Tag tone="good" icon={CheckCircleIcon} label="Đã giao" />}
      </View>
      <Button
        look={isNext ? 'primary' : 'neutral'}
        icon={ChatIcon}
        label={
          isHandedOff
            ? 'Mở tin riêng / Gửi lại thủ công'
            : hasHandoff
              ? 'Giao cuốc thủ công qua tin riêng'
              : 'Nhắn riêng giao cuốc'
        }
        haptic={false}
        onPress={() => {
          hapticSuccess();
          onHandOff(claimer);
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
