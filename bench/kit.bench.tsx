import {renderToStaticMarkup} from 'react-dom/server';
import {StyleSheet, Text, View} from 'react-native';
import {ListRow} from '../src/ui/list-row';
import type {Comparison} from './harness';

const groups = Array.from({length: 500}, (_, index) => ({name: `Xe ghép ${index}`, rides: `${index} cuốc hôm nay`}));

export default [
  {
    what: 'draw 500 rows of a list',
    run: () => renderToStaticMarkup(groups.map(({name, rides}) => <ListRow key={name} title={name} line={rides} />)),
    against: 'bare views and texts that look the same',
    other: () => renderToStaticMarkup(groups.map(({name, rides}) => bareRow(name, rides))),
    atMost: 1.3,
  },
] satisfies Comparison[];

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

const styles = StyleSheet.create({
  row: {minHeight: 56, flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 10, paddingHorizontal: 16},
  texts: {flex: 1, gap: 1},
  name: {fontSize: 16, lineHeight: 22, fontWeight: '600', color: '#F5F2EB'},
  rides: {fontSize: 14, lineHeight: 20, color: '#A19E97'},
});
