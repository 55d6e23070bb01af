/*
 * Times the list rows of the app's own kit against bare views and texts with the same look, 500 at
 * a time. The bare rows and their styles stand in this module, so a change to the look of ListRow
 * or TickRow has to be repeated here, or the two sides no longer draw the same thing.
 */
import {renderToStaticMarkup} from 'react-dom/server';
import {Pressable, StyleSheet, Text, View} from 'react-native';
import {Path, Svg} from 'react-native-svg';
import {ListRow} from '../src/ui/list-row';
import {TickRow} from '../src/ui/tick-row';
import type {Comparison} from './harness';

/**
 * Every fourth is ticked, from the first on, which makes 125 of 500; both tick rows therefore draw
 * the same mix of marks.
 */
const groups = Array.from({length: 500}, (_, index) => ({
  name: `Xe ghép ${index}`,
  rides: `${index} cuốc hôm nay`,
  ticked: index % 4 === 0,
}));

export default [
  {
    what: 'draw 500 rows of a list',
    run: () => renderToStaticMarkup(groups.map(({name, rides}) => <ListRow key={name} title={name} line={rides} />)),
    against: 'bare views and texts that look the same',
    other: () => renderToStaticMarkup(groups.map(({name, rides}) => bareRow(name, rides))),
    atMost: 1.3,
  },
  {
    what: 'draw 500 rows to tick',
    run: () =>
      renderToStaticMarkup(
        groups.map(({name, rides, ticked}) => <TickRow key={name} ticked={ticked} title={name} line={rides} />),
      ),
    against: 'bare views and texts that look the same',
    // map also passes the index and the list, which bareTickRow ignores.
    other: () => renderToStaticMarkup(groups.map(bareTickRow)),
    atMost: 1.3,
  },
] satisfies Comparison[];

/**
 * Declared below the list that uses it, which works because the rows call it only after the module
 * has loaded.
 */
const bareRow = (name: string, rides: string) => (
  <View key={name} style={styles.row}>
    <View style={styles.texts}>
      <Text numberOfLines={2} style={styles.name}>
        {name}
      </Text>
      <Text numberOfLines={3} style={styles.rides}>
        {rides}
      </Text>
    </View>
  </View>
);

/**
 * The icon is drawn for ticked rows alone. Later styles win, so ticked takes the border off the
 * mark and left greys the name of a row without a tick; a false in a style list is skipped.
 */
const bareTickRow = ({name, rides, ticked}: (typeof groups)[number]) => (
  <View key={name} style={styles.tickRow}>
    <Pressable role="checkbox" aria-checked={ticked} style={styles.target}>
      <View style={[styles.mark, ticked && styles.ticked]}>
        {ticked && (
          <Svg width={26} height={26} viewBox="0 0 24 24" strokeWidth={1.75}>
            <Path d="M3 12a9 9 0 1 1 18 0a9 9 0 1 1 -18 0z" fill="#D4AF6A" stroke="#D4AF6A" />
            <Path d="m8 12.3 2.8 2.8M10.8 15.1 16 9.3" stroke="#12100B" />
          </Svg>
        )}
      </View>
      <View style={styles.words}>
        <View style={styles.line}>
          <Text numberOfLines={2} style={[styles.name, !ticked && styles.left]}>
            {name}
          </Text>
        </View>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.rides}>
            {rides}
          </Text>
        </View>
      </View>
    </Pressable>
  </View>
);

/**
 * Shared by both kinds of bare row. A plain row with one line of each text is 10 + 22 + 1 + 20 +
 * 10 = 63 high, above its minimum of 56, while a tick row comes to 8 + 22 + 20 + 8 = 58, so there
 * the minimum of 64 decides. The mark is as large as the icon, 26, which fills it once the border
 * is gone.
 */
const styles = StyleSheet.create({
  row: {minHeight: 56, flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 10, paddingHorizontal: 16},
  texts: {flex: 1, gap: 1},
  tickRow: {flexDirection: 'row', alignItems: 'center', paddingRight: 2},
  target: {flex: 1, minHeight: 64, flexDirection: 'row', alignItems: 'center', gap: 10, padding: 8},
  mark: {width: 26, height: 26, borderWidth: 1.5, borderColor: '#8A867E', borderRadius: 999},
  ticked: {borderWidth: 0},
  words: {flex: 1},
  line: {flexDirection: 'row', gap: 8},
  left: {color: '#A19E97'},
  name: {fontSize: 16, lineHeight: 22, fontWeight: '600', color: '#F5F2EB'},
  rides: {fontSize: 14, lineHeight: 20, color: '#A19E97'},
});
