/*
 * Runs the settings inside a whole test app: handlers are called as the screen would call them,
 * then the saved state and the toasts are read back. The cases cover switches, the wait before
 * accepting, the removal of a reply template, and the fallback and merging of single fields.
 */
import {expect, test} from 'vitest';
import {startTestApp} from '../testing/start-test-app';

test('a switch changes its own preference, and says which way it went', () => {
  const {app, phone} = startTestApp();
  app.settings.handleChangeThemeMode('dark');
  app.settings.handleToggleReplyWithMention(false);
  app.settings.changePowerSaverMode(true);
  // `autoLockBookedSlot` was not touched by the calls above; it is here to show that another
  // switch keeps its starting value.
  expect(app.saved.getState().uiSettings).toMatchObject({
    themeMode: 'dark',
    replyWithMention: false,
    powerSaverMode: true,
    autoLockBookedSlot: true,
  });
  // Three calls but two toasts, as a change of theme says nothing.
  expect(phone.toastTexts()).toEqual(['Đã tắt trả lời kèm @nhắc tên.', 'Đã bật Chế độ tiết kiệm pin.']);
});

test.each([
  [1500, 1500],
  [750, 0],
  [20_000, 0],
])('a wait of %i ms before accepting is stored as %i, under both its names', (chosen, stored) => {
  // Starts from 500, so a stored 0 must come from the call and can't be left over from the start.
  const {settings, saved} = startTestApp({delayMs: 500}).app;
  settings.handleChangeAutoAcceptDelayMs(chosen);
  expect(saved.getState()).toMatchObject({autoAcceptDelayMs: stored, uiSettings: {autoAcceptDelayMs: stored}});
});

test('whoever had chosen a template that is gone follows the next general choice', () => {
  const [mine, other] = [
    {id: 'custom_tpl_1', name: 'Mã số', content: 'nhận {ma_so}'},
    {id: 'custom_tpl_2', name: 'Lịch sự', content: '{ok} ạ'},
  ];
  // The early stamp tells the rules apart afterwards: the one that loses its template gets the
  // current time, the other keeps 5.
  const rule = {mode: 'NORMAL' as const, updatedAtMs: 5};
  const {saved, settings} = startTestApp({
    saved: {
      customReplyTemplates: [mine, other],
      groupRules: [
        {...rule, groupName: 'Hội Xe', replyTemplateId: mine.id, pinned: true},
        {...rule, groupName: 'Xe Ghép', replyTemplateId: other.id},
      ],
    },
  }).app;
  // Makes the doomed template the general choice too, so that its removal has to clear both the
  // choice and the group rule.
  settings.handleUpdateDefaultReplyTemplateId(mine.id);
  settings.saveCustomReplyTemplates([other]);
  const {groupRules, uiSettings} = saved.getState();
  expect(uiSettings.defaultReplyTemplateId).toBe('sys_none');
  // The clock must stand still between the save and this line for the stamps to be equal.
  // `toEqual` also accepts a `replyTemplateId` that is present but undefined.
  expect(groupRules).toEqual([
    {mode: 'NORMAL', updatedAtMs: Date.now(), groupName: 'Hội Xe', pinned: true},
    {...rule, groupName: 'Xe Ghép', replyTemplateId: other.id},
  ]);
});

test('a blank answer is "ok", and one field of the profile leaves the others alone', () => {
  const {app, phone} = startTestApp();
  app.settings.handleUpdateDefaultReplyText('  ');
  expect(phone.toastTexts()).toEqual(['✓ Đã lưu nội dung trả lời mặc định “ok”.']);

  app.settings.handleUpdateDriverProfile({vehicleSeats: 7});
  // A second, separate change: it must not lose the seats set just before.
  app.settings.onToggleExcludeParcel(true);
  expect(app.saved.getState().driverProfile).toMatchObject({
    vehicleSeats: 7,
    excludeParcels: true,
    onboardingCompleted: true,
  });
});
