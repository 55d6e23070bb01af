import {compareNames} from '../../base/compare-names';
import {withoutUndefined} from '../../base/without-undefined';
import {isUnknownNumericGroupName} from '../messages/group-name';
import {setBoundedLru, touchBoundedLru} from '../wire/bounded-cache';
import {ZALO_WEB_ENDPOINTS} from '../wire/endpoints';
import {messageOf, ZaloDirectError, type ZaloErrorCode} from '../wire/errors';
import {firstSafeHttpUrl} from '../wire/link-safety';
import {asList, asNumber, asRecord, asString, asWritten, distinctIds, firstNonEmptyString} from '../wire/raw-values';
import {FIELD, OPERATION, PATH, SERVICE} from '../wire/wire-names';
import type {ClientContext} from './client-context';
import type {ZaloGroupMember, ZaloGroupSummary, ZaloUserProfile} from './client-records';

const IDS_PER_REQUEST = 50;
const GROUP_MEMBERS_TTL_MS = 600_000;
/** Members of a large group beyond this many, admins aside, stand in its list with their ids. */
const GROUP_MEMBERS_EAGER_PROFILE_CAP = 150;
const STICKER_CACHE_MAX_ENTRIES = 500;

/** Groups, their members, people and stickers. What was asked once is remembered. */
export class Directory {
  private readonly context: ClientContext;

  constructor(context: ClientContext) {
    this.context = context;
  }

  async getAllGroups(): Promise<ZaloGroupSummary[]> {
    const {api} = this.context;
    const url = api.getServiceBaseUrl(SERVICE.groupList, SERVICE.messages.GROUP) + PATH.groupList;
    const answer = asRecord(await api.get({label: OPERATION.groupList, url}));
    const groupIds = Object.keys(asRecord(answer?.[FIELD.groupVersionMap]) ?? {});
    return foundOrThrow(await this.inParts(groupIds, ids => this.getGroupInfo(ids)));
  }

  async getGroupInfo(groupIds: readonly string[]): Promise<ZaloGroupSummary[]> {
    const {context} = this;
    const url = context.api.getServiceBaseUrl(SERVICE.messages.GROUP) + PATH.groupInformation;
    const ids = distinctIds(groupIds);
    if (ids.length === 0) return [];
    const gridVerMap = JSON.stringify(Object.fromEntries(ids.map(id => [id, 0])));
    const request = context.api.postForm({label: OPERATION.groupInformation, url, payload: {gridVerMap}});
    const answer = asRecord(await request.catch(this.unlessDisposed));
    const groups = Object.entries(asRecord(answer?.[FIELD.groupInformationMap]) ?? {});
    return groups.flatMap(([key, value]) => {
      const group = asRecord(value);
      return group && !context.disposed ? this.rememberGroup(key, group) : [];
    });
  }

  /** Nobody waits for what was asked before a logout. */
  private readonly unlessDisposed = (error: unknown): null => {
    if (this.context.disposed) return null;
    throw error;
  };

  private rememberGroup(key: string, group: Record<string, unknown>): ZaloGroupSummary {
    const {context} = this;
    const {groupCache, groupCacheMaxEntries, groupNameCache} = context;
    const summary = readGroupSummary(key, group);
    const {groupId, name, creatorId = ''} = summary;
    const members = asList(group[FIELD.memberRecordList]).flatMap(readMember);
    for (const {uid, profile} of members) {
      if (profile && !context.getCachedUser(uid)) context.putCachedUser(uid, profile);
    }
    const listed = [...asList(group[FIELD.firstMemberIdList]), ...asList(group[FIELD.secondMemberIdList])];
    const entry = {
      memberIds: distinctIds([...listed.map(id => asString(id).replace(/_.*/s, '')), ...members.map(({uid}) => uid)]),
      adminIds: distinctIds([creatorId, ...asList(group[FIELD.adminList]).map(id => asString(id))]),
      cachedAtMs: context.nowFn(),
    };
    setBoundedLru(groupNameCache, groupId, name, groupCacheMaxEntries);
    setBoundedLru(groupCache, groupId, entry, groupCacheMaxEntries);
    if (!isUnknownNumericGroupName(groupId, name)) context.emit('groupMetaResolved', summary);
    return summary;
  }

  /** As far as the group was asked for. */
  isGroupMember = (groupId: string, uid: string): boolean =>
    this.context.groupCache.get(groupId)?.memberIds.includes(uid) === true;

  /** Without the driver; admins first. */
  async getGroupMembers(groupId: string): Promise<ZaloGroupMember[]> {
    const {context} = this;
    const {groupCache, groupMembersCache} = context;
    const id = groupId.trim();
    if (!id || context.disposed) return [];
    const now = context.nowFn();
    const isFresh = (entry: {cachedAtMs: number}) => now - entry.cachedAtMs <= GROUP_MEMBERS_TTL_MS;
    const known = touchBoundedLru(groupMembersCache, id);
    if (known && isFresh(known)) return known.members;

    const cached = groupCache.get(id);
    if (!cached?.memberIds.length || !isFresh(cached)) await this.getGroupInfo([id]);
    const group = groupCache.get(id);
    if (!group?.memberIds.length) return [];
    const uids = group.memberIds.filter(uid => uid !== context.ownUid);
    const admins = new Set(group.adminIds);
    const unknown = uids.filter(uid => !context.getCachedUser(uid));
    const others = unknown.filter(uid => !admins.has(uid)).slice(0, GROUP_MEMBERS_EAGER_PROFILE_CAP);
    const wanted = [...unknown.filter(uid => admins.has(uid)), ...others];
    const {found, error} = await this.fetchUsersInfoBatch(wanted);
    if (context.disposed) return [];

    const profiles = new Map(found);
    const members = uids.map(uid => {
      const profile = profiles.get(uid) ?? context.getCachedUser(uid);
      const displayName = profile?.displayName || profile?.zaloName || uid;
      return withoutUndefined({uid, displayName, avatar: profile?.avatarUrl || undefined});
    });
    const rank = ({uid}: ZaloGroupMember) => (admins.has(uid) ? 0 : 1);
    members.sort((a, b) => rank(a) - rank(b) || compareNames(a.displayName, b.displayName) || (a.uid < b.uid ? -1 : 1));
    // A list with names missing is asked for again the next time.
    const isComplete = wanted.length === 0 || (found.length > 0 && !error);
    if (isComplete) setBoundedLru(groupMembersCache, id, {members, cachedAtMs: now}, context.groupCacheMaxEntries);
    return members;
  }

  /** In the order asked for, without those whom the messenger does not know. */
  async getUsersInfo(uids: readonly string[]): Promise<ZaloUserProfile[]> {
    const {context} = this;
    const {inFlightUserLookups} = context;
    const wanted = distinctIds(uids);
    const unknown = wanted.filter(uid => !context.getCachedUser(uid) && !inFlightUserLookups.has(uid));
    if (unknown.length > 0) this.startLookups(unknown);
    const profiles = await Promise.all(wanted.map(uid => context.getCachedUser(uid) ?? inFlightUserLookups.get(uid)));
    return profiles.flatMap(profile => profile ?? []);
  }

  /** Others who want one of them meanwhile wait for the same answer. */
  private startLookups(uids: readonly string[]): void {
    const {context} = this;
    const {inFlightUserLookups} = context;
    const announce = (profile: ZaloUserProfile) => context.emit('userResolved', profile);
    const batch = this.fetchUsersInfoBatch(uids, announce).then(result => new Map(foundOrThrow(result)));
    for (const uid of uids) {
      const lookup = batch.then(profiles => profiles.get(uid) ?? null).finally(() => inFlightUserLookups.delete(uid));
      lookup.catch(() => {}); // Whoever waits for it hears of the failure.
      inFlightUserLookups.set(uid, lookup);
    }
  }

  private fetchUsersInfoBatch(uids: readonly string[], announce?: (profile: ZaloUserProfile) => void) {
    const {context} = this;
    return this.inParts(uids, async part => {
      const versioned = (uid: string) => (uid.includes('_') ? uid : `${uid}_0`);
      const answer = asRecord(
        await context.api.postForm({
          label: OPERATION.profiles,
          url: context.api.getServiceBaseUrl(SERVICE.profile) + PATH.profiles,
          payload: {
            phonebook_version: context.requireLoginInfo().phonebookVersion,
            friend_pversion_map: part.map(versioned),
            avatar_size: 120,
            language: context.language,
            show_online_status: 1,
            imei: context.credentials.imei,
          },
        }),
      );
      const records = new Map(Object.entries(asRecord(answer?.[FIELD.profileMap]) ?? {}));
      const [only] = part.length === 1 ? records.values() : [];
      return part.flatMap(uid => {
        const record = asRecord(records.get(uid) ?? records.get(versioned(uid)) ?? only);
        if (!record || context.disposed) return [];
        const profile = readProfile(uid, record);
        context.putCachedUser(uid, profile);
        announce?.(profile);
        return [[uid, profile] as const];
      });
    });
  }

  /** A request that fails keeps back its own part only, unless the session is over. */
  private async inParts<T>(ids: readonly string[], ask: (part: string[]) => Promise<T[]>): Promise<PartsFound<T>> {
    const found: T[] = [];
    let error: unknown;
    for (let from = 0; from < ids.length && !this.context.disposed; from += IDS_PER_REQUEST) {
      try {
        found.push(...(await ask(ids.slice(from, from + IDS_PER_REQUEST))));
      } catch (thrown) {
        if (thrown instanceof ZaloDirectError && thrown.code === 'QR_EXPIRED') throw thrown;
        if (this.context.disposed) break;
        this.context.emitError(thrown);
        error ??= thrown;
      }
    }
    return {found, error};
  }

  async getStickerDetail(
    stickerId: number,
  ): Promise<{ok: true; url: string} | {ok: false; errorCode: ZaloErrorCode; error: string}> {
    const {api, stickerUrlCache} = this.context;
    try {
      const {serviceMap} = this.context.requireLoginInfo();
      if (!Number.isFinite(stickerId) || stickerId <= 0) throw new ZaloDirectError('INVALID_INPUT', 'No sticker id');
      const known = touchBoundedLru(stickerUrlCache, stickerId);
      if (known) return {ok: true, url: known};
      const answer = await api.get({
        label: OPERATION.stickerDetail,
        url: (serviceMap.get(SERVICE.sticker)?.[0] ?? ZALO_WEB_ENDPOINTS.stickerBase) + PATH.stickerDetail,
        payload: {sid: stickerId},
      });
      const sticker = asRecord(Array.isArray(answer) ? answer[0] : answer);
      const images = [FIELD.firstStickerImage, FIELD.secondStickerImage, FIELD.thirdStickerImage];
      const url = firstSafeHttpUrl(...images.map(image => sticker?.[image]));
      if (!url) throw new ZaloDirectError('API_ERROR', 'The sticker has no image');
      setBoundedLru(stickerUrlCache, stickerId, url, STICKER_CACHE_MAX_ENTRIES);
      return {ok: true, url};
    } catch (error) {
      const errorCode = error instanceof ZaloDirectError ? error.code : 'NETWORK';
      return {ok: false, errorCode, error: messageOf(error)};
    }
  }
}

interface PartsFound<T> {
  found: T[];
  /** The first one. */
  error?: unknown;
}

function foundOrThrow<T>({found, error}: PartsFound<T>): T[] {
  if (found.length === 0 && error) throw error;
  return found;
}

function readGroupSummary(key: string, group: Record<string, unknown>): ZaloGroupSummary {
  const groupId = asString(group[FIELD.groupId]) || key;
  return withoutUndefined({
    groupId,
    name: asString(group[FIELD.name], groupId),
    totalMember: asNumber(group[FIELD.memberCount]),
    avatarUrl: firstSafeHttpUrl(group.avt, group[FIELD.secondAvatar]) ?? '',
    lastMsgTs: asNumber(group[FIELD.firstLastMessageTime], asNumber(group[FIELD.secondLastMessageTime])),
    desc: asWritten(group[FIELD.secondDescription]),
    creatorId: asWritten(group[FIELD.creator]),
    version: asWritten(group[FIELD.version]),
  });
}

/** Some groups tell the names of their members together with the ids. */
function readMember(value: unknown): {uid: string; profile?: ZaloUserProfile}[] {
  const member = asRecord(value);
  const [uid] = distinctIds([member?.id, member?.uid, member?.[FIELD.firstUserId]].map(id => asString(id)));
  if (!member || !uid) return [];
  const accountName = firstNonEmptyString(member[FIELD.accountName]);
  const displayName = firstNonEmptyString(member[FIELD.senderDisplayName], member[FIELD.displayName]) ?? accountName;
  if (!displayName) return [{uid}];
  const avatarUrl = firstSafeHttpUrl(member[FIELD.avatar]) ?? '';
  return [{uid, profile: {uid, displayName, zaloName: accountName ?? displayName, avatarUrl}}];
}

function readProfile(askedUid: string, user: Record<string, unknown>): ZaloUserProfile {
  const accountName = firstNonEmptyString(user[FIELD.accountName]);
  return withoutUndefined({
    uid: asString(user[FIELD.firstUserId]) || asString(user.uid) || askedUid,
    displayName: firstNonEmptyString(user[FIELD.displayName], user[FIELD.secondDisplayName]) ?? accountName ?? askedUid,
    zaloName: accountName ?? firstNonEmptyString(user[FIELD.secondAccountName]) ?? askedUid,
    avatarUrl: firstSafeHttpUrl(user[FIELD.avatar]) ?? '',
    phoneNumber: asWritten(user[FIELD.secondPhone]),
  });
}
