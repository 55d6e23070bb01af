import {memo, type ReactNode} from 'react';
import {View} from 'react-native';
import {useIsLandscapeWide} from './layout';
import {SPACE, themed} from './theme';
import {OverlayToastBanner} from './toast';
import {Txt} from './txt';

interface TabScreenHeaderProps {
  title: string;
  /** Right behind the title, such as a status dot. */
  titleSuffix?: ReactNode;
  subtitle?: ReactNode;
  right?: ReactNode;
}

/** The bar at the top of each main tab. When it gets narrow, the title gives way to what stands at the right. */
export const TabScreenHeader = memo(function TabScreenHeader({
  title,
  titleSuffix,
  subtitle,
  right,
}: TabScreenHeaderProps) {
  const styles = useStyles();
  const hasRoom = useIsLandscapeWide() || right === undefined;
  const texts = (
    <>
      <View style={styles.titleLine}>
        <Txt kind="title" role="heading" lines={1} adjustsFontSizeToFit minimumFontScale={0.86} style={styles.title}>
          {title}
        </Txt>
        {titleSuffix}
      </View>
      {typeof subtitle === 'string' ? (
        <Txt kind="note" tone="soft" lines={1}>
          {subtitle}
        </Txt>
      ) : (
        subtitle
      )}
    </>
  );
  return (
    <View style={styles.bar}>
      {/* Where no buttons take its width, a toast stands here and leaves the list below as it is. */}
      <View style={styles.texts}>{hasRoom ? <OverlayToastBanner insidePane>{texts}</OverlayToastBanner> : texts}</View>
      {right !== undefined && <View style={styles.right}>{right}</View>}
    </View>
  );
});

const useStyles = themed(colors => ({
  bar: {
    zIndex: 1,
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.sm,
    paddingVertical: 4,
    paddingHorizontal: SPACE.lg,
    borderBottomWidth: 1,
    borderColor: colors.hairline,
  },
  texts: {flex: 1},
  titleLine: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  title: {flexShrink: 1},
  right: {flexShrink: 0, flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
}));
