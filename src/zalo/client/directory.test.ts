import {expect, test} from 'vitest';
import {FIELD, PATH} from '../wire/wire-names';
import {logIn} from './test-service';

const numbered = (count: number, prefix = '') => Array.from({length: count}, (_, index) => `${prefix}${index + 1}`);
const idsOf = (fields: Record<string, unknown>) => Object.keys(JSON.parse(String(fields.gridVerMap)));
const asMap = (ids: readonly string[], describe: (id: string) => object) =>
  Object.fromEntries(ids.map(id => [id, describe(id)]));

/** Profiles of everybody who is asked for. */
const profilesOf = (fields: Record<string, unknown>) => {
  const asked = Array.isArray(fields.friend_pversion_map) ? fields.friend_pversion_map : [];
  return {[FIELD.profileMap]: asMap(asked, id => ({[FIELD.displayName]: `Tài xế ${id.replace('_0', '')}`}))};
};

test('of 120 groups, 50 at a time, those are listed that could be read', async () => {
  const errors: Error[] = [];
  const announced: string[] = [];
  const {context, calls} = logIn(({path, fields}) => {
    if (path === PATH.groupList) return {[FIELD.groupVersionMap]: asMap(numbered(120, 'g'), () => ({}))};
    const ids = idsOf(fields);
    if (ids.includes('g51')) throw new Error('offline');
    return {[FIELD.groupInformationMap]: asMap(ids, id => ({[FIELD.name]: id === 'g1' ? 'Xe ghép Hà Nội' : ''}))};
  });
  context.listeners.error.add(error => void errors.push(error));
  context.listeners.groupMetaResolved.add(({name}) => void announced.push(name));
  expect(await context.directory.getAllGroups()).toHaveLength(70);
  expect(calls.slice(1).map(({fields}) => idsOf(fields).length)).toEqual([50, 50, 20]);
  expect(errors).toHaveLength(1);
  expect(announced).toEqual(['Xe ghép Hà Nội']);
});

test('the members of a large group: admins first, the others by name, the driver left out', async () => {
  const members = numbered(400);
  let isDown = true;
  const {context, calls} = logIn(({path, fields}) => {
    if (path === PATH.groupInformation) {
      const ids = [...members.map(id => `${id}_3`), 'driver'];
      return {[FIELD.groupInformationMap]: {g1: {[FIELD.firstMemberIdList]: ids, [FIELD.adminList]: ['400', 399]}}};
    }
    if (isDown && calls.length === 3) throw new Error('offline');
    return profilesOf(fields);
  });
  const {directory} = context;
  const incomplete = await directory.getGroupMembers(' g1 ');
  expect(incomplete).toHaveLength(400);
  expect(incomplete.slice(0, 2).map(({displayName}) => displayName)).toEqual(['Tài xế 399', 'Tài xế 400']);
  expect(calls.slice(1).flatMap(({fields}) => fields.friend_pversion_map)).toHaveLength(152);

  isDown = false;
  const complete = await directory.getGroupMembers('g1');
  expect(complete.filter(({displayName}) => displayName.startsWith('Tài xế')).length).toBeGreaterThan(152);
  const asked = calls.length;
  expect(await directory.getGroupMembers('g1')).toEqual(complete);
  expect(calls).toHaveLength(asked);
});

test('two who want the same person ask once', async () => {
  const {context, calls} = logIn(({fields}) => profilesOf(fields));
  const {directory} = context;
  const [first, second] = await Promise.all([directory.getUsersInfo(['a', ' a ', 'b']), directory.getUsersInfo(['b'])]);
  expect(first.map(({uid}) => uid)).toEqual(['a', 'b']);
  expect(second).toEqual([first[1]]);
  expect(await directory.getUsersInfo(['b'])).toEqual(second);
  expect(calls).toHaveLength(1);
});

test('a look-up that fails fails for all who wait, and nobody else', async () => {
  const {context} = logIn(() => ({status: 500}));
  const {directory} = context;
  const asked = [directory.getUsersInfo(['a', 'b']), directory.getUsersInfo(['b'])];
  for (const result of asked) await expect(result).rejects.toMatchObject({code: 'NETWORK'});
  expect(context.inFlightUserLookups.size).toBe(0);
});

test('the only profile in an answer is that of the only one asked for', async () => {
  const {context} = logIn(() => ({
    [FIELD.profileMap]: {other: {[FIELD.accountName]: 'Lan', [FIELD.secondPhone]: '0912'}},
  }));
  const [profile] = await context.directory.getUsersInfo(['__proto__']);
  expect(profile).toEqual({uid: '__proto__', displayName: 'Lan', zaloName: 'Lan', avatarUrl: '', phoneNumber: '0912'});
});

test('a sticker is looked up once', async () => {
  const {context, calls} = logIn(({fields}) => [
    {[FIELD.secondStickerImage]: `https://media.zalo.example/${fields.sid}`},
  ]);
  const {directory} = context;
  for (const _ of [1, 2]) {
    expect(await directory.getStickerDetail(12)).toEqual({ok: true, url: 'https://media.zalo.example/12'});
  }
  expect(await directory.getStickerDetail(0)).toMatchObject({ok: false, errorCode: 'INVALID_INPUT'});
  expect(calls).toHaveLength(1);
});

test('after a logout nothing goes out', async () => {
  const {context, calls} = logIn(() => ({}));
  context.disposed = true;
  const {directory} = context;
  expect(await directory.getGroupMembers('g1')).toEqual([]);
  expect(await directory.getUsersInfo(['a'])).toEqual([]);
  expect(await directory.getStickerDetail(1)).toMatchObject({ok: false, errorCode: 'DISPOSED'});
  await expect(directory.getAllGroups()).rejects.toMatchObject({userMessageVi: expect.stringContaining('Zalo')});
  expect(calls).toHaveLength(0);
});
