/*
 * Shows one zone as a list row: its sign, its name with tags, a description, and the distance with
 * the time to get there. The wording comes from the text helpers, which also decide whether the
 * row gets buttons for a vote. The row remembers no vote itself. It passes the zone's id and the
 * choice up, and gets the vote and the waiting state back as props.
 */
import {StyleSheet, View} from 'react-native';
import {finite} from '../../base/guards';
import type {NearbyRoadgraphZone} from '../../core/geo/nearby-zones';
import {isSchoolZone} from '../../core/traffic/zone-kinds';
import {Button} from '../../ui/button';
import {CheckCircleIcon, CloseIcon} from '../../ui/icons';
import {SPACE} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {ZoneSign} from './limit-sign';
import type {ZoneVote} from './props';
import {canVoteOn, describeEta, describeZone, formatDistance, nameZone} from './zone-texts';

interface ZoneRowProps {
  zone: NearbyRoadgraphZone;
  /**
   * Undefined until this driver has voted. From then on it tells which of the two buttons stands
   * out.
   */
  vote: ZoneVote | undefined;
  isVoting: boolean;
  onVote: (zoneId: string, vote: ZoneVote) => void;
}

/** One of the zones around the car. */
export function ZoneRow({zone, vote, isVoting, onVote}: ZoneRowProps) {
  // Only a clear false counts as behind. A zone for which this is not known is shown as ahead and
  // not dimmed.
  const isBehind = zone.isAhead === false;
  // Undefined when no useful time can be told, and then the distance stands alone.
  const eta = describeEta(zone);
  return (
    <View role="listitem" style={isBehind && styles.passed}>
      <View style={styles.row}>
        <View aria-hidden style={styles.badge}>
          <ZoneSign zone={zone} size={40} />
        </View>
        <View style={styles.texts}>
          <View style={styles.line}>
            <Txt kind="label" lines={1} style={styles.name}>
              {nameZone(zone)}
            </Txt>
            {isSchoolZone(zone) && (
              <Txt kind="tag" tone="accent">
                Trường học
              </Txt>
            )}
            <Txt kind="tag" tone={isBehind ? 'quiet' : 'good'}>
              {isBehind ? 'Sau' : '↑ Trước'}
            </Txt>
          </View>
          <Txt kind="note" tone="soft" lines={1}>
            {describeZone(zone)}
          </Txt>
        </View>
        <View style={styles.figures}>
          <Txt kind="figure">{formatDistance(zone.distanceM)}</Txt>
          {eta && (
            <Txt kind="note" tone="soft">
              {eta}
            </Txt>
          )}
        </View>
      </View>
      {canVoteOn(zone) && <Votes zone={zone} vote={vote} isVoting={isVoting} onVote={onVote} />}
    </View>
  );
}

function Votes({zone, vote, isVoting, onVote}: ZoneRowProps) {
  // A missing count is taken as 0, and the button then shows its words without a number. With 3 it
  // reads "Vẫn còn (3)".
  const count = finite(zone.confirmedCount) ?? 0;
  // Before a vote both buttons look normal. After 'confirm' that one stands at 0.85 and the other
  // at 0.45. While the first vote is still on its way there is no choice to mark, so both are at
  // 0.45.
  const look = (own: ZoneVote) => [styles.vote, (vote || isVoting) && {opacity: vote === own ? 0.85 : 0.45}];
  // Locks both buttons from the press onwards, so one zone cannot be voted on twice from this row.
  const isDone = Boolean(vote) || isVoting;
  return (
    <View style={styles.votes}>
      <Button
        small
        icon={CheckCircleIcon}
        label={count > 0 ? `Vẫn còn (${count})` : 'Vẫn còn'}
        disabled={isDone}
        onPress={() => onVote(zone.id, 'confirm')}
        style={look('confirm')}
      />
      <Button
        small
        icon={CloseIcon}
        label="Đã hết"
        disabled={isDone}
        onPress={() => onVote(zone.id, 'dismiss')}
        style={look('dismiss')}
      />
    </View>
  );
}

/**
 * The name may shrink, so a long one is cut before it pushes the tags out of the row.
 */
const styles = StyleSheet.create({
  row: {flexDirection: 'row', alignItems: 'center', gap: SPACE.md, paddingVertical: SPACE.sm},
  passed: {opacity: 0.62},
  badge: {width: 40, alignItems: 'center'},
  texts: {flex: 1},
  line: {flexDirection: 'row', alignItems: 'baseline', gap: SPACE.sm},
  name: {flexShrink: 1},
  figures: {alignItems: 'flex-end'},
  votes: {flexDirection: 'row', gap: SPACE.sm, paddingLeft: 52, paddingBottom: SPACE.sm},
  vote: {flex: 1},
});
