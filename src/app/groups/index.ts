/*
 * Keeps the groups found in the account in a store of its own, while rules, the watch list and
 * blocked senders live in the saved state. Lists build on each other: discovered groups and those
 * only a rule remembers make the known ones, the watch list picks from them, and the active count
 * subtracts the silenced. Rule changes go through `changeRules`, also those from
 * `createGroupSettings` and `createWatching`, which get the handlers as callbacks. `start` must be
 * called before names of watched groups are remembered.
 */
import {createStore} from 'zustand/vanilla';
import {formatVndCompact} from '../../base/figures';
import {nameKey} from '../../base/name-key';
import {normalizeGroupName} from '../../core/filters/offer-fingerprint';
import type {RideSourceMessage} from '../../core/ride-source';
import {isNumericGroupId, isSameGroup} from '../../core/same-group';
import type {CloudBlockedSender, CloudGroupSetting} from '../../server/cloud-records';
import {readBlockedSenders, removeBlockedSender, upsertBlockedSender} from '../../store/blocked-senders';
import type {LiveChatMessage} from '../../store/chat-message';
import {isGroupListed} from '../../store/group-lists';
import {
  changeGroupRules,
  findRuleOf,
  type GroupRule,
  type GroupRulePatch,
  mergeGroupRules,
  upsertGroupRule,
} from '../../store/group-rules';
import type {Base} from '../base';
import {remembered} from '../base/remembered';
import {follow, type Readable} from '../base/watch';
import {
  buildBroadcastGroupList,
  countSilenced,
  type DiscoveredGroup,
  indexGroupAvatars,
  indexGroupIds,
  listGroupOptions,
  mergeDiscoveredGroups,
} from './discovered-groups';
import {createGroupSettings} from './group-settings';
import {type Group, listKnownGroups} from './known-groups';
import {createWatching} from './watching';

export type {DiscoveredGroup, GroupOption} from './discovered-groups';

export type Groups = ReturnType<typeof createGroups>;

interface GroupsState {
  /** Those that the account belongs to, as far as they are known. */
  discoveredGroups: readonly DiscoveredGroup[];
  /** The messenger has listed them all. */
  areAllKnown: boolean;
}

/** The account's groups, and how the driver treats them and their posters. */
export function createGroups(deps: Base) {
  const {outside, saved, life, server} = deps;
  const {toast} = outside;
  const state = createStore<GroupsState>(() => ({discoveredGroups: [], areAllKnown: false}));
  const discovered = () => state.getState().discoveredGroups;

  // Writes the rules and the muted names derived from them in one update, so a reader does not see
  // one without the other. A rule change that bypasses this leaves `blockedGroupNames` behind.
  const changeRules = (change: (rules: GroupRule[]) => GroupRule[]) =>
    saved.change(before => {
      const groupRules = change(before.groupRules);
      return {...before, groupRules, blockedGroupNames: mutedNames(groupRules)};
    });

  const groupIdsByName = remembered(indexGroupIds);
  const groupOptions = remembered(listGroupOptions);
  const broadcastGroups = remembered(buildBroadcastGroupList);
  const silencedCount = remembered(countSilenced);
  const groupAvatars = remembered(indexGroupAvatars);
  const listKnown = remembered(listKnownGroups);
  // `listWatched` and `listHeard` wrap the same function separately because they are asked about
  // different lists: the known groups, and the account's own.
  const listWatched = remembered(pickWatched);
  const listHeard = remembered(pickWatched);
  const listOtherBlocked = remembered(dropNamesWithRule);

  const knownGroups = () => listKnown(discovered(), saved.getState().groupRules);
  const watchedGroups = () => listWatched(knownGroups(), saved.getState().selectedZaloGroupIds);
  /** Those of the account: from a group that only a rule or the driver's list remembers no ride comes. */
  const heardGroups = () =>
    state.getState().areAllKnown ? listHeard(discovered(), saved.getState().selectedZaloGroupIds) : watchedGroups();
  /** Until the messenger has told the account's groups, the driver's own list is all that is known. */
  const watchedGroupCount = () =>
    state.getState().areAllKnown || (discovered().length > 0 && heardGroups().length > 0)
      ? heardGroups().length
      : saved.getState().selectedZaloGroupIds.length;
  /** What is muted beside the groups that have a rule. Each name counts as a keyword. */
  const otherBlockedNames = () => listOtherBlocked(saved.getState().blockedGroupNames, saved.getState().groupRules);

  /** The one group of the account that is meant; none where several bear the name. */
  function findDiscovered(group: Group): DiscoveredGroup | undefined {
    // Two discovered groups named alike both match a group given without an id. The result is then
    // undefined, and a mute made from it stays a rule by name that goes for both.
    const [found, ...others] = discovered().filter(one => isSameGroup(one, group));
    return others.length === 0 ? found : undefined;
  }

  /** Other ids of the message's group. */
  const resolveGroupAliases = ({groupName}: Pick<RideSourceMessage, 'groupName'>): readonly string[] =>
    groupIdsByName(saved.getState().groupRules, discovered(), saved.getState().watchedGroupNames).get(
      normalizeGroupName(groupName),
    ) ?? NONE;

  // Stores the names of watched groups under their numeric ids, so that `resolveGroupAliases` can
  // use them even while nothing is discovered.
  function rememberNames(watched: readonly DiscoveredGroup[]) {
    const named = watched.flatMap(({groupId = '', groupName}) =>
      isNumericGroupId(groupId) ? {groupId, groupName} : [],
    );
    // With no named group there is nothing to renew, and the names stored earlier stay as they
    // are.
    if (named.length === 0) return;
    const ids = new Set(named.map(({groupId}) => groupId));
    saved.change(before => {
      // A name that was not renewed stays only while its id is still chosen. With 1 and 2 stored
      // and only 1 seen now, 2 is kept as long as it is in the watch list and dropped once it is
      // not.
      const others = before.watchedGroupNames.filter(
        ({groupId}) => !ids.has(groupId) && before.selectedZaloGroupIds.includes(groupId),
      );
      return {...before, watchedGroupNames: [...named, ...others]};
    });
  }

  /** The messenger's web page may have told no more than the group's name. */
  function isFromWatchedGroup(message: Pick<LiveChatMessage, 'threadType' | 'threadId' | 'groupName'>): boolean {
    const {threadType, threadId, groupName} = message;
    // A numeric thread id is compared as it stands. Aliases are found by name alone, so they could
    // add the id of another group with the same name.
    const aliases = isNumericGroupId(threadId) ? NONE : resolveGroupAliases(message);
    const watched = saved.getState().selectedZaloGroupIds;
    return threadType === 'GROUP' && isGroupListed(watched, [threadId, groupName, ...aliases]);
  }

  // Works out the new rules before saving anything, so that a refused pin leaves the saved state
  // untouched. A blank name changes nothing and tells nothing.
  function handleUpdateZaloGroupRule(groupName: string, patch: GroupRulePatch, groupId = '') {
    const name = groupName.trim();
    if (!name) return;
    const before = saved.getState().groupRules;
    const rules = changeGroupRules(before, [{groupId, groupName: name}], patch);
    // The limit is the larger of 3 and the present count. With 3 pinned a fourth is refused; with
    // 5 pinned through the bulk path, patching one of them again still gives 5 and passes, while a
    // sixth is refused.
    if (patch.pinned && countPinned(rules) > Math.max(MAX_PINNED_GROUPS, countPinned(before))) {
      toast('Tối đa ghim 3 nhóm ưu tiên.', 'warning');
      return;
    }
    // The argument can be ignored because `rules` was computed from the saved rules in this same
    // synchronous call.
    changeRules(() => rules);
    // Only a pin or a lowest price is put into words here; for other patches the caller brings its
    // own toast.
    const told = describePatch(name, patch);
    if (told) toast(told);
  }

  // Neither checks the pin limit nor shows a toast.
  const handleBulkApplyGroupRules = (groups: readonly Group[], patch: GroupRulePatch) =>
    changeRules(rules => changeGroupRules(rules, groups, patch));

  // Leaves other modes alone, so a VIP group that is watched again stays VIP.
  function unmute(group: Group) {
    if (findRuleOf(saved.getState().groupRules, group)?.mode === 'MUTED') {
      handleBulkApplyGroupRules([group], {mode: 'NORMAL'});
    }
  }

  return {
    state: state as Readable<GroupsState>,
    start() {
      // `rememberNames` writes to `saved`, which is followed here. It changes only
      // `watchedGroupNames`, which `watchedGroups` does not read; if it did, the write would
      // change the very value being followed.
      life.add(follow([state, saved], watchedGroups, rememberNames));
    },
    // Merges into what is known and leaves `areAllKnown` as it is, since such a find may be only a
    // part of the account.
    addDiscovered: (found: readonly DiscoveredGroup[]) =>
      state.setState(({discoveredGroups}) => ({discoveredGroups: mergeDiscoveredGroups(discoveredGroups, found)})),
    /** All that the account belongs to: the driver has left the others. The web page's own ids say nothing of that. */
    setAccountGroups(found: readonly DiscoveredGroup[]) {
      const ids = new Set(found.map(({groupId}) => groupId));
      // With 12, 34 and nls_1 known and only 12 found, 34 goes, while nls_1 stays because its id
      // is not numeric.
      const kept = discovered().filter(({groupId = ''}) => !isNumericGroupId(groupId) || ids.has(groupId));
      state.setState({discoveredGroups: mergeDiscoveredGroups(kept, found), areAllKnown: true});
    },
    /** The messenger's web page has marked it unread; nobody else takes the mark away. */
    markGroupRead(key: string) {
      // The key is the group's id, or its name where it has no id.
      const isMeant = (group: DiscoveredGroup) => group.unread && (group.groupId || group.groupName) === key;
      // Without a matching unread group the store is not written, so its subscribers are not
      // called for nothing.
      if (!discovered().some(isMeant)) return;
      state.setState({
        discoveredGroups: discovered().map(group => (isMeant(group) ? {...group, unread: false} : group)),
      });
    },
    /** Of the account that was signed out. */
    forgetDiscovered: () => state.setState({discoveredGroups: [], areAllKnown: false}),

    findDiscovered,
    resolveGroupAliases,
    groupOptions: () => groupOptions(knownGroups()),
    /** Where a ride can be passed on to. */
    broadcastGroups: () => broadcastGroups(discovered(), saved.getState().groupRules),
    /** The watched ones that can bring rides. */
    activeGroupCount: () =>
      watchedGroupCount() - silencedCount(heardGroups(), saved.getState().groupRules, otherBlockedNames()),
    knownGroups,
    watchedGroups,
    watchedGroupCount,
    isFromWatchedGroup,
    otherBlockedNames,
    findRule: (group: Group) => findRuleOf(saved.getState().groupRules, group),
    groupAvatars: () => groupAvatars(discovered()),

    handleUpdateZaloGroupRule,
    handleBulkApplyGroupRules,
    ...createGroupSettings({
      toast,
      // Passed as a function so that the settings read the rules of the moment and not those at
      // start.
      rules: () => saved.getState().groupRules,
      updateOne: handleUpdateZaloGroupRule,
      updateMany: handleBulkApplyGroupRules,
    }),
    /** Its rides are no longer shown. */
    handleAddBlockedGroup(groupName: string, groupId = '') {
      // An id that is not numeric is dropped, so the lookup below goes by the name.
      const told = {groupId: isNumericGroupId(groupId) ? groupId : '', groupName};
      // The order of the spreads matters: a discovered group overrides the id and name that were
      // passed, and `mode` comes last. If none is found, spreading undefined adds nothing and the
      // given name stands.
      changeRules(rules => upsertGroupRule(rules, {...told, ...findDiscovered(told), mode: 'MUTED'}));
      toast(`Đã cập nhật nhóm “${groupName}”.`);
    },

    ...createWatching(deps, watchedGroups, unmute),

    /** How the driver's account knows his groups. */
    mergeRules(settings: readonly CloudGroupSetting[]) {
      // An empty answer from the account writes nothing.
      if (settings.length > 0) changeRules(rules => mergeGroupRules(rules, settings.map(toRule)));
    },
    /** Those whom the phone has blocked itself stay as they are. */
    addBlockedSenders: (senders: readonly CloudBlockedSender[]) =>
      saved.change(before => {
        // The phone's own entries come first in the joined list, before those of the account.
        const blockedSenders = readBlockedSenders([...before.blockedSenders, ...senders]);
        // Unless the list has grown, `before` itself is handed back and the state keeps its
        // identity.
        return blockedSenders.length > before.blockedSenders.length ? {...before, blockedSenders} : before;
      }),

    // Blocks on the phone first and tells the driver at once; the request to the server is not
    // awaited. Signed out, there is no token and the block stays on the phone. An empty display
    // name falls back to the id, and a blank reason is left out.
    handleAddBlockedZaloSender(senderId: string, displayName: string, reason = '') {
      const blockedZaloId = senderId.trim();
      if (!blockedZaloId) return;
      const sender = {
        blockedZaloId,
        displayName: displayName.trim() || blockedZaloId,
        ...(reason.trim() && {reason: reason.trim()}),
        createdAtMs: Date.now(),
      };
      saved.change(before => ({...before, blockedSenders: upsertBlockedSender(before.blockedSenders, sender)}));
      toast(`Đã chặn ${sender.displayName}.`);
      const token = server.token();
      if (token) server.cloudClient().blockSenderOnCloud(token, sender).catch(ignore);
    },
    handleRemoveBlockedZaloSender(senderId: string) {
      const id = nameKey(senderId);
      saved.change(before => {
        // The sender has to be looked up before he is removed: `blockedSenderIds` may hold his
        // name instead of his id, and the name is known only from this record. In the test,
        // unblocking 777 thus also removes 'anh tuấn'.
        const sender = before.blockedSenders.find(({blockedZaloId}) => nameKey(blockedZaloId) === id);
        const names = [id, nameKey(sender?.displayName)];
        return {
          ...before,
          blockedSenders: removeBlockedSender(before.blockedSenders, senderId),
          blockedSenderIds: before.blockedSenderIds.filter(blocked => !names.includes(nameKey(blocked))),
        };
      });
      toast('Đã bỏ chặn người gửi này.');
      const token = server.token();
      if (token) server.cloudClient().unblockSenderOnCloud(token, senderId).catch(ignore);
    },
  };
}

/**
 * One shared array, so that each lookup without aliases returns the same reference. It may stand
 * below `createGroups` because it is read only when the functions run.
 */
const NONE: readonly string[] = [];
/**
 * The toast in `handleUpdateZaloGroupRule` spells this number out, so both have to change
 * together.
 */
const MAX_PINNED_GROUPS = 3;

/** The driver's own change stands, whatever the server says. */
const ignore = () => {};

/** Without what the account leaves open. */
const toRule = ({replyTemplate, minPriceVnd, ...setting}: CloudGroupSetting) => ({
  ...setting,
  ...(replyTemplate && {replyTemplate}),
  ...(minPriceVnd && {minPriceVnd}),
});

/**
 * The set makes one entry of several muted groups with the same name.
 */
const mutedNames = (rules: readonly GroupRule[]) => [
  ...new Set(rules.filter(({mode}) => mode === 'MUTED').map(({groupName}) => groupName)),
];

/**
 * Either the id or the name is enough, so a name in the list picks all groups that bear it.
 */
const pickWatched = (groups: readonly DiscoveredGroup[], watched: readonly string[]) =>
  groups.filter(({groupId = '', groupName}) => isGroupListed(watched, [groupId, groupName]));

/**
 * A rule of whatever mode takes its name out, not just a muted one: there the rule decides. Both
 * sides are compared by `nameKey`.
 */
function dropNamesWithRule(names: readonly string[], rules: readonly GroupRule[]) {
  const ruled = new Set(rules.map(({groupName}) => nameKey(groupName)));
  return names.filter(name => !ruled.has(nameKey(name)));
}

const countPinned = (rules: readonly GroupRule[]) => rules.filter(({pinned}) => pinned).length;

/**
 * Undefined means that there is nothing to tell. A patch with both a pin and a price is told as a
 * pin.
 */
function describePatch(name: string, patch: GroupRulePatch): string | undefined {
  // `in` tells a field that is absent from one set to false or null, since unpinning and removing
  // a price have words of their own.
  if ('pinned' in patch) return patch.pinned ? `★ Đã ghim nhóm “${name}” lên đầu.` : `Đã bỏ ghim nhóm “${name}”.`;
  if (!('minPriceVnd' in patch)) return undefined;
  // null and 0 both end as 0 and are told as a removal; 250,000 is told as 250k.
  const price = patch.minPriceVnd ?? 0;
  return price > 0
    ? `✓ Đã đặt giá sàn ${formatVndCompact(price)} cho nhóm “${name}”.`
    : `Đã gỡ giá sàn riêng của nhóm “${name}”.`;
}
