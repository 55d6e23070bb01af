import {nameKey} from '../../base/name-key';
import type {RouteFilter} from '../../core/filters/route-filter';
import type {AppState} from '../../store/app-state';
import type {QuickAutoAcceptSnapshot} from '../../store/driver-settings';
import type {GroupRule} from '../../store/group-rules';
import {LIVE_CORRIDOR_ID} from '../../store/live-corridor';
import {remembered} from '../base/remembered';
import {follow} from '../base/watch';
import type {FiltersDeps} from '.';

interface QuickAcceptTools {
  activeFilters: () => readonly RouteFilter[];
}

/** One press, and the driver accepts by hand; with the next the same filters and groups, and the road, answer again. */
export function createQuickAccept(
  {saved, life, nav, speech, zalo, outside: {toast}}: FiltersDeps,
  {activeFilters}: QuickAcceptTools,
) {
  const count = remembered(countAccepting);
  const activeAutoAcceptCount = () => {
    const {groupRules, liveCorridor} = saved.getState();
    return count(activeFilters(), groupRules, liveCorridor);
  };

  const find = remembered(findRestorable);
  const restorable = () => {
    const {uiSettings, groupRules, liveCorridor} = saved.getState();
    return find(uiSettings.quickAutoAcceptSnapshot, activeFilters(), groupRules, liveCorridor);
  };

  function switchOff(until?: QuickAutoAcceptSnapshot['until']) {
    const ids = new Set(
      activeFilters()
        .filter(({autoAccept}) => autoAccept)
        .map(({id}) => id),
    );
    saved.change(before => {
      const {filters, groupRules, liveCorridor: road, autoAcceptAcceptedCounts: counts} = before;
      const groupIds = groupRules.filter(isAccepting).map(({groupId, groupName}) => (groupId || groupName).trim());
      const filterIds = [...ids, ...(road?.autoAccept ? [LIVE_CORRIDOR_ID] : [])];
      const quickAutoAcceptSnapshot = {filterIds, groupIds, ...(until && {until})};
      return {
        ...before,
        filters: filters.map(filter => (ids.has(filter.id) ? {...filter, autoAccept: false} : filter)),
        groupRules: groupRules.map(rule => (isAccepting(rule) ? withChoice(rule, undefined) : rule)),
        liveCorridor: road && {...road, autoAccept: false},
        autoAcceptAcceptedCounts: Object.fromEntries(Object.entries(counts).filter(([id]) => !ids.has(id))),
        uiSettings: {...before.uiSettings, quickAutoAcceptSnapshot},
      };
    });
  }

  /** Another driver may hold the phone, who has not chosen that it takes rides in his name. False: it takes none. */
  function acceptForNobody(until: 'messenger' | 'backup' = 'backup'): boolean {
    const isAny = activeAutoAcceptCount() > 0;
    if (isAny) switchOff(until);
    return isAny;
  }

  /** The driver is there again. */
  function acceptForDriver(sign: 'messenger' | 'backup' = 'backup') {
    const {until} = saved.getState().uiSettings.quickAutoAcceptSnapshot ?? {};
    if (until && (until === sign || sign === 'backup') && canRestoreAutoAccept()) switchOn();
  }

  function followLogin() {
    const uid = zalo.ownId() ?? '';
    const {acceptsAs, uiSettings} = saved.getState();
    if (!uid) return;
    if (uid === acceptsAs) {
      acceptForDriver('messenger');
      return;
    }
    // From now on this account is the one that links again: only a backup tells that the driver before him is back.
    const snapshot = uiSettings.quickAutoAcceptSnapshot;
    const quickAutoAcceptSnapshot = snapshot?.until ? {...snapshot, until: 'backup' as const} : snapshot;
    saved.change(before => ({
      ...before,
      acceptsAs: uid,
      uiSettings: {...before.uiSettings, quickAutoAcceptSnapshot},
    }));
    if (acceptsAs && acceptForNobody()) toast('Vừa đổi tài khoản Zalo: đã tắt tự nhận cuốc.', 'warning', 7000);
  }

  /** The driver is signed out, perhaps by his other phone, and has no messenger here: notifications may be anybody's. */
  function hasLeft() {
    const {cloudSession, lastAccount} = saved.getState();
    return !cloudSession && lastAccount !== null && !zalo.state.getState().hasSavedZaloSession;
  }

  /** It may only be the driver's login that has run out while he drives: then nothing else tells him. */
  function tellLeft() {
    toast(LEFT, 'warning', 7000);
    speech.tell(LEFT);
  }

  function followDriver() {
    let hadLeft = hasLeft(); // Whoever goes on like that has chosen so.
    const compare = (isNow: boolean) => {
      const isNews = isNow && !hadLeft;
      hadLeft = isNow;
      if (isNews && acceptForNobody('messenger')) life.after(4000, tellLeft); // Once the driver has read why he is signed out.
    };
    life.add(follow([saved, zalo.state], hasLeft, compare));
  }

  function canRestoreAutoAccept() {
    const {filters, rules, road} = restorable();
    return filters.size + rules.size > 0 || road !== null;
  }

  function switchOn() {
    const {filters, rules, road} = restorable();
    const filterCount = filters.size + (road ? 1 : 0);
    if (filterCount + rules.size === 0) {
      nav.openFiltersTab();
      toast('Chưa có tuyến nào từng bật Tự nhận — hãy chọn tuyến muốn tự nhận trong mục Bộ lọc.', 'warning');
      return;
    }
    saved.change(before => ({
      ...before,
      filters: before.filters.map(filter => (filters.has(filter) ? {...filter, autoAccept: true} : filter)),
      groupRules: before.groupRules.map(rule => (rules.has(rule) ? withChoice(rule, true) : rule)),
      liveCorridor: road ? {...road, autoAccept: true} : before.liveCorridor,
      uiSettings: {...before.uiSettings, quickAutoAcceptSnapshot: null},
    }));
    toast(`Đã bật lại tự nhận nhanh (${filterCount > 0 ? `${filterCount} bộ lọc` : `${rules.size} nhóm`})`);
  }

  return {
    /** How many filters and groups answer rides without asking the driver; the road that he is driving counts as one. */
    activeAutoAcceptCount,
    canRestoreAutoAccept,
    toggleQuickAutoAccept() {
      if (activeAutoAcceptCount() === 0) return switchOn();
      switchOff();
      toast('Đã tắt tự nhận nhanh — chuyển sang nhận tay');
    },
    acceptForNobody,
    acceptForDriver,
    startQuickAccept() {
      life.add(zalo.on('connected', followLogin));
      followDriver();
    },
  };
}

const LEFT = 'Máy này đã đăng xuất: đã tắt tự nhận cuốc.';

const countAccepting = (
  filters: readonly RouteFilter[],
  rules: AppState['groupRules'],
  road: AppState['liveCorridor'],
) => [...filters, ...rules.filter(isAccepting), road].filter(one => one?.autoAccept).length;

/** False in a rule forbids it, whatever filter and road say: neither press touches that. */
const isAccepting = ({mode, autoAccept}: GroupRule) => mode !== 'MUTED' && autoAccept === true;

const withChoice = ({autoAccept: _, ...rule}: GroupRule, autoAccept: true | undefined): GroupRule => ({
  ...rule,
  ...(autoAccept && {autoAccept}),
  updatedAtMs: Date.now(),
});

/** What the last press has switched off, as far as it can still be switched on. */
function findRestorable(
  snapshot: QuickAutoAcceptSnapshot | null,
  filters: readonly RouteFilter[],
  rules: AppState['groupRules'],
  road: AppState['liveCorridor'],
) {
  const [ids, keys] = [new Set(snapshot?.filterIds), new Set(snapshot?.groupIds.map(nameKey))];
  const isMeant = ({mode, autoAccept, groupId, groupName}: GroupRule) =>
    mode !== 'MUTED' && autoAccept === undefined && [groupId, groupName].some(key => keys.has(nameKey(key)));
  return {
    filters: new Set(filters.filter(({id}) => ids.has(id))),
    rules: new Set(rules.filter(isMeant)),
    road: ids.has(LIVE_CORRIDOR_ID) ? road : null,
  };
}

/** Another road does not answer again with the next press: the driver decides anew. */
export function forgetRoad(uiSettings: AppState['uiSettings']): AppState['uiSettings'] {
  const {quickAutoAcceptSnapshot: snapshot} = uiSettings;
  if (!snapshot?.filterIds.includes(LIVE_CORRIDOR_ID)) return uiSettings;
  const filterIds = snapshot.filterIds.filter(id => id !== LIVE_CORRIDOR_ID);
  return {...uiSettings, quickAutoAcceptSnapshot: {...snapshot, filterIds}};
}
