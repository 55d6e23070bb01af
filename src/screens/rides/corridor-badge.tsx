import {View} from 'react-native';
import type {CorridorTripEvaluation} from '../../core/geo/corridor-trip';
import {RouteIcon} from '../../ui/icons';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';

/** Where the pickup lies on the road that the driver is driving. */
export function CorridorBadge({trip}: {trip: CorridorTripEvaluation}) {
  const {colors} = useTheme();
  const styles = useStyles();
  const doubt = describeDoubt(trip);
  return (
    <View style={[styles.badge, doubt !== undefined && styles.doubtful]}>
      <RouteIcon size={16} color={doubt ? colors.amber : colors.emerald} />
      <Txt kind="note" tone={doubt ? 'warning' : 'good'} lines={2} style={styles.text}>
        {doubt ? `${doubt} — kiểm tra trước khi nhận` : describePickup(trip)}
      </Txt>
    </View>
  );
}

function describeDoubt(trip: CorridorTripEvaluation): string | undefined {
  const pickup = nameOfPickup(trip) ?? 'chưa rõ tỉnh';
  if (trip.status === 'UNKNOWN_LOCATION') return 'Chưa rõ tọa độ';
  if (trip.multiProvinceDuplicate) return `Trùng tên nhiều tỉnh: ${pickup} · ${describeAhead(trip)}`;
  if (trip.disambiguationAmbiguous || trip.matchConfidence === 'low') return `Trùng tên: ${pickup}`;
  return undefined;
}

function describePickup(trip: CorridorTripEvaluation): string {
  const {etaToPickupMinutes, roadDetourKm, pickupLateralKm = 0} = trip;
  const pickup = nameOfPickup(trip);
  return [
    pickup && `Đón: ${pickup} · `,
    describeAhead(trip),
    etaToPickupMinutes && ` (~${etaToPickupMinutes}p)`,
    roadDetourKm !== undefined
      ? ` · Vòng +${roadDetourKm} km`
      : pickupLateralKm > 0.5 && ` · Lệch ${pickupLateralKm} km`,
  ]
    .filter(Boolean)
    .join('');
}

const nameOfPickup = ({matchedPickupDisplay, pickupPlace}: CorridorTripEvaluation) =>
  matchedPickupDisplay ?? pickupPlace?.fullName;

const describeAhead = ({distanceAheadKm = 0}: CorridorTripEvaluation) =>
  distanceAheadKm < 0 ? `Gần xe ${-distanceAheadKm} km` : `Trước mặt ${distanceAheadKm} km`;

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
