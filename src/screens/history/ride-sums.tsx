/*
 * Shows the sums of the listed rides on a card: the net amount large, with the gross and the
 * commission beside it, and above them the counts while a filter is active. It calculates nothing
 * itself; the amounts arrive finished and are only put into short words.
 */
import {View} from 'react-native';
import type {RideStats} from '../../store/ride-income';
import {Card} from '../../ui/card';
import {SPACE, type Tone, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {formatVndShortVi} from './ride-words';

interface RideSumsProps {
  /**
   * Its accepted count can be lower than foundCount, because listed rides may be recalled or
   * dismissed. Of four found rides with one of each, two are left for the sums.
   */
  stats: RideStats;
  /** How many rides the driver's filter has found; undefined without a filter. */
  foundCount: number | undefined;
}

/** What is left for the driver, and the sum that leads there. */
export function RideSums({stats: {acceptedCount, grossVnd, commissionVnd, netVnd}, foundCount}: RideSumsProps) {
  // A net amount below zero loses the fare tone and keeps its sign, so -20,000 reads "-20k" in
  // plain; zero still has the fare tone and reads "0đ".
  const styles = useStyles();
  return (
    <Card style={styles.card}>
      {foundCount !== undefined && (
        <View style={styles.found}>
          <Txt kind="tag" tone="accent">
            Đang lọc: {foundCount} cuốc
          </Txt>
          <Txt kind="note" tone="soft">
            {acceptedCount} cuốc đối soát
          </Txt>
        </View>
      )}
      <View style={styles.sums}>
        <View accessible aria-label={`Thực nhận ${formatVndShortVi(netVnd)}`} style={styles.net}>
          <Txt kind="tag" tone="soft">
            Thực nhận
          </Txt>
          <Txt kind="sum" tone={netVnd < 0 ? 'plain' : 'fare'} lines={1} adjustsFontSizeToFit>
            {formatVndShortVi(netVnd)}
          </Txt>
        </View>
        <View style={styles.others}>
          <Sum label="Tổng thu" vnd={grossVnd} tone="plain" />
          <Sum label="Phế" vnd={commissionVnd} tone="accent" />
        </View>
      </View>
    </Card>
  );
}

/**
 * Label and amount form one accessible element, so a screen reader says "Phế 30k" in one go
 * instead of stopping at two separate texts.
 */
function Sum({label, vnd, tone}: {label: string; vnd: number; tone: Tone}) {
  const styles = useStyles();
  return (
    <View accessible aria-label={`${label} ${formatVndShortVi(vnd)}`} style={styles.sum}>
      <Txt kind="note" tone="soft">
        {label}
      </Txt>
      <Txt kind="figure" tone={tone} lines={1} adjustsFontSizeToFit style={styles.amount}>
        {formatVndShortVi(vnd)}
      </Txt>
    </View>
  );
}

/**
 * The least width of 56 and the right alignment keep the two smaller amounts in one column, even
 * if one is as short as "0đ". Longer amounts may grow beyond it.
 */
const useStyles = themed(colors => ({
  card: {flexGrow: 1, justifyContent: 'center', paddingVertical: SPACE.md, paddingHorizontal: SPACE.lg},
  found: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    columnGap: SPACE.sm,
    marginBottom: SPACE.sm,
    paddingBottom: SPACE.sm,
    borderBottomWidth: 1,
    borderColor: colors.hairline,
  },
  sums: {flexDirection: 'row', alignItems: 'center', gap: SPACE.md},
  net: {flex: 1},
  others: {gap: SPACE.xs},
  sum: {flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: SPACE.md},
  amount: {minWidth: 56, textAlign: 'right'},
}));
