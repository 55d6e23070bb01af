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
  await app.device.handleCallPhone('gọi sau');
  expect(phone.opened).toEqual(['tel:+84912345678']);
  phone.canOpen = false;
  await app.device.handleCallPhone('0912345678');
  expect(phone.toastTexts()).toEqual(['Không mở được ứng dụng Gọi điện.']);
});
