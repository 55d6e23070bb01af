/*
 * Shows the category chips and up to twelve zones to vote on. The zones arrive already filtered: a
 * chip only sends a new filter up, and the list changes when new props come down. A vote runs from
 * ZoneRow through useZoneVotes and sendVote to the handler, and its outcome goes to onTold as
 * finished text. The vote itself is not stored here; the row learns of it from the votes map.
 */
import {useMemo, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import type {NearbyRoadgraphZone} from '../../core/geo/nearby-zones';
import type {MapCategoryFilter} from '../../core/traffic/zone-kinds';
import {toMapCategoryFilter} from '../../core/traffic/zone-kinds';
import {Button} from '../../ui/button';
import {Chip} from '../../ui/chip';
import {hapticSuccess, withHaptic} from '../../ui/haptics';
import {NavigateIcon, SettingsGearIcon} from '../../ui/icons';
import {SPACE} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {START_HINT} from './map-area';
import type {DrivingMapProps, FeedbackTone, ZoneVote} from './props';
import {ZoneRow} from './zone-row';

interface MapDetailsProps extends DrivingMapProps {
  /** There is room for them on the buttons. */
  hasIcons: boolean;
  onOpenSettings: () => void;
  /**
   * Called once for each vote that was sent, whether it was taken or not.
   */
  onTold: (text: string, tone: FeedbackTone) => void;
}

/**
 * With 30 zones the heading tells both numbers, 12 and 30; with 12 or fewer it tells just the
 * count.
 */
const MAX_ROWS = 12;

/** Which zones are shown, and the nearest of them in words. */
export function MapDetails(props: MapDetailsProps) {
  const {nearbyZones, shownZones, votes, trafficSettings, handlers, hasIcons, onOpenSettings, onTold} = props;
  const {votingId, handleVoteZone} = useZoneVotes(props.votes, handlers.onVoteZone, onTold);
  // Each chip sends back a whole copy with its own key flipped, so the other categories keep their
  // setting.
  const filter = toMapCategoryFilter(trafficSettings.mapCategories);
  const count = shownZones.length;
  // Sorted anew only when the parent passes another array.
  const nearest = useMemo(() => pickNearest(shownZones), [shownZones]);
  return (
    <View style={styles.details}>
      <View style={styles.row}>
        <Button
          icon={hasIcons ? SettingsGearIcon : undefined}
          label="Cài đặt cảnh báo"
          onPress={onOpenSettings}
          style={styles.settings}
        />
        <Button
          icon={hasIcons ? NavigateIcon : undefined}
          label="Google Maps"
          onPress={handlers.onOpenExternalMaps}
          style={styles.maps}
        />
      </View>
      <View style={styles.chips}>
        {CATEGORIES.map(({key, label}) => (
          <Chip
            key={key}
            kind="many"
            label={label}
            chosen={filter[key]}
            onPress={withHaptic(() => handlers.onChangeCategoryFilter({...filter, [key]: !filter[key]}))}
            style={styles.chip}
          />
        ))}
      </View>
      <Txt kind="label" role="heading">
        {count > MAX_ROWS ? `Quanh bạn (${MAX_ROWS} gần nhất / ${count})` : `Quanh bạn (${count})`}
      </Txt>
      {count === 0 && (
        <Txt kind="note" tone="soft">
          {nearbyZones.length > 0 ? 'Đang ẩn nhóm cảnh báo này — chạm các mục lọc phía trên để hiện lại.' : START_HINT}
        </Txt>
      )}
      <View role="list">
        {nearest.map(zone => (
          <ZoneRow
            key={zone.id}
            zone={zone}
            vote={votes.get(zone.id)}
            isVoting={zone.id === votingId}
            onVote={handleVoteZone}
          />
        ))}
      </View>
    </View>
  );
}

/** In their order, with those behind the car: only who has passed a zone knows whether it is still there. */
function pickNearest(zones: readonly NearbyRoadgraphZone[]) {
  // Sorting works on a copy, since sort changes its array in place and this one belongs to the
  // parent. The set then only marks who is near enough, and the filter keeps the given order: with
  // room for two, distances of 300, 500 and 100 come out as 300, 100.
  const nearest = new Set([...zones].sort((a, b) => a.distanceM - b.distanceM).slice(0, MAX_ROWS));
  return zones.filter(zone => nearest.has(zone));
}

/** One vote for each zone; several zones may wait for their answers at once. */
function useZoneVotes(
  votes: DrivingMapProps['votes'],
  onVoteZone: DrivingMapProps['handlers']['onVoteZone'],
  onTold: MapDetailsProps['onTold'],
) {
  // Only the latest zone voted on, for the row's waiting look. What blocks a second vote is
  // inFlight.
  const [votingId, setVotingId] = useState<string | null>(null);
  // A ref changes at once, while state waits for the next drawing; a quick second tap would slip
  // through a state.
  const inFlight = useRef(new Set<string>());

  async function handleVoteZone(zoneId: string, vote: ZoneVote) {
    // A zone with a vote, or with one on its way, is passed over without a word.
    if (votes.has(zoneId) || inFlight.current.has(zoneId)) return;
    inFlight.current.add(zoneId);
    setVotingId(zoneId);
    // sendVote turns a failed call into a result, so the zone is released below and can be voted
    // on again.
    const {isTaken, text} = await sendVote(zoneId, vote, onVoteZone);
    inFlight.current.delete(zoneId);
    // Vote on A, then on B: the answer for A must not end the waiting look of B, so only the
    // zone's own id is cleared.
    setVotingId(current => (current === zoneId ? null : current));
    if (isTaken) hapticSuccess();
    onTold(text, isTaken ? 'good' : 'bad');
  }
  return {votingId, handleVoteZone: (zoneId: string, vote: ZoneVote) => void handleVoteZone(zoneId, vote)};
}

async function sendVote(zoneId: string, vote: ZoneVote, onVoteZone: DrivingMapProps['handlers']['onVoteZone']) {
  try {
    const {ok, message} = await onVoteZone(zoneId, vote);
    // The fallback is chosen by ok, but a message that is not blank goes before it, for a taken
    // vote as well.
    const text = ok ? THANKS[vote] : NOT_SENT;
    return {isTaken: ok, text: message?.trim() ? toDriverFriendlyErrorVi(message, text) : text};
  } catch (error) {
    // A rejected promise ends up here too, because the call is awaited inside the try.
    return {isTaken: false, text: toDriverFriendlyErrorVi(error, NOT_SENT)};
  }
}

/**
 * The keys are the values of ZoneVote; a new kind of vote needs its text here.
 */
const THANKS = {
  confirm: '✓ Đã xác nhận điểm cảnh báo vẫn còn.',
  dismiss: '✓ Đã báo điểm cảnh báo đã hết.',
};
const NOT_SENT = 'Chưa gửi được phản hồi điểm cảnh báo, vui lòng thử lại.';

/**
 * The chips stand in this order.
 */
const CATEGORIES: {key: keyof MapCategoryFilter; label: string}[] = [
  {key: 'cameras', label: 'Camera'},
  {key: 'speedLimits', label: 'Tốc độ'},
  {key: 'tolls', label: 'Trạm thu phí'},
  {key: 'community', label: 'Cộng đồng'},
];

/**
 * Chips of 45% fit two in a row, since three would need 135%; flexGrow fills what is left.
 */
const styles = StyleSheet.create({
  details: {gap: SPACE.md},
  row: {flexDirection: 'row', gap: SPACE.sm},
  settings: {flexGrow: 1, flexShrink: 1},
  maps: {flexGrow: 1, flexShrink: 1},
  chips: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
  chip: {flexGrow: 1, width: '45%'},
});
