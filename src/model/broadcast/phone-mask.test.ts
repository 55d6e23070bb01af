/*
 * Checks which spellings of a phone number are hidden from the groups and which hours, days and
 * fares stay readable. Plain spellings go straight to maskVietnamesePhones. Looser ones pass
 * through closeNumberGaps first, which rewrites them into a form that the mask recognises, so the
 * order of these two calls matters. The last test follows the result into the preview.
 */
import {expect, test} from 'vitest';
import {buildBroadcastPhonePreview, closeNumberGaps, maskVietnamesePhones} from './phone-mask';

test.each([
  '0912345678',
  '0912 345 678',
  '0912.345.678',
  '0912 - 345 - 678',
  '+84 912 345 678',
  '+84 (0) 912 345 678',
  '84912345678',
  '840912345678',
])('the groups do not read %s', phone => {
  // A letter may follow directly, as in "678k"; only another digit would spoil the match. Both
  // copies count in maskedCount, but the list holds the number once.
  expect(maskVietnamesePhones(`đón ${phone}k, ${phone}`)).toEqual({
    maskedText: 'đón (nhắn riêng lấy SĐT)k, (nhắn riêng lấy SĐT)',
    extractedPhones: ['0912345678'],
    maskedCount: 2,
  });
});

// A landline needs eleven digits, so "0212345678" is one short. A digit or plus in front, an extra
// digit behind or a line break inside also rules a number out.
test.each(['0212345678', '09123456789', '10912345678', '+0912345678', '7+0912345678', '0912345\n678'])(
  '%s is no number',
  text => {
    expect(maskVietnamesePhones(text)).toEqual({maskedText: text, extractedPhones: [], maskedCount: 0});
  },
);

test.each([
  '0912  345  678',
  '0912\u00a0-\u00a0345\t\t678',
  '+84\u00a0(0)\u2003912 345 678',
  '(0912) 345 678',
  '0912,345,678',
  '0912/345/678',
  '0912–345–678',
  '0912_345_678',
  '0912\u200b345\u200b678',
  '(+84)912 345 678',
  '0084 912 345 678',
  '+0912345678',
  '912345678',
  '0 9 1 2 3 4 5 6 7 8',
  '09.12.34.56.78',
  'O912.345.678',
  '𝟎𝟗𝟏𝟐.𝟑𝟒𝟓.𝟔𝟕𝟖',
  'không chín một hai, ba tư năm, sáu bảy tám',
  'Không chín 12 345 678',
  'khong chin mot hai ba tu nam sau bay tam',
  '09-12 345 678',
  '09 12.345.678',
  '912 345 678',
  '0912345\n678',
])('also %j is hidden once its gaps are closed, and nothing beside it', phone => {
  // The hour, the fare and a second number stand right beside the phone, so a pattern that takes
  // one digit too many fails here.
  const text = `7h30/${phone} 350.000, 0987654321/${phone} 2 khách`;
  const {maskedText, extractedPhones} = maskVietnamesePhones(closeNumberGaps(text));
  const hidden = '(nhắn riêng lấy SĐT)';
  expect(maskedText).toBe(`7h30/${hidden} 350.000, ${hidden}/${hidden} 2 khách`);
  expect(extractedPhones).toEqual(['0912345678', '0987654321']);
});

// "3 số 1" means 111, so "0900 3 số 1 3 số 2" becomes 0900111222. Nine spoken digits without the
// leading zero get it back.
test.each([
  ['đón 0912345678350k', 'đón (nhắn riêng lấy SĐT) 350k', '0912345678'],
  ['khách 0900 3 số 1 3 số 2 250k', 'khách (nhắn riêng lấy SĐT) 250k', '0900111222'],
  ['khách không chín không không ba số một ba số hai', 'khách (nhắn riêng lấy SĐT)', '0900111222'],
  [
    'hai trăm hai số chị hoa chín một một một hai hai hai hai tư',
    'hai trăm hai số chị hoa (nhắn riêng lấy SĐT)',
    '0911122224',
  ],
  ['gọi 024 1234 5678', 'gọi (nhắn riêng lấy SĐT)', '02412345678'],
])('of %j the groups read %j', (text, maskedText, phone) => {
  expect(maskVietnamesePhones(closeNumberGaps(text))).toMatchObject({maskedText, extractedPhones: [phone]});
});

// The mask refuses a number right after a digit or plus, so closeNumberGaps has to put a space
// before the plus.
test.each(['0912345678+0987654321', '0912 345 678+84987654321'])('the plus in %s uncovers neither number', text => {
  expect(maskVietnamesePhones(closeNumberGaps(text)).extractedPhones).toEqual(['0912345678', '0987654321']);
});

test('in what is no text there is no number', () => {
  // JSON.parse returns any, which lets null past the type checker.
  const none = JSON.parse('null');
  expect(maskVietnamesePhones(none)).toEqual({maskedText: '', extractedPhones: [], maskedCount: 0});
  expect(buildBroadcastPhonePreview(none)).toMatchObject({effectiveText: '', extractedPhones: []});
});

// Several of these have as many digits as a phone: "05/12 350.000" has ten. "Giá 350 400 450"
// stays because each part is a multiple of five.
test.each([
  '05/12 350.000',
  '05-12 350.000 - 400.000',
  'ngày 7/05 350.000 15h',
  '05.12.2026 15h30',
  '08.00 250.000',
  '05:30 06:30, 1.200k',
  '30F-035.12 350.000',
  '0,5-0,8km 350k',
  'không 5 chỗ, 350.000',
  'có ai đi không? 350.000 - 400.000',
  '0930\n350.000',
  'Giá 350 400 450',
  '0230 350.000 4 chỗ',
  '02.05.2026 350k',
  'số 09 3 số 5 phố Huế',
])('the groups read %j as it is', text => {
  expect(maskVietnamesePhones(closeNumberGaps(text)).maskedText).toBe(text);
});

test('a preview tells what becomes of the numbers', () => {
  // Both numbers are written plainly, since the preview masks without closing gaps first.
  const text = 'Nội Bài 280k 0912345678, 0987654321';
  expect(buildBroadcastPhonePreview(text, true)).toMatchObject({
    effectiveText: 'Nội Bài 280k (nhắn riêng lấy SĐT), (nhắn riêng lấy SĐT)',
    isPublicExposureWarning: false,
    summaryText: 'Đã giữ riêng 2 SĐT (0912***678, 0987***321) để gửi riêng cho tài xế nhận cuốc',
  });
  expect(buildBroadcastPhonePreview(text, false)).toMatchObject({effectiveText: text, isPublicExposureWarning: true});
});
