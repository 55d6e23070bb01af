/**
 * Guesses the tone of a message from known Vietnamese phrases, and takes it for a success when
 * none is found.
 */
export type ToastTone = 'success' | 'warning' | 'error';

/** Reads the tone of a message from its wording. Whoever reports a refusal in other words passes the tone. */
export function inferToastTone(text: string): ToastTone {
  const message = text.trim().toLowerCase();
  // A leading mark settles it before any phrase is looked for, so "✓ … cảnh báo" is no warning.
  if (/^[✓⚡]/u.test(message)) return 'success';
  return TONE_WORDS.find(([, words]) => words.some(word => message.includes(word)))?.[0] ?? 'success';
}

/**
 * The order decides: a message with "không có kết nối" and "vui lòng kiểm tra" is an error.
 * Phrases must be in lower case, as the message is lowered before the search.
 */
const TONE_WORDS: [ToastTone, string[]][] = [
  [
    'error',
    [
      'không thể',
      'không mở được',
      'không bật được',
      'không tìm thấy',
      'không tải được',
      'không phát được',
      'không bắn',
      'không gửi được',
      'chưa gửi được',
      'chưa lấy được',
      'chưa bật được',
      'thất bại',
      'bị lỗi',
      'sự cố',
      'hết hạn',
      'bị đăng xuất',
      'từ chối',
      'đăng nhập trên thiết bị khác',
      'không có kết nối',
      'không có quyền',
    ],
  ],
  [
    'warning',
    [
      'cảnh báo',
      'hơi nhanh',
      'bấm quay lại',
      'hãy ',
      'chưa có',
      'chưa cấp',
      'chưa bật',
      'tạm ngưng',
      'tạm dừng',
      'tạm tắt',
      'vui lòng đợi',
      'vui lòng kiểm tra',
      'đã huỷ',
      'đã dừng',
      'đã tắt',
      'không còn',
    ],
  ],
];
