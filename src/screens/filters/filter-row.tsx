import {memo} from 'react';
import {View} from 'react-native';
import type {RouteFilter} from '../../core/filters/route-filter';
import type {LocationCluster} from '../../core/places/clusters';
import {AppSwitch} from '../../ui/app-switch';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {hapticMedium, hapticSuccess, withHaptic} from '../../ui/haptics';
import {BoltIcon} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {Tag} from '../../ui/tag';
import {SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {describeFilter} from './describe-filter';
import type {FiltersHandlers} from './props';

interface FilterRowProps {
  filter: RouteFilter;
  isOn: boolean;
  locationClusters: readonly LocationCluster[];
  groupNames: ReadonlyMap<string, string>;
  handlers: FiltersHandlers;
}

/** The card opens the filter; the switch and the way back stand beside what is pressed. */
export const FilterRow = memo(function FilterRow(props: FilterRowProps) {
  const {filter, isOn, handlers} = props;
  const styles = useStyles();
  const texts = describeFilter(filter, props.locationClusters, props.groupNames);
  const {title} = texts;
  return (
    <Card style={[styles.card, !isOn && styles.off]}>
      <Pressable
        role="button"
        aria-label={`Chỉnh sửa bộ lọc ${title}`}
        onPress={withHaptic(() => handlers.openEditor(filter))}
        style={({pressed}) => [styles.texts, pressed && styles.pressed]}
      >
        <Txt kind="route" tone={isOn ? 'plain' : 'soft'} lines={3}>
          {title}
        </Txt>
        <View style={styles.facts}>
          <Txt kind="figure" tone={isOn && texts.hasPrice ? 'fare' : 'quiet'}>
            {texts.price}
          </Txt>
          {texts.isForWords && <Tag label="Từ khoá" />}
          {texts.autoAccept !== '' && <Tag icon={BoltIcon} label={texts.autoAccept} tone={isOn ? 'good' : 'soft'} />}
        </View>
        {[texts.conditions, texts.groups].filter(Boolean).map(line => (
          <Txt key={line} kind="note" tone={isOn ? 'soft' : 'quiet'} lines={2}>
            {line}
          </Txt>
        ))}
      </Pressable>
      <View style={styles.controls}>
        <AppSwitch
          tone="success"
          value={isOn}
          onValueChange={() => handlers.onToggleFilterEnabled(filter.id)}
          accessibilityLabel={`${isOn ? 'Tắt' : 'Bật'} bộ lọc ${title}`}
        />
        <Button
          look="plain"
          tone={isOn ? 'accent' : 'soft'}
          label={texts.hasWayBack ? '⇄ Chiều về' : 'Nhân bản'}
          aria-label={texts.hasWayBack ? `Tạo tuyến chiều về từ ${title}` : `Nhân bản bộ lọc ${title}`}
          onPress={() => (handlers.handleFilterQuickAction(filter) ? hapticSuccess() : hapticMedium())}
          style={styles.copy}
        />
      </View>
    </Card>
  );
});

const useStyles = themed(colors => ({
  card: {flexDirection: 'row'},
  off: {backgroundColor: colors.bgAlt, shadowOpacity: 0, elevation: 0},
  texts: {flex: 1, gap: 2, paddingVertical: SPACE.md, paddingLeft: SPACE.lg},
  pressed: {backgroundColor: colors.surfacePressed},
  facts: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.sm},
  controls: {alignItems: 'flex-end', justifyContent: 'space-between', paddingVertical: 4, paddingRight: SPACE.md},
  copy: {marginVertical: 0},
}));
