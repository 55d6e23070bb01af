/*
 * Shows in a small badge how a pickup lies to the driven road, in amber where something about it
 * is doubtful and in emerald otherwise. One text decides both: if describeDoubt returns one, it
 * takes the place of the plain pickup line and switches the colours. Both texts are put together
 * from the same evaluation, so they name the place and the distance in the same way.
 */
import {View} from 'react-native';
import type {CorridorTripEvaluation} from '../../core/geo/corridor-trip';
import {RouteIcon} from '../../ui/icons';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {joinFacts} from './ride-facts';

/** Where the pickup lies on the road that the driver is driving. */
export function CorridorBadge({trip}: {trip: CorridorTripEvaluation}) {
  const {colors} = useTheme();
  const styles = useStyles();
  const doubt = describeDoubt(trip);
  return (
    <View style={[styles.badge, doubt !== undefined && styles.doubtful]}>
      <RouteIcon size={16} color={doubt ? colors.amber : colors.emerald} />
      <Txt kind="note" tone={doubt ? 'warning' : 'good'} lines={2} style={styles.text}>
        {doubt ?? describePickup(trip)}
      </Txt>
    </View>
  );
}

/**
 * The first case that fits wins, so an unknown location or a passed pickup hides the milder doubts
 * about its name. Undefined means no doubt, and the badge then stays emerald.
 */
function describeDoubt(trip: CorridorTripEvaluation): string | undefined {
  const {status, distanceAheadKm: km, multiProvinceDuplicate, disambiguationAmbiguous, matchConfidence} = trip;
  const pickup = nameOfPickup(trip) ?? 'chưa rõ tỉnh';
  if (status === 'UNKNOWN_LOCATION') return `Chưa rõ tọa độ${CHECK}`;
  // A passed pickup has a negative distance: -3 reads "3 km phía sau xe". The test on km keeps an
  // undefined one from being printed as NaN.
  if (status === 'REJECTED_PASSED') return joinFacts(`Đã qua điểm đón: ${pickup}`, km && `${-km} km phía sau xe`);
  if (multiProvinceDuplicate) return joinFacts(`Trùng tên nhiều tỉnh: ${pickup}`, describeAhead(trip)) + CHECK;
  if (disambiguationAmbiguous) return `Trùng tên: ${pickup}${CHECK}`;
  // A weak match still shows the whole pickup line, with the request to check added at its end.
  return matchConfidence === 'low' ? describePickup(trip) + CHECK : undefined;
}

const CHECK = ' — kiểm tra trước khi nhận';

/**
 * 4 km ahead with 6 minutes to go reads "Trước mặt 4 km (~6p)". A known detour takes precedence
 * over the sideways distance, even a detour of 0, as it is compared with undefined. The sideways
 * distance is left out up to and including 0.5 km.
 */
function describePickup(trip: CorridorTripEvaluation): string {
  const {etaToPickupMinutes, roadDetourKm, pickupLateralKm = 0} = trip;
  const pickup = nameOfPickup(trip);
  const ahead = describeAhead(trip);
  return joinFacts(
    pickup && `Đón: ${pickup}`,
    ahead && etaToPickupMinutes ? `${ahead} (~${etaToPickupMinutes}p)` : ahead,
    roadDetourKm !== undefined
      ? `Vòng +${roadDetourKm} km`
      : pickupLateralKm > 0.5
        ? `Lệch ${pickupLateralKm} km`
        : undefined,
  );
}

/**
 * The matched name comes first, and the full name of the place stands in where that is null or
 * undefined.
 */
const nameOfPickup = ({matchedPickupDisplay, pickupPlace}: CorridorTripEvaluation) =>
  matchedPickupDisplay ?? pickupPlace?.fullName;

/** Where the car is lost, nobody knows. */
const describeAhead = ({distanceAheadKm: km}: CorridorTripEvaluation) =>
  km === undefined ? undefined : km < 0 ? `Gần xe ${-km} km` : `Trước mặt ${km} km`;

const useStyles = themed(colors => ({
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 6,
    paddingVertical: 4,
    paddingHorizontal: SPACE.sm + 2,
    borderRadius: RADIUS.sm,
    backgroundColor: colors.emeraldSoft,
  },
  doubtful: {backgroundColor: colors.amberSoft},
  text: {flexShrink: 1, fontVariant: ['tabular-nums']},
}));
