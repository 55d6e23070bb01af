import {useReducer} from 'react';
import {Image, View} from 'react-native';
import {RADIUS, themed} from './theme';
import {Txt} from './txt';

interface AvatarProps {
  name: string;
  url?: string | null | undefined;
  size?: number;
  /** In place of the initials of a name that has none. */
  whenEmpty?: string;
}

/** Stands beside the name that it belongs to, so it is not read aloud. */
export function Avatar({name, url, size = 44, whenEmpty}: AvatarProps) {
  const styles = useStyles();
  const [, redraw] = useReducer((times: number) => times + 1, 0);
  const address = isValidAvatarUrl(url) && url.trim();
  const round = {width: size, height: size};
  if (address && !hasFailed(address))
    return (
      <Image
        aria-hidden
        source={{uri: address}}
        onError={() => {
          failedAtMs.set(address, Date.now());
          redraw();
        }}
        style={[styles.circle, round]}
      />
    );
  return (
    <View aria-hidden style={[styles.circle, round]}>
      <Txt kind={size < 40 ? 'tag' : size < 60 ? 'label' : 'title'}>{getInitials(name, whenEmpty)}</Txt>
    </View>
  );
}

/** Lists draw their rows again and again: an address that failed rests for a while, as the phone may only be offline. */
const hasFailed = (address: string) => Date.now() - (failedAtMs.get(address) ?? -Infinity) < RETRY_MS;

const failedAtMs = new Map<string, number>();
const RETRY_MS = 5 * 60_000;

export const isValidAvatarUrl = (value: unknown): value is string =>
  typeof value === 'string' && /^\s*https?:\/\//i.test(value);

/** Of the first and the last word, or the first two of a single one. */
export function getInitials(name: string, whenEmpty = '?'): string {
  const [first = '', ...others] = name.normalize('NFC').match(/[\p{L}\p{Nd}]+/gu) ?? [];
  const last = others.at(-1);
  const letters = last ? [[...first][0], [...last][0]] : [...first].slice(0, 2);
  return letters.join('').toUpperCase() || whenEmpty;
}

const useStyles = themed(colors => ({
  circle: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.pill,
    backgroundColor: colors.skySoft, // See-through: it stands out from a chosen row, too.
  },
}));
