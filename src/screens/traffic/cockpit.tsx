/*
 * Draws the bar above the map: the speed with its tolerance, the limit sign, the next zone, and on
 * wide screens the HUD button. The lead zone and the verdict on speeding come ready from the
 * owner; here they are turned into colours, texts and a pulse. What is shown depends on the state
 * of the GPS, so that an old limit or zone does not stand there once it is switched off.
 */
import {useEffect, useState} from 'react';
import {Animated, View} from 'react-native';
import type {NearbyRoadgraphZone} from '../../core/geo/nearby-zones';
import {isSchoolZone} from '../../core/traffic/zone-kinds';
import {SchoolIcon} from '../../ui/icons';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {HudButton} from './hud-button';
import {LimitSign} from './limit-sign';
import type {DrivingMapProps} from './props';
import {formatDistance, nameZone, pointAhead} from './zone-texts';

/**
 * The owner works out these values once and shares them with the rest of the screen. An undefined
 * zone means that none leads.
 */
interface CockpitProps extends DrivingMapProps {
  leadZone: NearbyRoadgraphZone | undefined;
  isTooFast: boolean;
  isWide: boolean;
  isNarrow: boolean;
}

/** Read in half a second: how fast, how fast one may, what comes next. */
export function Cockpit({leadZone, isTooFast, isWide, isNarrow, ...props}: CockpitProps) {
  const {gpsRunning, gpsStale, speedKmh, speedLimitKmh, trafficSettings} = props;
  const styles = useStyles();
  const toleranceKmh = trafficSettings.overspeedToleranceKmh;
  // Governs the tone alone: with a stale position the last speed stays readable but turns soft,
  // and with the GPS off a 0 takes its place.
  const isKnown = gpsRunning && !gpsStale && props.car !== null;
  // A limit left over from the last drive is dropped with the GPS off; the sign then shows dashes,
  // and its spoken label says that the limit is unknown.
  const limit = gpsRunning ? speedLimitKmh : null;
  return (
    <View style={[styles.cockpit, isNarrow && styles.narrow]}>
      <View style={[styles.speed, isTooFast && styles.tooFast]}>
        <Txt kind="speed" tone={isKnown ? 'fare' : 'soft'} maxFontSizeMultiplier={1} style={isTooFast && styles.onRed}>
          {gpsRunning ? Math.round(speedKmh) : 0}
        </Txt>
        <View>
          <Txt kind="note" tone="soft" maxFontSizeMultiplier={1} style={isTooFast && styles.onRed}>
            km/h
          </Txt>
          {toleranceKmh > 0 && (
            <Txt kind="tag" tone="accent" maxFontSizeMultiplier={1} style={isTooFast && styles.onRed}>
              {`+${toleranceKmh}`}
            </Txt>
          )}
        </View>
      </View>
      <Pulse isOn={isTooFast}>
        <View role="img" aria-label={limit === null ? 'Chưa rõ giới hạn tốc độ' : `Giới hạn ${limit} km/h`}>
          <LimitSign text={limit ?? '--'} size={64} isLoud={isTooFast} />
        </View>
      </Pulse>
      <View style={styles.next}>{gpsRunning && props.car && <NextZone zone={leadZone} isWide={isWide} />}</View>
      {isWide && <HudButton {...props} />}
    </View>
  );
}

/**
 * Rendered just while the GPS runs and the car has a position, so a missing zone does not stand
 * for a missing position; in that case the space stays empty.
 */
function NextZone({zone, isWide}: {zone: NearbyRoadgraphZone | undefined; isWide: boolean}) {
  const {colors} = useTheme();
  const styles = useStyles();
  if (!zone) {
    return (
      <Txt kind="next" tone="good" maxFontSizeMultiplier={1}>
        An toàn
      </Txt>
    );
  }
  const isSchool = isSchoolZone(zone);
  // The two parts are joined without a space, so any gap between them has to come with the first.
  // The same text is shown and spoken.
  const where = `${pointAhead(zone)}${formatDistance(zone.distanceM)}`;
  const name = nameZone(zone);
  return (
    <View role="img" aria-label={`${where} • ${name}`}>
      <View style={styles.line}>
        {isSchool && <SchoolIcon size={24} color={colors.gold} />}
        <Txt kind="next" tone={isSchool ? 'accent' : 'plain'} lines={1} maxFontSizeMultiplier={1}>
          {where}
        </Txt>
      </View>
      <Txt
        kind="label"
        tone={isSchool ? 'accent' : 'plain'}
        lines={isWide ? 1 : 2}
        maxFontSizeMultiplier={1}
        style={styles.name}
      >
        {name}
      </Txt>
    </View>
  );
}

/** Seen from the corner of the eye. */
function Pulse({isOn, children}: {isOn: boolean; children: React.ReactNode}) {
  // Created once and kept: a new value on each render would cut the running animation off from the
  // view.
  const [scale] = useState(() => new Animated.Value(1));
  useEffect(() => {
    if (!isOn) return;
    // One way takes 380 ms, so a full beat from 1 to 1.08 and back lasts 760 ms.
    const to = (toValue: number) => Animated.timing(scale, {toValue, duration: 380, useNativeDriver: true});
    const loop = Animated.loop(Animated.sequence([to(1.08), to(1)]));
    loop.start();
    // Stopping leaves the scale wherever the beat was, perhaps at 1.05, so it is set back to 1 by
    // hand.
    return () => {
      loop.stop();
      scale.setValue(1);
    };
  }, [isOn, scale]);
  // The wrapper is there whether it beats or not, so the sign inside is not mounted anew when the
  // driver gets too fast.
  return <Animated.View style={{transform: [{scale}]}}>{children}</Animated.View>;
}

/**
 * The bar has a fixed height, which is why its texts do not grow with the phone's font size. At
 * the top of its beat the sign of 64 measures about 69 and still fits into the 92.
 */
const useStyles = themed(colors => ({
  cockpit: {
    height: 92,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: SPACE.md,
    borderBottomWidth: 1,
    borderColor: colors.hairline,
  },
  narrow: {gap: 6, paddingHorizontal: SPACE.sm},
  speed: {flexDirection: 'row', alignItems: 'center', gap: 4, paddingHorizontal: 6, borderRadius: RADIUS.sm},
  tooFast: {backgroundColor: colors.signRed},
  onRed: {color: colors.white},
  next: {flex: 1},
  line: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  name: {lineHeight: 20},
}));
