/*
 * Picks the accepted ride to show as the current pickup and draws it as a compact strip with its
 * call, map and completion buttons. The hook sorts the accepted rides and remembers which one the
 * driver has switched to; its result goes into the strip as a prop, where the position button
 * steps on to the next ride. The strip measures its own width and drops icons when room is short.
 * Completing a ride goes through a question first, while calls and maps start at once.
 */
import {useState} from 'react';
import {useWindowDimensions, View} from 'react-native';
import {describeDeparture, nameDay} from '../../model/rides/departure';
import {sortByNearness} from '../../ride/one-car';
import type {RideCard} from '../../ride/ride-card';
import {resolveMatchHeadline} from '../../ride/ride-ends';
import {phoneOf} from '../../ride/ride-state';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {withHaptic} from '../../ui/haptics';
import {CheckCircleIcon, MapPinIcon, NavigationIcon, PhoneIcon} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {Fare} from './fare';
import type {RideActions} from './ride-actions';
import {formatPhone} from './ride-facts';

type Pickup = ReturnType<typeof usePickup>;

/** Whom the driver has in his car or picks up next. Another one that he looks at stays until the next pickup. */
export function usePickup(accepted: readonly RideCard[]) {
  const rides = sortByNearness(accepted, Date.now());
  const nearestId = rides[0]?.id;
  // The choice is stored together with the ride that was nearest when it was made, so that it can
  // lapse by itself once another ride comes first, without an effect to reset it.
  const [chosen, setChosen] = useState({id: '', nearestId});
  // A choice counts only while the same ride is still nearest. A chosen ride that has left the
  // list gives -1, which Math.max turns into 0, the nearest one.
  const index = Math.max(0, chosen.nearestId === nearestId ? rides.findIndex(({id}) => id === chosen.id) : 0);
  // Wraps around: with 3 rides, index 2 leads to (2 + 1) % 3 = 0. It stores the id and not the
  // index, so a new sorting does not swap the ride under the driver's eyes.
  const next = () => setChosen({id: rides[(index + 1) % rides.length]?.id ?? '', nearestId});
  // With nothing accepted the ride is undefined, so a caller must check it before drawing the
  // strip.
  return {ride: rides[index], next, position: `${index + 1}/${rides.length}`, isOneOfSeveral: rides.length > 1};
}

interface PickupStripProps {
  /**
   * Given apart from the pickup because here it must exist, while the hook's own ride may be
   * undefined.
   */
  ride: RideCard;
  pickup: Pickup;
  actions: RideActions;
  onOpen: (cardId: string) => void;
}

/** The ride that the driver is on his way to: whom to call, where to go. */
export function PickupStrip({ride, pickup, actions, onOpen}: PickupStripProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const {title} = resolveMatchHeadline(ride.match);
  const {segment} = ride.match;
  // Both the departure text and the day are worked out from when the message came, not from the
  // present moment.
  const {receivedAtMs} = ride.message;
  const departure = describeDeparture(segment, receivedAtMs);
  const when = departure && (
    <Txt kind="tag" tone="soft">
      {departure}
    </Txt>
  );
  // No day to name means that the departure text is short enough to stand under the fare;
  // otherwise it moves under the title, where there is more room.
  const isToday = nameDay(segment, receivedAtMs) === undefined;
  // Without a number the call button is left out, and the other two share the line between them.
  const phone = phoneOf(ride);
  // Nothing is measured before the first layout, so the strip starts as if it had endless room and
  // shows its icons until the real width is known.
  const [width, setWidth] = useState(Number.POSITIVE_INFINITY);
  // The limit grows with the system's font size: at a scale of 1.3 it is 390, so a strip 360 wide
  // is narrow there but not at a scale of 1.
  const isNarrow = width < 300 * useWindowDimensions().fontScale;
  const {dialPhoneNumber, onOpenFullRouteMaps} = actions.handlers;
  return (
    <Card onLayout={({nativeEvent}) => setWidth(nativeEvent.layout.width)} style={styles.strip}>
      <View style={styles.edge} />
      <View style={styles.line}>
        <Pressable
          role="button"
          aria-label={`Cuốc đang đón ${title}${ride.recalled ? ', đã thu hồi' : ''}`}
          onPress={withHaptic(() => onOpen(ride.id))}
          onLongPress={withHaptic(() => actions.openMaps(ride))}
          style={styles.ride}
        >
          {!isNarrow && <MapPinIcon size={20} color={colors.emerald} />}
          <View style={styles.title}>
            <Txt kind="route" lines={2}>
              {title}
            </Txt>
            {!isToday && when}
            {ride.recalled && (
              <Txt kind="tag" tone="bad">
                Đã thu hồi
              </Txt>
            )}
          </View>
          <View style={styles.figures}>
            <Fare trip={segment} kind="figure" />
            {isToday && when /* With a day it is too wide to stand here. */}
          </View>
        </Pressable>
        {pickup.isOneOfSeveral && (
          <Button
            label={pickup.position}
            aria-label="Chuyển cuốc đang đón"
            aria-valuetext={pickup.position}
            onPress={pickup.next}
            style={styles.cycle}
          />
        )}
      </View>
      <View style={[styles.line, isNarrow && styles.close]}>
        {phone && (
          <Button
            look="good"
            icon={isNarrow ? undefined : PhoneIcon}
            label="Gọi"
            aria-label={`Gọi khách ${formatPhone(phone)}`}
            onPress={() => dialPhoneNumber(phone)}
            style={styles.step}
          />
        )}
        <Button
          icon={isNarrow ? undefined : NavigationIcon}
          label="Bản đồ"
          aria-label={`Mở bản đồ ${title}`}
          onPress={() => actions.openMaps(ride)}
          onLongPress={withHaptic(() => onOpenFullRouteMaps(ride))}
          style={styles.step}
        />
        <Button
          look="good"
          icon={isNarrow ? undefined : CheckCircleIcon}
          label="Xong"
          aria-label="Hoàn thành cuốc đang đón"
          onPress={() => void actions.confirmCompleteRide(ride)}
          style={styles.step}
        />
      </View>
    </Card>
  );
}

/**
 * In the lower row, close comes after line and so narrows its gap. The edge is positioned
 * absolutely, so it takes no room from the rows.
 */
const useStyles = themed(colors => ({
  strip: {gap: SPACE.xs, padding: SPACE.sm},
  edge: {position: 'absolute', left: 0, top: 0, bottom: 0, width: 3, backgroundColor: colors.emerald},
  line: {flexDirection: 'row', gap: SPACE.sm},
  close: {gap: SPACE.xs},
  ride: {
    flex: 1,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.sm,
    paddingHorizontal: SPACE.xs,
  },
  title: {flex: 1},
  figures: {alignItems: 'flex-end'},
  cycle: {minHeight: 44, minWidth: 52, paddingHorizontal: SPACE.sm},
  step: {flex: 1, minHeight: 44, paddingHorizontal: SPACE.xs},
}));
