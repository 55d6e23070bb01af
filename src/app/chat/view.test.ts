/*
 * Drives the messenger's tab through a whole test app: navigation, groups and events of the
 * phone's page go in, and the state of the view's store is what gets checked. Each test starts
 * from openTab, which ends with the tab open.
 */
import {expect, test} from 'vitest';
import {pass, startTestApp} from '../testing/start-test-app';

const GROUP = {groupId: '88', name: 'Sân Bay 24h', totalMember: 120, avatarUrl: '', lastMsgTs: 0};

/**
 * The groups are set before the tab opens, since opening it with none watched may already start a
 * scan. view is a function, so each call reads the state afresh.
 */
async function openTab(options: Parameters<typeof startTestApp>[0] = {}) {
  const t = startTestApp(options);
  t.zalo.groups = [GROUP];
  await pass();
  t.app.nav.openZaloTab();
  return {...t, chat: t.app.chat, view: () => t.app.chat.view.getState()};
}

test('the tab begins with the groups as long as none is watched, and anew each time it is opened', async () => {
  const {app, chat, view} = await openTab({watched: []});
  expect(view().subView).toBe('GROUPS');

  // Without a watched group, coming back to the tab would show GROUPS again and hide that the
  // conversation was reset.
  app.groups.toggleWatchedGroup('88');
  chat.openInbox();
  chat.openThread({threadId: '88', threadName: 'Sân Bay 24h', threadType: 'GROUP'});
  app.nav.openTab('canh-me');
  app.nav.openZaloTab();
  expect(view()).toMatchObject({subView: 'CHAT', thread: null, isRoomOpen: false});
});

test('a request from another tab opens what it names; one that needs a login waits for it', async () => {
  const {app, phone, view} = await openTab();
  app.nav.openTab('canh-me');
  app.nav.onOpenZaloGroups();
  expect(view().subView).toBe('GROUPS');
  app.nav.openSubView({view: 'QR'});
  expect(view().sheet).toEqual({kind: 'options'});

  // The logout resets the view, but the options sheet is among those that need no login and stays.
  app.zalo.logoutZaloSession();
  expect(view()).toMatchObject({subView: 'CHAT', sheet: {kind: 'options'}});
  app.chat.closeSheet();
  // Without a session the QR request is consumed with no sheet opened, while the request for the
  // groups stays in nav until the session is ready. That is why the sheet is still null at the
  // end.
  app.nav.openSubView({view: 'QR'});
  app.nav.onOpenZaloGroups();
  phone.pageTells('onZaloSessionReady', {cookies: 'session=2', imei: 'phone-1'});
  await pass();
  expect(view()).toMatchObject({subView: 'GROUPS', sheet: null});
});

test('groups that are found while none is watched are shown, but not over a conversation', async () => {
  const {app, chat, view} = await openTab({watched: []});
  const reload = async () => {
    await app.zalo.onScanGroups();
    return view().subView;
  };
  chat.openInbox();
  expect(await reload()).toBe('GROUPS');
  // An open room is what keeps the found groups from changing the view here.
  chat.openThread({threadId: '5', threadName: 'Lan', threadType: 'USER'});
  expect(await reload()).toBe('CHAT');
});

test('whoever links another account is shown its groups, though the phone watches some', async () => {
  const {phone, view} = await openTab();
  const signIn = async (uid: string) => {
    phone.pageTells('onZaloSessionReady', {cookies: `session of ${uid}`, imei: 'phone-1', uid});
    await pass();
    return view().subView;
  };
  expect(await signIn('driver')).toBe('CHAT');
  // The groups are offered only when acceptsAs goes from one non-empty value to another, so a
  // first value alone does not bring them up.
  expect(await signIn('colleague')).toBe('GROUPS');
});
