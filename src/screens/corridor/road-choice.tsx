/*
 * Draws the roads found between two places in one of three ways: a waiting line while there is
 * none yet, a one-line summary of a single road, or a radio group when there is a choice. It keeps
 * no state of its own. The list, the chosen road and the loading flag come in as props, and a tap
 * goes back out through onChoose.
 */
import {ActivityIndicator, StyleSheet, View} from 'react-native';
import type {RouteCorridor} from '../../core/geo/corridor-geometry';
import {hapticLight} from '../../ui/haptics';
import {ListRow} from '../../ui/list-row';
import {SPACE, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {Roads} from './use-roads';

interface RoadChoiceProps extends Roads {
  onChoose: (road: RouteCorridor) => void;
}

/** The roads to choose from; of a single one only what it is like. */
export function RoadChoice({routes, chosen, isLoading, onChoose}: RoadChoiceProps) {
  const {colors} = useTheme();
  const [road, other] = routes;
  if (!road) {
    if (!isLoading) return null;
    return (
      <View role="status" style={styles.line}>
        <ActivityIndicator aria-hidden size={20} color={colors.gold} />
        <Txt kind="note" tone="soft" style={styles.text}>
          Đang tải gợi ý lộ trình thực tế...
        </Txt>
      </View>
    );
  }
  // Loading is not looked at from here on, so roads already found stay on the screen while newer
  // ones are fetched.
  if (!other) {
    if (road.source === 'offline-straight') return null;
    return (
      <View style={styles.line}>
        <Txt kind="tag" tone="soft" style={styles.text}>
          {[`${road.totalKm} km`, describeDuration(road), road.viaSummary].filter(Boolean).join(' · ')}
        </Txt>
      </View>
    );
  }
  // The chosen road is recognised by identity: `chosen` has to be the very object in `routes`, not
  // a copy with the same id.
  return (
    <View>
      <Txt kind="tag" tone="soft" aria-hidden style={styles.label}>
        {TITLE}
      </Txt>
      <View role="radiogroup" aria-label={TITLE}>
        {routes.map((route, index) => {
          // Empty for an unknown duration, and the brackets in the title then fall away with it.
          const duration = describeDuration(route);
          return (
            <ListRow
              key={route.id}
              title={`Tuyến ${index + 1} · ${route.totalKm} km${duration && ` (${duration})`}`}
              line={route.viaSummary ?? (index === 0 ? 'Tuyến nhanh nhất' : 'Tuyến thay thế')}
              chosen={route === chosen}
              onPress={() => {
                hapticLight();
                onChoose(route);
              }}
            />
          );
        })}
      </View>
    </View>
  );
}

const TITLE = 'Chọn trục đường bạn định đi';

/** "~45p", "~1h", "~2h05p". */
export function describeDuration({estimatedDurationMin}: Pick<RouteCorridor, 'estimatedDurationMin'>): string {
  // Rounded before it is split: 59.6 becomes 60 and reads "~1h", not "~60p".
  const minutes = Math.round(estimatedDurationMin ?? 0);
  // Written as a negation so that NaN ends here too, along with zero and negative numbers.
  if (!(minutes > 0)) return '';
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  if (hours === 0) return `~${rest}p`;
  return rest === 0 ? `~${hours}h` : `~${hours}h${String(rest).padStart(2, '0')}p`;
}

const styles = StyleSheet.create({
  line: {minHeight: 24, flexDirection: 'row', alignItems: 'center', gap: SPACE.sm, paddingHorizontal: SPACE.lg},
  text: {flex: 1},
  label: {paddingHorizontal: SPACE.lg, paddingBottom: SPACE.xs},
});
