import {View, type ViewProps} from 'react-native';
import {getCardElevation, RADIUS, themed} from './theme';

/** The raised ground of whatever belongs together: a shadow sets it apart by day, a fine line at night. */
export const Card = ({style, ...rest}: ViewProps) => <View {...rest} style={[useStyles().card, style]} />;

const useStyles = themed((colors, isLight) => ({
  card: {
    overflow: 'hidden',
    borderWidth: isLight ? 0 : 1,
    borderColor: colors.hairline,
    borderRadius: RADIUS.lg,
    backgroundColor: colors.surface,
    ...getCardElevation(isLight),
  },
}));
