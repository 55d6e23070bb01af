import {memo, useEffect, useMemo, useRef} from 'react';
import {View} from 'react-native';
import type {VnOldAddressAtlas} from '../../core/geo/address-atlas';
import type {GeoPoint} from '../../core/geo/geo-math';
import type {LocationCluster} from '../../core/places/clusters';
import {getDefaultLocationDictionary} from '../../core/places/location-dictionary';
import {type End, type EndForm, swapEnds} from '../../model/filters/filter-draft';
import {appendUniqueTerms, commitTyped, typeTerms} from '../../model/filters/terms';
import {Button, IconButton} from '../../ui/button';
import {hapticLight, hapticMedium, withHaptic} from '../../ui/haptics';
import {CloseIcon, LayersIcon, MapPinIcon} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import {findPickedPlace, getLocationSuggestions, type LocationSuggestion} from './place-suggestions';
import type {FiltersHandlers} from './props';
import {TermChips, TermField} from './term-field';

interface EndFieldsProps {
  end: End;
  form: EndForm;
  /** False for a filter that looks for words: it is given no places to pick. */
  suggests: boolean;
  /** There is something to turn round. */
  canSwap?: boolean;
  autoFocus?: boolean;
  clusters: readonly LocationCluster[];
  /** Null until it is built. */
  atlas: VnOldAddressAtlas | null;
  nearPoint: GeoPoint | null;
  /** Above the keyboard there is room for the field and a few places. */
  bringIntoView: (fields: View | null) => void;
  handlers: Pick<FiltersHandlers, 'changeDraft'>;
  onOpenClusters: (end: End) => void;
}

/** Where the rides of a filter start, or where they end: places, and areas of many places. */
export const EndFields = memo(function EndFields(props: EndFieldsProps) {
  const {end, form, suggests, canSwap, autoFocus, clusters, atlas, nearPoint, bringIntoView, onOpenClusters} = props;
  const {changeDraft} = props.handlers;
  const {terms, typed, clusterIds} = form;
  const styles = useStyles();
  const place = useRef<View>(null);
  const texts = TEXTS[end];
  const chosenClusters = useMemo(
    () => clusterIds.flatMap(id => clusters.find(cluster => cluster.id === id) ?? []),
    [clusterIds, clusters],
  );
  const suggestions = useMemo(
    () =>
      suggests ? getLocationSuggestions(typed, terms, getDefaultLocationDictionary(), atlas, nearPoint) : NO_PLACES,
    [suggests, typed, terms, atlas, nearPoint],
  );

  const hasSuggestions = suggestions.length > 0;
  useEffect(() => {
    if (hasSuggestions) bringIntoView(place.current); // By now the keyboard has taken its room.
  }, [hasSuggestions, bringIntoView]);

  const change = (act: (form: EndForm) => EndForm, placeId?: string) =>
    changeDraft(draft => ({...draft, [end]: act(draft[end])}), placeId);
  const pick = (suggestion: LocationSuggestion) => {
    hapticLight();
    const dictionary = getDefaultLocationDictionary();
    const placeId = findPickedPlace(suggestion, dictionary, atlas);
    const term = dictionary.byId.get(placeId ?? '')?.name ?? suggestion.term;
    change(before => ({...before, terms: appendUniqueTerms(before.terms, term), typed: ''}), placeId);
  };

  return (
    <View ref={place} style={styles.end}>
      <TermField
        label={texts.label}
        placeholder={texts.placeholder}
        autoFocus={autoFocus}
        onFocus={() => bringIntoView(place.current)}
        aside={
          canSwap ? (
            <Button
              look="plain"
              tone="accent"
              label="⇄ Đổi chiều"
              haptic={false}
              onPress={() => {
                hapticMedium();
                changeDraft(swapEnds);
              }}
            />
          ) : undefined
        }
        typed={typed}
        onType={text => change(before => typeTerms(before, text))}
        addLabel={texts.add}
        onAdd={() => {
          if (!typed.trim()) return;
          hapticLight();
          change(commitTyped);
        }}
      />
      {hasSuggestions && (
        <View>
          {suggestions.map(suggestion => (
            <Suggestion key={suggestion.displayName} name={suggestion.displayName} onPress={() => pick(suggestion)} />
          ))}
        </View>
      )}
      <ClusterCards end={end} clusters={chosenClusters} changeDraft={changeDraft} />
      <TermChips
        chosen
        terms={terms}
        removeLabel={term => `${texts.remove} ${term}`}
        onRemove={term => {
          hapticLight();
          change(before => ({...before, terms: before.terms.filter(other => other !== term)}));
        }}
      >
        <Button
          look="plain"
          tone="soft"
          icon={LayersIcon}
          label={chosenClusters.length > 0 ? `Cụm (${chosenClusters.length})` : 'Chọn cụm'}
          aria-label={`${chosenClusters.length > 0 ? `Cụm (${chosenClusters.length})` : 'Chọn cụm'} · ${texts.name}`}
          onPress={() => onOpenClusters(end)}
          style={styles.pickCluster}
        />
      </TermChips>
    </View>
  );
});

const NO_PLACES: LocationSuggestion[] = [];

const TEXTS = {
  origin: {
    name: 'Điểm đón',
    label: 'Điểm đón',
    placeholder: 'Gõ điểm đón: Times City, Cầu Giấy, Nội Bài...',
    add: 'Thêm điểm đón',
    remove: 'Xoá điểm đón',
  },
  dest: {
    name: 'Điểm đến',
    label: 'Điểm đến (trống = mọi nơi)',
    placeholder: 'Gõ điểm đến: Nội Bài, Hải Phòng...',
    add: 'Thêm điểm đến',
    remove: 'Xoá điểm đến',
  },
};

function Suggestion({name, onPress}: {name: string; onPress: () => void}) {
  const {colors} = useTheme();
  const styles = useStyles();
  return (
    <Pressable role="button" onPress={onPress} style={({pressed}) => [styles.suggestion, pressed && styles.pressed]}>
      <MapPinIcon size={18} color={colors.textSecondary} />
      <Txt lines={1} style={styles.name}>
        {name}
      </Txt>
    </Pressable>
  );
}

interface ClusterCardsProps {
  end: End;
  clusters: readonly LocationCluster[];
  changeDraft: FiltersHandlers['changeDraft'];
}

const ClusterCards = memo(function ClusterCards({end, clusters, changeDraft}: ClusterCardsProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const {showToast} = useOverlayToast();
  const remove = (id: string, terms: readonly string[] = []) =>
    changeDraft(form => ({
      ...form,
      [end]: {
        ...form[end],
        terms: appendUniqueTerms(form[end].terms, terms.join(',')),
        clusterIds: form[end].clusterIds.filter(other => other !== id),
      },
    }));
  return clusters.map(({id, name, terms}) => (
    <View key={id} style={styles.cluster}>
      <LayersIcon size={18} color={colors.gold} />
      <View style={styles.texts}>
        <Txt kind="tag" tone="accent" lines={2}>
          {name} ({terms.length})
        </Txt>
        <Txt kind="note" tone="soft" lines={3}>
          {terms.join(' · ')}
        </Txt>
      </View>
      <Button
        look="plain"
        tone="accent"
        label="Tách lẻ"
        aria-label={`Tách lẻ cụm ${name} thành địa điểm rời`}
        onPress={() => {
          remove(id, terms);
          showToast(`Đã tách lẻ ${terms.length} điểm từ cụm “${name}” để sửa riêng.`, 'success', 2600);
        }}
      />
      <IconButton bare icon={CloseIcon} label={`Gỡ cụm ${name}`} tone="soft" onPress={withHaptic(() => remove(id))} />
    </View>
  ));
});

const useStyles = themed(colors => ({
  end: {gap: SPACE.sm},
  suggestion: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: SPACE.xs,
    borderRadius: RADIUS.md,
  },
  pressed: {backgroundColor: colors.surfacePressed},
  name: {flex: 1},
  cluster: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.sm,
    paddingVertical: SPACE.sm,
    paddingLeft: SPACE.md,
    borderRadius: RADIUS.md,
    backgroundColor: colors.goldSoft,
  },
  texts: {flex: 1},
  pickCluster: {marginVertical: 0, paddingHorizontal: SPACE.sm},
}));
