import {expect, test} from 'vitest';
import {readAudioSettings, readUiSettings} from '../../store/display-settings';
import {getOemBatteryGuide} from './battery-guides';
import {describeAlerts, describeReply} from './hub-status';
import {findNearestGainDb, findNearestRate, findNearestTextScale} from './voice-choices';

test.each([
  [{}, '4 đang bật · Giọng Nữ'],
  [
    {chimeMode: 'off', ttsEnabled: false, keepAwakeEnabled: false, vibrateEnabled: false, kokoroVoiceId: 1},
    '0 đang bật · Giọng Nam',
  ],
])('the row of the alerts counts what is on: %o', (stored, line) => {
  expect(describeAlerts({audioSettings: readAudioSettings(stored), uiSettings: readUiSettings({})})).toBe(line);
});

test.each([
  ['sys_none', 'Chỉ gửi “nhận”'],
  ['fits', 'a'.repeat(34)],
  ['long', `${'b'.repeat(33)}…`],
  ['deleted', 'Mặc định (“nhận”)'],
])('the row of the answer names the choice %s', (defaultReplyTemplateId, line) => {
  const customReplyTemplates = [
    {id: 'fits', name: 'a'.repeat(34), content: 'ok'},
    {id: 'long', name: 'b'.repeat(35), content: 'ok'},
  ];
  const uiSettings = readUiSettings({defaultReplyText: 'nhận', defaultReplyTemplateId});
  expect(describeReply({uiSettings, customReplyTemplates})).toBe(line);
});

test('a value between two choices marks the nearest', () => {
  expect([1.05, 9, Number.NaN].map(findNearestRate)).toEqual([1, 1.3, 1]);
  expect([3, 8, 11].map(findNearestGainDb)).toEqual([0, 6, 10]);
  expect([0.85, 1.2, 1.45].map(findNearestTextScale)).toEqual([1, 1.15, 1.3]);
});

test('a phone of an unknown maker gets the guide for most phones', () => {
  expect(getOemBatteryGuide('xiaomi').autoStartLabel).toBe('Mở Tự khởi chạy (Xiaomi)');
  for (const family of ['Xiaomi', 'constructor', '', undefined]) {
    expect(getOemBatteryGuide(family).oemFamily).toBe('generic');
  }
});
