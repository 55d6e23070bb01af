/*
 * Saves and deletes the driver's clusters and keeps the filters that refer to them in step. A save
 * checks the form, replaces the stored list and, for a new cluster, selects it in the open draft.
 * A deletion first works out what each affected filter would lose and puts that into the question;
 * after a yes it strips the open draft, then the stored state, and flushes both. The stored
 * filters and the draft are judged separately, because the draft may hold unsaved terms.
 */
import type {StoreApi} from 'zustand/vanilla';
import {type FilterWithoutCluster, stripDeletedClusterFromFilter} from '../../core/filters/route-builder';
import type {LocationCluster} from '../../core/places/clusters';
import type {End, FilterDraft} from '../../model/filters/filter-draft';
import type {ClusterForm} from '../../model/filters/terms';
import {listTerms} from '../../model/filters/terms';
import {writeFilter} from '../../model/filters/write-filter';
import type {AppState} from '../../store/app-state';
import {MAX_LOCATION_CLUSTERS, normalizeLocationClusters} from '../../store/driver-places';
import {listClusterIds} from '../../store/route-filters';
import {confirmLoss} from '../../ui/confirm-loss';
import type {Base} from '../base';
import type {Editor, EditorState} from './editor';
import {withoutCount} from './quota';

/** The driver's own areas, each a name for many places. */
export function createClusters(
  {outside, saved}: Base,
  state: Pick<StoreApi<EditorState>, 'getState' | 'setState'>,
  {changeDraft, flush}: Pick<Editor, 'changeDraft' | 'flush'>,
) {
  const {toast, ask} = outside;
  // Replaces the whole list, so a caller must pass along the clusters that are to stay.
  const saveLocationClusters = (clusters: readonly LocationCluster[]) =>
    saved.change(before => ({...before, locationClusters: normalizeLocationClusters(clusters)}));

  return {
    saveLocationClusters,
    /** A new one is chosen for that end of the open filter. False: the driver has been told what is missing. */
    handleSaveCluster({id, name: written, ...typed}: ClusterForm, end: End): boolean {
      // Text still standing in the input counts as well: the term 'Vũ Thư' with 'Thái Bình' typed
      // gives both.
      const [name, terms] = [written.trim(), [...listTerms(typed)]];
      const clusters = saved.getState().locationClusters;
      const isKnown = clusters.some(cluster => cluster.id === id);
      // Only the first fault is told, in the order name, terms, room. The limit holds for new
      // clusters alone, so a full list can still be edited.
      const fault = [
        !name && 'Vui lòng nhập tên cụm địa điểm.',
        terms.length === 0 && 'Vui lòng thêm ít nhất 1 phường, quận hoặc khu vực.',
        !isKnown &&
          clusters.length >= MAX_LOCATION_CLUSTERS &&
          'Đã đạt tối đa 24 cụm địa điểm. Hãy xoá bớt trước khi thêm mới.',
      ].find(Boolean);
      if (fault) {
        toast(fault, 'warning', 2800);
        return false;
      }
      if (isKnown) {
        // The id and the position stay, so filters that refer to this cluster need no change.
        saveLocationClusters(clusters.map(cluster => (cluster.id === id ? {...cluster, name, terms} : cluster)));
        toast(`Đã cập nhật cụm “${name}”.`, 'success', 2800);
        return true;
      }
      const newId = `cluster_custom_${Date.now()}`;
      // The cluster is stored before the draft refers to its id.
      saveLocationClusters([{id: newId, name, terms}, ...clusters]);
      changeDraft(form => ({...form, [end]: {...form[end], clusterIds: [...form[end].clusterIds, newId]}}));
      toast(`Đã tạo & chọn cụm “${name}” cho ${end === 'origin' ? 'Điểm đón' : 'Điểm đến'}.`, 'success', 2800);
      return true;
    },

    /** Asks first, and names the filters that need it. Whether it is gone. */
    async handleDeleteLocationCluster(clusterId: string): Promise<boolean> {
      const cluster = saved.getState().locationClusters.find(({id}) => id === clusterId);
      if (!cluster) return false;
      const loss = describeLoss(cluster.name, stripFilters(saved.getState(), clusterId));
      if (!(await confirmLoss(ask, {...loss, lose: 'Xoá cụm'}))) return false;

      // Worked out again, since the filters may have changed while the question was open. It must
      // happen before the change below: afterwards no stored filter has the cluster, and the list
      // would be empty.
      const losses = stripFilters(saved.getState(), clusterId);
      const {draft} = state.getState();
      // The draft goes first, while the cluster is still in the stored list that is used to write
      // it out as a filter.
      if (draft) state.setState({draft: stripDraft(draft, clusterId, saved.getState().locationClusters)});
      saved.change(before => withoutCluster(before, clusterId));
      saved.flush(); // The filters and the open draft must not tell two stories when the app ends now.
      flush();

      const isSafeguarded = losses.some(loss => loss.disarmedAutoAccept || loss.shouldDisableFilter);
      if (isSafeguarded) toast(`Đã xoá cụm “${cluster.name}” và tắt an toàn bộ lọc bị ảnh hưởng.`, 'warning', 3200);
      else toast(`Đã xoá cụm “${cluster.name}”.`, 'success', 3200);
      return true;
    },
  };
}

/** What becomes of the filters that have the cluster. */
const stripFilters = ({filters}: Pick<AppState, 'filters'>, clusterId: string): FilterWithoutCluster[] =>
  filters
    .filter(filter => listClusterIds(filter).includes(clusterId))
    .map(filter => stripDeletedClusterFromFilter(filter, clusterId));

/**
 * Makes the whole deletion one new state, so that no reader sees a filter with a cluster that is
 * already gone. The losses are taken from the state passed in, not from those shown in the
 * question.
 */
function withoutCluster(state: AppState, clusterId: string): AppState {
  const losses = stripFilters(state, clusterId);
  // Looked up by id below; filters without the cluster stay the same objects in the same order.
  const stripped = new Map(losses.map(({filter}) => [filter.id, filter]));
  const emptied = losses.filter(loss => loss.shouldDisableFilter).map(({filter}) => filter.id);
  // The set keeps a filter that was already disabled from being listed twice. The count is dropped
  // for an affected filter whose auto-accept is off after stripping, even if it was off before.
  return {
    ...state,
    locationClusters: state.locationClusters.filter(({id}) => id !== clusterId),
    filters: state.filters.map(filter => stripped.get(filter.id) ?? filter),
    disabledFilterIds: [...new Set([...state.disabledFilterIds, ...emptied])],
    autoAcceptAcceptedCounts: losses
      .filter(({filter}) => !filter.autoAccept)
      .reduce((counts, {filter}) => withoutCount(counts, filter.id), state.autoAcceptAcceptedCounts),
  };
}

/** What the editor shows decides whether the filter may go on taking rides by itself, not what was stored. */
function stripDraft(draft: FilterDraft, clusterId: string, clusters: readonly LocationCluster[]): FilterDraft {
  const {opened, form} = draft;
  // The form is first written out as a filter, so typed text counts as a place. With 'Hà Đông'
  // typed beside the deleted cluster auto-accept stays on; with nothing typed the pick-up is lost
  // and it goes off.
  const {disarmedAutoAccept} = stripDeletedClusterFromFilter(writeFilter(draft, clusters), clusterId);
  const strip = (end: FilterDraft['form'][End]) => ({
    ...end,
    clusterIds: end.clusterIds.filter(id => id !== clusterId),
  });
  // The filter as it was opened loses the cluster too, else the draft would still carry the
  // deleted id beside its form. Auto-accept can only be switched off here, never on.
  return {
    ...draft,
    opened: stripDeletedClusterFromFilter(opened, clusterId).filter,
    form: {
      ...form,
      origin: strip(form.origin),
      dest: strip(form.dest),
      autoAccept: form.autoAccept && !disarmedAutoAccept,
    },
  };
}

/**
 * Builds title and message for the question before a deletion; the caller adds the label of the
 * button.
 */
function describeLoss(clusterName: string, losses: readonly FilterWithoutCluster[]) {
  if (losses.length === 0) {
    return {title: 'Xoá cụm địa điểm?', message: `Bạn có chắc muốn xoá cụm “${clusterName}”?`};
  }
  // At most three names are shown, but the message gives the full number: five filters read as 5,
  // with three names and '…'.
  const names = losses.slice(0, 3).map(({filter}) => filter.name || 'Tuyến chưa đặt tên');
  const filters = names.join(', ') + (losses.length > 3 ? '…' : '');
  return {
    title: 'Xoá cụm đang được dùng?',
    message: `Cụm “${clusterName}” đang được dùng trong ${losses.length} bộ lọc (${filters}). Nếu xoá, cụm này sẽ tự động được gỡ khỏi các bộ lọc đó.${describeSafeguards(losses)}`,
  };
}

/**
 * Tells what will be switched off, or gives an empty string if nothing will. The text brings its
 * own blank line, as it is put straight behind the message.
 */
function describeSafeguards(losses: readonly FilterWithoutCluster[]): string {
  // The two numbers are counted independently. One filter that loses its pick-up and another that
  // loses everything give 1 and 1, and so the combined sentence.
  const disarmed = losses.filter(loss => loss.disarmedAutoAccept).length;
  const emptied = losses.filter(loss => loss.shouldDisableFilter).length;
  if (disarmed > 0 && emptied > 0) {
    return `\n\nĐể tránh nhận nhầm cuốc, Tự nhận sẽ được tắt trên ${disarmed} bộ lọc bị mất điểm đón/điểm đến và ${emptied} bộ lọc trống điểm sẽ tự tạm tắt.`;
  }
  if (disarmed > 0) {
    return `\n\nĐể tránh nhận nhầm cuốc, Tự nhận sẽ tự động tắt trên ${disarmed} bộ lọc bị mất điểm đón hoặc điểm đến.`;
  }
  return emptied > 0 ? `\n\n${emptied} bộ lọc không còn điểm đón/điểm đến sẽ được tự động tạm tắt.` : '';
}
