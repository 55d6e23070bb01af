import {View} from 'react-native';
import {isSchoolZone} from '../../core/traffic/zone-kinds';
import {SchoolIcon, VideoIcon} from '../../ui/icons';
import {RADIUS, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';

interface LimitSignProps {
  /** A speed, or what stands in its place. */
  text: string | number;
  size: number;
  /** Turned inside out: the car is too fast. */
  isLoud?: boolean;
}

/** As it stands beside the road, and of one size whatever the driver's text size is. */
export function LimitSign({text, size, isLoud = false}: LimitSignProps) {
  const styles = useStyles();
  const length = String(text).length;
  return (
    <View
      style={[
        styles.round,
        styles.sign,
        isLoud && styles.loud,
        {width: size, height: size, borderWidth: Math.max(2.5, size * 0.11)},
      ]}
    >
      <Txt
        kind="next"
        scale={(size / 64) * (length > 2 ? 0.74 : 0.94)}
        maxFontSizeMultiplier={1}
        lines={1}
        style={isLoud ? styles.loudText : styles.text}
      >
        {text}
      </Txt>
    </View>
  );
}

interface ZoneSignProps {
  zone: {kind: string; speedLimitKmh: number | null};
  size: number;
}

/** What the driver is warned of: told by its limit, its camera or its school. */
export function ZoneSign({zone, size}: ZoneSignProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  if (isSchoolZone(zone)) {
    return (
      <View style={[styles.round, styles.school, {width: size, height: size}]}>
        <SchoolIcon size={size * 0.56} color={colors.primaryCtaText} />
      </View>
    );
  }
  return (
    <View>
      <LimitSign text={zone.speedLimitKmh ?? '!'} size={size} />
      {zone.kind.endsWith('_camera') && (
        <View style={[styles.round, styles.camera, {width: size * 0.5, height: size * 0.5}]}>
          <VideoIcon size={size * 0.32} color={colors.white} />
        </View>
      )}
    </View>
  );
}

const useStyles = themed(colors => ({
  round: {alignItems: 'center', justifyContent: 'center', borderRadius: RADIUS.pill},
  sign: {borderColor: colors.signRed, backgroundColor: colors.white},
  loud: {borderColor: colors.white, backgroundColor: colors.signRed, boxShadow: `0 0 0 3px ${colors.signRed}`},
  text: {color: '#161513'},
  loudText: {color: colors.white},
  school: {backgroundColor: colors.gold},
  camera: {position: 'absolute', right: '-16%', bottom: '-10%', backgroundColor: '#161513'},
}));
