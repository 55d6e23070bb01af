/*
 * Shows one accepted ride as a bar: where it goes, when, for how much, and buttons to call and to
 * finish. It keeps no state of its own. Whatever is pressed goes to the handlers from the props,
 * and the bar changes once other rides come in through them. Without a ride, or without a title
 * for it, nothing is shown.
 */
import {View} from 'react-native';
import {formatVndCompact} from '../../base/figures';
import {describeDeparture, nameDay} from '../../model/rides/departure';
import {sortByNearness} from '../../ride/one-car';
import {resolveMatchHeadline} from '../../ride/ride-ends';
import {phoneOf} from '../../ride/ride-state';
import {Button} from '../../ui/button';
import {withHaptic} from '../../ui/haptics';
import {CheckCircleIcon, MapPinIcon, PhoneIcon} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {DrivingMapProps} from './props';

/** The customer that the driver is on his way to, or has in his car. */
export function TripBar({activeAcceptedRides, handlers}: DrivingMapProps) {
  // Both hooks stand before the early return, since React needs the same hooks in the same order
  // at each render.
  const {colors} = useTheme();
  const styles = useStyles();
  // Just the first after sorting counts. An empty list gives undefined here, which leaves the
  // title empty too and ends in null below.
  const [ride] = sortByNearness(activeAcceptedRides, Date.now());
  const title = ride && resolveMatchHeadline(ride.match).title;
  if (!title) return null;
  const {segment} = ride.match;
  // The day and the departure are told from the moment the message came in, not from now, because
  // words in it such as "tomorrow" belong to that moment.
  const {receivedAtMs} = ride.message;
  // Without a number the call button is left out, and the other one takes the whole row.
  const phone = phoneOf(ride);
  return (
    <View key={ride.id} style={styles.bar}>
      <Pressable
        role="button"
        aria-label={`Mở bản đồ ${title}`}
        onPress={withHaptic(() => handlers.onOpenMaps(ride))}
        style={({pressed}) => [styles.route, pressed && styles.pressed]}
      >
        <MapPinIcon size={20} color={colors.emerald} />
        <View style={styles.title}>
          <Txt kind="route" lines={2}>
            {title}
          </Txt>
          {nameDay(segment, receivedAtMs) && (
            <Txt kind="tag" tone="soft">
              {describeDeparture(segment, receivedAtMs)}
            </Txt>
          )}
        </View>
        {segment.priceVnd ? (
          <Txt kind="price" tone="fare">
            {formatVndCompact(segment.priceVnd)}
          </Txt>
        ) : null}
      </Pressable>
      <View style={styles.buttons}>
        {phone && (
          <Button
            small
            look="good"
            icon={PhoneIcon}
            label="Gọi"
            onPress={() => handlers.onCallPhone(phone)}
            style={styles.button}
          />
        )}
        <Button
          small
          look="good"
          icon={CheckCircleIcon}
          label="Xong"
          onPress={() => handlers.onCompleteRide(ride)}
          style={styles.button}
        />
      </View>
    </View>
  );
}

const useStyles = themed(colors => ({
  bar: {gap: SPACE.xs},
  route: {minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACE.sm, borderRadius: 10},
  pressed: {backgroundColor: colors.surfacePressed},
  title: {flex: 1},
  buttons: {flexDirection: 'row', gap: SPACE.sm},
  button: {flex: 1},
}));
