import {memo} from 'react';
import {StyleSheet, View} from 'react-native';
import type {RouteFilter} from '../../core/filters/route-filter';
import type {LocationCluster} from '../../core/places/clusters';
import {MAX_FILTERS} from '../../store/route-filters';
import {EmptyState} from '../../ui/empty-state';
import {withHaptic} from '../../ui/haptics';
import {SearchIcon} from '../../ui/icons';
import {LongList} from '../../ui/long-list';
import {Notice} from '../../ui/notice';
import {RowGap} from '../../ui/row-gap';
import {TextField} from '../../ui/text-field';
import {SPACE} from '../../ui/theme';
import {findFilters} from './describe-filter';
import {FilterRow} from './filter-row';
import type {FiltersHandlers} from './props';

interface FilterListProps {
  filters: readonly RouteFilter[];
  disabledFilterIds: readonly string[];
  locationClusters: readonly LocationCluster[];
  groupNames: ReadonlyMap<string, string>;
  search: string;
  onSearch: (text: string) => void;
  handlers: FiltersHandlers;
}

/** So many are easier to search than to look through. */
const SEARCHED_FROM = 4;

export const FilterList = memo(function FilterList(props: FilterListProps) {
  const {filters, disabledFilterIds, locationClusters, groupNames, search, onSearch, handlers} = props;
  const hasSearch = filters.length >= SEARCHED_FROM;
  const found = hasSearch ? findFilters(search, filters, locationClusters, groupNames) : filters;
  const clear = withHaptic(() => onSearch(''));

  if (filters.length === 0) {
    return (
      <EmptyState
        title="Chưa có bộ lọc tuyến nào"
        line="Tự thêm điểm đón, điểm đến và mức giá mong muốn theo lịch chạy của bạn."
        actions={[{label: '+ Tạo bộ lọc tuyến mới', look: 'primary', onPress: () => handlers.openNewFilterEditor()}]}
      />
    );
  }
  return (
    <LongList
      data={found}
      keyExtractor={({id}) => id}
      renderItem={({item: filter}) => (
        <FilterRow
          filter={filter}
          isOn={!disabledFilterIds.includes(filter.id)}
          locationClusters={locationClusters}
          groupNames={groupNames}
          handlers={handlers}
        />
      )}
      ItemSeparatorComponent={RowGap}
      ListHeaderComponent={
        <View style={styles.head}>
          {filters.length >= MAX_FILTERS && (
            <Notice tone="warning" text="Đã đạt giới hạn 50/50 bộ lọc tuyến — xoá bớt bộ lọc cũ để thêm mới." />
          )}
          {hasSearch && (
            <TextField
              label="Tìm tên tuyến, điểm đón/đến..."
              icon={SearchIcon}
              value={search}
              onChangeText={onSearch}
              returnKeyType="search"
              onClear={clear}
              clearLabel="Xoá tìm kiếm tuyến"
            />
          )}
        </View>
      }
      ListEmptyComponent={
        <EmptyState
          title="Không tìm thấy tuyến phù hợp"
          line={`Không có tuyến nào khớp với “${search.trim()}”.`}
          actions={[{label: 'Xoá tìm kiếm', onPress: () => onSearch('')}]}
        />
      }
      initialNumToRender={8}
      maxToRenderPerBatch={8}
      contentContainerStyle={styles.rows}
    />
  );
});

const styles = StyleSheet.create({
  head: {gap: SPACE.md, paddingBottom: SPACE.md},
  rows: {paddingTop: SPACE.md, paddingBottom: SPACE.xl, paddingHorizontal: SPACE.lg},
});
