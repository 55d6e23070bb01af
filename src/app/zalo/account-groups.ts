import {attemptAsync} from '../../base/attempt';
import type {ZaloGroupSummary} from '../../zalo';
import {isWeakThreadName} from '../base/names';
import type {DiscoveredGroup} from '../groups';
import type {ZaloClient} from '../outside';
import type {ZaloDeps} from './zalo-state';

/** The groups that the connected account belongs to. It may have hundreds. */
export function createAccountGroups({outside: {toast}, saved, life, nav, groups, state, tell}: ZaloDeps) {
  /** Groups that the messenger has just named, all in one go: to add each by itself would stop the phone. */
  let named: DiscoveredGroup[] = [];
  let load: {client: ZaloClient; done: Promise<void>} | null = null;

  function nameGroup(group: ZaloGroupSummary) {
    const [id, name] = [group.groupId.trim(), group.name.trim()];
    if (!id || isWeakThreadName(name, id)) return;
    if (named.length === 0) life.after(0, addNamed);
    named.push(describeGroup(group));
    tell('named', {kind: 'GROUP', id, name});
  }

  function addNamed() {
    groups.addDiscovered(named);
    named = [];
  }

  async function loadFrom(client: ZaloClient) {
    let isWhole = true; // Many groups come in parts, and one that fails says nothing of its groups.
    const stopListening = client.onError(() => {
      isWhole = false;
    });
    const found = await attemptAsync(client.getAllGroups, null);
    stopListening();
    if (load?.client !== client) return; // The line was given up.
    load = null;
    if (found) (isWhole ? groups.setAccountGroups : groups.addDiscovered)(found.map(describeGroup));
    state.setState(({telemetry}) => ({
      isLoadingGroups: false,
      ...(found && {telemetry: {...telemetry, directGroupCount: found.length}}),
    }));
    if (!found?.length) return;
    tell('groupsFound', undefined);
    const isChoosing = nav.state.getState().activeTab === 'zalo'; // There they stand before the driver.
    if (isChoosing || saved.getState().selectedZaloGroupIds.length > 0) return;
    toast(`✓ Đã tải ${found.length} nhóm Zalo — hãy tích chọn các nhóm bạn muốn hiển thị.`);
  }

  return {
    nameGroup,
    /** Whoever asks while they are being loaded waits for the same answer. */
    loadGroups(client: ZaloClient): Promise<void> {
      if (load?.client !== client) {
        state.setState({isLoadingGroups: true});
        load = {client, done: loadFrom(client)};
      }
      return load.done;
    },
    /** The line has ended. */
    dropLoad() {
      named = [];
      load = null;
      if (state.getState().isLoadingGroups) state.setState({isLoadingGroups: false});
    },
  };
}

const describeGroup = ({groupId, name, desc, totalMember, avatarUrl}: ZaloGroupSummary): DiscoveredGroup => ({
  groupId,
  groupName: name,
  preview: desc || `${totalMember} thành viên`,
  unread: false,
  memberCount: totalMember,
  avatarUrl,
});
