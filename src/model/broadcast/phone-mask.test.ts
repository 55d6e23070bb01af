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
  expect(maskVietnamesePhones(`đón ${phone}k, ${phone}`)).toEqual({
    maskedText: 'đón (nhắn riêng lấy SĐT)k, (nhắn riêng lấy SĐT)',
    extractedPhones: ['0912345678'],
    maskedCount: 2,
  });
});

test.each(['0212345678', '09123456789', '10912345678', '+0912345678', '0912345\n678'])('%s is no number', text => {
  expect(maskVietnamesePhones(text)).toEqual({maskedText: text, extractedPhones: [], maskedCount: 0});
});

test.each(['0912  345  678', '0912\u00a0345\u00a0678', '0912\u00a0-\u00a0345\t\t678', '+84\u00a0(0)\u2003912 345 678'])(
  'also %j is hidden once its gaps are closed',
  phone => {
    expect(maskVietnamesePhones(closeNumberGaps(`7h  ${phone}`)).maskedText).toBe('7h  (nhắn riêng lấy SĐT)');
    expect(closeNumberGaps('0912\n345678')).toBe('0912\n345678');
  },
);

test('a preview tells what becomes of the numbers', () => {
  const text = 'Nội Bài 280k 0912345678, 0987654321';
  expect(buildBroadcastPhonePreview(text, true)).toMatchObject({
    effectiveText: 'Nội Bài 280k (nhắn riêng lấy SĐT), (nhắn riêng lấy SĐT)',
    isPublicExposureWarning: false,
    summaryText: 'Đã giữ riêng 2 SĐT (0912***678, 0987***321) để gửi riêng cho tài xế nhận cuốc',
  });
  expect(buildBroadcastPhonePreview(text, false)).toMatchObject({effectiveText: text, isPublicExposureWarning: true});
});
