/*
 * Runs the device actions through a whole test app and reads what the fake phone recorded: copied
 * texts, opened links, toasts and questions. The tests pin down that success is told only after
 * the phone has done its part, and which links open at once, after a question, or not at all.
 */
import {expect, test} from 'vitest';
import {startTestApp} from '../testing/start-test-app';

test('says that a number was copied only when it was', () => {
  const {app, phone} = startTestApp();
  app.device.handleCopyPhone(' 0912 345 678 ');
  phone.canCopy = false;
  app.device.handleCopyPhone('0987654321');
  expect(phone.copied).toEqual(['0912 345 678']);
  expect(phone.toasts).toEqual([
    {text: '✓ Đã chép SĐT 0912 345 678', tone: 'success'},
    {text: 'Không sao chép được, vui lòng thử lại.', tone: 'warning'},
  ]);
});

test('dials a number however it is written, and says when the phone cannot', async () => {
  const {app, phone} = startTestApp();
  await app.device.handleCallPhone('+84 912.345-678');
  // No digit and no plus sign is left of this text, so nothing is dialled and no toast appears
  // either.
  await app.device.handleCallPhone('gọi sau');
  expect(phone.opened).toEqual(['tel:+84912345678']);
  phone.canOpen = false;
  await app.device.handleCallPhone('0912345678');
  expect(phone.toastTexts()).toEqual(['Không mở được ứng dụng Gọi điện.']);
});

test.each<[link: string | undefined, asks: boolean, outcome: string]>([
  [undefined, false, 'Đường dẫn này không an toàn nên không thể mở.'],
  ['http://zalo.example/a', false, 'Đường dẫn này không an toàn nên không thể mở.'],
  ['https://', false, 'Đường dẫn video không hợp lệ.'],
  ['https://zalo.example@video.example/a', false, 'Đường dẫn này không an toàn nên không thể mở.'],
  ['https://video.example\\.zalo.example/a', false, 'Đường dẫn này không an toàn nên không thể mở.'],
  [' HTTPS://Media.Zalo.Example./a b', false, 'https://media.zalo.example./a%20b'],
  ['https://notzalo.example/a', true, 'https://notzalo.example/a'],
  ['https://zalo.example.video.example/a', true, 'https://zalo.example.video.example/a'],
])('the link %j of a video', async (link, asks, outcome) => {
  const {app, phone} = startTestApp();
  await app.device.openLinkSafely(link, 'video');
  // Both lists are joined, so a link that opened and also raised a toast would fail here.
  expect([...phone.opened, ...phone.toastTexts()]).toEqual([outcome]);
  expect(phone.questions).toHaveLength(Number(asks));
});
