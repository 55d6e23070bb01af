/*
 * Keeps the one filter that is being written as a draft, from opening it to saving, closing or
 * deleting it. The draft lives in a store that the caller passes in, and a saver copies it to
 * disk, from where it is restored when the editor is created. Saving checks the draft, may ask the
 * driver, and hands the finished filter to the caller's saveRouteFilter; the editor closes only
 * after that returns true. Changes to the stored filters flow back into the open draft, so that it
 * does not revive an automatic taking that has ended meanwhile. The watching begins with
 * startEditor and ends with the app's life.
 */
import type {StoreApi} from 'zustand/vanilla';
import {attempt} from '../../base/attempt';
import type {RouteFilter} from '../../core/filters/route-filter';
import {
  type FilterDraft,
  type FilterForm,
  hasPlace,
  isDraftDirty,
  openDraft,
  readFilterDraft,
} from '../../model/filters/filter-draft';
import {validateRouteFilterBeforeSave, writeFilter} from '../../model/filters/write-filter';
import {MAX_FILTERS} from '../../store/route-filters';
import {confirmLoss} from '../../ui/confirm-loss';
import type {Base} from '../base';
import {createSaver} from '../base/saver';
import {watch} from '../base/watch';

export interface EditorState {
  /** The filter that is being written. It outlives the screen and the app, until it is saved or dropped. */
  draft: FilterDraft | null;
  /** Why it was not saved. */
  editorError: string | null;
  /** The driver wanted it to take rides by itself, and it has no place yet. */
  isAutoAcceptRefused: boolean;
}

interface FilterStorage {
  /** False: refused, and the driver has been told. */
  saveRouteFilter(filter: RouteFilter): boolean;
  handleDeleteFilter(filterId: string): void;
}

/**
 * Setting this clears the error and the refusal together with the draft. The store merges what it
 * is given, so fields that others keep in it, such as the suggestion of a return trip, stay
 * untouched.
 */
export const NO_DRAFT: EditorState = {draft: null, editorError: null, isAutoAcceptRefused: false};

export type Editor = ReturnType<typeof createEditor>;

export function createEditor(
  {outside, saved, life}: Base,
  state: StoreApi<EditorState>,
  {saveRouteFilter, handleDeleteFilter}: FilterStorage,
) {
  const {toast, ask} = outside;
  const getDraft = () => state.getState().draft;
  const open = (draft: FilterDraft) => state.setState({...NO_DRAFT, draft});
  const close = () => state.setState(NO_DRAFT);

  // The draft is read when the saver writes, not when it is touched, so the latest text goes to
  // disk, and null after the editor was closed.
  const saver = createSaver(350, () => saved.disk.saveDraft('filterDraft', getDraft()), 1500);
  // Text that cannot be read gives null, and the app starts without a draft.
  const stored = attempt(() => readFilterDraft(saved.disk.loadDraft('filterDraft')), null);
  // The quota may have filled after the draft was last written, so a restored draft is compared
  // with the stored filters before it is shown.
  if (stored) open(followConsent(stored, saved.getState().filters));

  // Runs after each change of the stored filters. Only the draft is set, so an error on the screen
  // stays.
  const follow = (filters: readonly RouteFilter[]) => {
    const draft = getDraft();
    if (draft) state.setState({draft: followConsent(draft, filters)});
  };

  /** False: the driver goes on with what he has written. */
  async function mayDropDraft(): Promise<boolean> {
    const draft = getDraft();
    // Nothing typed means nothing to lose, so the driver is not asked.
    if (!draft || !isDraftDirty(draft)) return true;
    return confirmLoss(ask, {
      title: 'Bỏ các thay đổi chưa lưu?',
      message: 'Các thông tin bạn vừa chỉnh sửa sẽ không được lưu lại.',
      keep: 'Tiếp tục sửa',
      lose: 'Bỏ thay đổi',
    });
  }

  // Returns false so that a save can show its reason and end in one statement.
  function refuse(editorError: string, ms: number): false {
    state.setState({editorError});
    toast(editorError, 'error', ms);
    return false;
  }

  /** Without a place the app would ring for every ride: the driver is asked whether he means that. */
  async function confirmEveryRide(): Promise<boolean> {
    const chosen = await ask({
      title: 'Lưu bộ lọc “Mọi cuốc”?',
      message:
        'Bạn chưa nhập Điểm đón và Điểm đến. Bộ lọc này sẽ báo chuông tất cả các cuốc xe trong nhóm. Bạn chắc chắn muốn lưu?',
      buttons: [{label: 'Quay lại nhập'}, {label: 'Vẫn lưu'}],
    });
    // The answer is the index of the button, here the second. Null, as given when another question
    // is still open, also means no.
    return chosen === 1;
  }

  return {
    // Kept apart from creation, so that nothing is watched until the caller starts. The flush at
    // the end of life writes what the saver still holds.
    startEditor() {
      life.add(watch(state, ({draft}) => draft, saver.touch));
      life.add(watch(saved, ({filters}) => filters, follow));
      life.add(saver.flush);
    },
    flush: saver.flush,

    /** For rides like the given one. */
    async openNewFilterEditor({originId, destId, minPriceVnd}: NewFilter = {}) {
      // Tells the driver before he fills in a form that could not be stored. Saving checks the
      // number again, since filters can be added while the form is open.
      if (saved.getState().filters.length >= MAX_FILTERS) {
        await ask({
          title: 'Đã đạt tối đa 50 bộ lọc',
          message: 'Bạn đã tạo đủ 50/50 bộ lọc tuyến. Hãy xoá bớt bộ lọc cũ trước khi thêm mới.',
          buttons: [{label: 'Đã hiểu'}],
        });
        return;
      }
      if (!(await mayDropDraft())) return;
      const filter: RouteFilter = {
        id: newFilterId(saved.getState().filters),
        name: '',
        mode: 'visual',
        originIds: originId ? [originId] : [],
        destIds: destId ? [destId] : [],
        allowWaypoints: true,
        antiReverseEnabled: true,
        autoAccept: false,
        autoAcceptMaxCount: null,
        freeCommissionOnly: false,
        ...(minPriceVnd && {minPriceVnd}),
        replyTemplate: 'ok',
      };
      open(openDraft(filter, true));
    },
    async openEditor({id}: Pick<RouteFilter, 'id'>) {
      if (!(await mayDropDraft())) return;
      // Looked up after the question, as the list may have changed while the driver was thinking.
      // If the filter is gone, nothing opens and the current draft stays.
      const filter = saved.getState().filters.find(one => one.id === id);
      if (filter) open(openDraft(filter, false, saved.getState().locationClusters));
    },
    /** A place that the app has named in the form is given with it. */
    changeDraft(change: (form: FilterForm) => FilterForm, placeId?: string) {
      const draft = getDraft();
      if (!draft) return;
      const form = change(draft.form);
      // The set keeps a place that is chosen twice from being listed twice: noi_bai added to
      // [noi_bai] leaves one entry.
      const placeIds = placeId ? [...new Set([...draft.placeIds, placeId])] : draft.placeIds;
      // The refusal ends with the first place in the form and does not return when the place is
      // removed; only setAutoAccept raises it. An automatic taking that is already on stays on
      // here too, which is why saving looks for a place again.
      const isAutoAcceptRefused = state.getState().isAutoAcceptRefused && !hasPlace(form);
      state.setState({draft: {...draft, form, placeIds}, isAutoAcceptRefused});
    },
    /** False: without a place the app would take every ride. */
    setAutoAccept(autoAccept: boolean): boolean {
      const draft = getDraft();
      if (!draft) return false;
      if (autoAccept && !hasPlace(draft.form)) {
        state.setState({isAutoAcceptRefused: true});
        toast(NO_PLACE, 'warning', 3600);
        return false;
      }
      // A successful switch also clears an old error and the refusal.
      state.setState({...NO_DRAFT, draft: {...draft, form: {...draft.form, autoAccept}}});
      return true;
    },

    async requestCloseEditor() {
      if (await mayDropDraft()) close();
    },
    /** Whether the filter is stored; until it is, the editor stays as it is. */
    async handleSaveEditor(): Promise<boolean> {
      const draft = getDraft();
      if (!draft) return false;
      const {mode, wildcardPattern} = draft.opened;
      const fault = validateRouteFilterBeforeSave({
        editingIsNew: draft.isNew,
        existingFilterCount: saved.getState().filters.length,
        mode,
        wildcardPattern,
      });
      if (fault) return refuse(fault, 3500);
      state.setState({editorError: null});

      // Only visual filters are asked for a place. With automatic taking on, the lack of one is
      // refused; otherwise the driver may confirm that he wants every ride.
      if (mode === 'visual' && !hasPlace(draft.form)) {
        if (draft.form.autoAccept) return refuse(NO_PLACE, 3600);
        if (!(await confirmEveryRide())) return false;
      }
      // Read again, because the draft can change or be closed while the question is open. With the
      // old one, a quota that filled in between would be switched on again.
      const now = getDraft();
      // A refusal by the store ends here, before close, so the driver keeps his text.
      if (!now || !saveRouteFilter(writeFilter(now, saved.getState().locationClusters))) return false;
      close();
      return true;
    },
    async handleDeleteEdited() {
      // The id and name are taken before the question, so the filter that is deleted is the one he
      // was asked about.
      const {id, name} = getDraft()?.opened ?? {};
      if (!id) return;
      const isSure = await confirmLoss(ask, {
        title: 'Xoá tuyến này?',
        message: `Bạn có chắc muốn xoá bộ lọc “${name || 'này'}”?`,
        lose: 'Xoá',
      });
      if (!isSure) return;
      // The draft goes first, so the change of the stored filters finds none to follow.
      close();
      handleDeleteFilter(id);
    },
  };
}

/**
 * A place that is null or left out gives an empty list, and a price that is missing or 0 sets no
 * minimum.
 */
interface NewFilter {
  originId?: string | null;
  destId?: string | null;
  minPriceVnd?: number | undefined;
}

const NO_PLACE = 'Cần nhập ít nhất Điểm đón hoặc Điểm đến trước khi bật Tự động nhận.';

/**
 * Joins the time in milliseconds and the next number in the list: with three filters at 1000 ms it
 * gives route_ft_1000_4.
 */
export const newFilterId = (filters: readonly RouteFilter[]) => `route_ft_${Date.now()}_${filters.length + 1}`;

/** The filter no longer takes rides by itself: saving a new price must not switch that on again. */
function followConsent(draft: FilterDraft, filters: readonly RouteFilter[]): FilterDraft {
  // Works in one direction, from on to off, and on the opened filter and the form alike, so the
  // driver is not shown as having changed something. If the filter was opened with the switch off
  // and he has just turned it on, his choice stays. A new filter is not stored yet and comes back
  // as it is.
  const stored = filters.find(({id}) => id === draft.opened.id);
  if (!stored || stored.autoAccept || !draft.opened.autoAccept) return draft;
  return {...draft, opened: {...draft.opened, autoAccept: false}, form: {...draft.form, autoAccept: false}};
}
