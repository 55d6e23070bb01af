import type {ReactNode, RefObject} from 'react';
import {type ScrollView, type StyleProp, useWindowDimensions, View, type ViewStyle} from 'react-native';
import {useIsLandscapeWide} from '../../ui/layout';
import {SPACE, themed} from '../../ui/theme';
import {VisibleScrollView} from '../../ui/visible-scroll-view';

interface TwoColumnsProps {
  work: ReactNode;
  list: ReactNode;
  /** Stays in view below the work. */
  footer: ReactNode;
  workRef?: RefObject<ScrollView | null> | undefined;
  listRef?: RefObject<ScrollView | null> | undefined;
}

/** The list below the work; in the car's holder left of it. */
export function TwoColumns({work, list, footer, workRef, listRef}: TwoColumnsProps) {
  const styles = useStyles();
  const foot = footer && (
    <View style={styles.footer}>
      <Column>{footer}</Column>
    </View>
  );
  const isWide = useIsLandscapeWide();
  if (isWide) {
    return (
      <View style={styles.columns}>
        <VisibleScrollView {...(listRef && {ref: listRef})} contentContainerStyle={styles.content}>
          {list}
        </VisibleScrollView>
        <View style={styles.half}>
          <VisibleScrollView {...(workRef && {ref: workRef})} contentContainerStyle={styles.content}>
            {work}
          </VisibleScrollView>
          {foot}
        </View>
      </View>
    );
  }
  return (
    <>
      <Column style={styles.half}>
        <VisibleScrollView
          ref={view => {
            for (const ref of [workRef, listRef]) if (ref) ref.current = view;
          }}
          contentContainerStyle={styles.content}
        >
          {work}
          {list}
        </VisibleScrollView>
      </Column>
      {foot}
    </>
  );
}

/** On a tablet no line gets longer than one can read. */
export function Column({style, children}: {style?: StyleProp<ViewStyle>; children: ReactNode}) {
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const isBroad = useWindowDimensions().width >= 680 && !isWide;
  return <View style={[isBroad && styles.broad, style]}>{children}</View>;
}

const useStyles = themed(colors => ({
  columns: {flex: 1, flexDirection: 'row'},
  half: {flex: 1, minHeight: 0},
  broad: {width: '100%', maxWidth: 680, alignSelf: 'center'},
  content: {flexGrow: 1, padding: SPACE.lg, paddingBottom: 0},
  footer: {
    paddingVertical: SPACE.sm,
    paddingHorizontal: SPACE.lg,
    borderTopWidth: 1,
    borderColor: colors.hairline,
    backgroundColor: colors.surface,
  },
}));
