/** What the groups read in place of a customer's number. */
export const DEFAULT_PHONE_MASK_PLACEHOLDER = '(nhắn riêng lấy SĐT)';

export interface PhoneMaskResult {
  maskedText: string;
  /** As 0 and nine digits, each once, in text order. */
  extractedPhones: string[];
  maskedCount: number;
}

/** Hides every mobile number of a ride's text. */
export function maskVietnamesePhones(text: string, placeholder = DEFAULT_PHONE_MASK_PLACEHOLDER): PhoneMaskResult {
  const found: string[] = [];
  const maskedText = text.replace(PHONES, phone => {
    found.push(`0${phone.replace(/\D/g, '').slice(-9)}`);
    return placeholder;
  });
  return {maskedText, extractedPhones: [...new Set(found)], maskedCount: found.length};
}

export const extractVietnamesePhones = (text: string): string[] => maskVietnamesePhones(text).extractedPhones;

const GAP = '(?:[ \\t]*[.-][ \\t]*|[ \\t])?';
const PHONES = new RegExp(`(?<![\\d+])(?:0|\\+?84${GAP}(?:\\(?0\\)?${GAP})?)[35789](?:${GAP}\\d){8}(?!\\d)`, 'g');

/** Pasted numbers come with wide, double or unbreakable blanks. Each becomes one that a number may have. */
export const closeNumberGaps = (text: string) => text.replace(NUMBER_GAPS, ' ');

const NUMBER_GAPS = /(?<=[\d.()-])[^\S\r\n]+(?=[\d.()-])/g;

/** "0912***678": enough to know the customer by. */
export function redactPhonePreview(phone: string): string {
  const number = phone.trim();
  return number.length < 7 ? number : `${number.slice(0, 4)}***${number.slice(-3)}`;
}

export interface BroadcastPhonePreview {
  extractedPhones: string[];
  redactedPhones: string[];
  maskedText: string;
  /** What the groups would read. */
  effectiveText: string;
  maskPhone: boolean;
  /** They would read a number, too. */
  isPublicExposureWarning: boolean;
  summaryText: string;
}

/** What becomes of the numbers in a text that is about to go out. */
export function buildBroadcastPhonePreview(
  text: string,
  maskPhone = false,
  placeholder?: string,
): BroadcastPhonePreview {
  const {maskedText, extractedPhones} = maskVietnamesePhones(text, placeholder);
  const redactedPhones = extractedPhones.map(redactPhonePreview);
  const phones = `${extractedPhones.length} SĐT (${redactedPhones.join(', ')})`;
  const summaryText =
    extractedPhones.length === 0
      ? 'Chưa phát hiện số điện thoại trong nội dung cuốc'
      : maskPhone
        ? `Đã giữ riêng ${phones} để gửi riêng cho tài xế nhận cuốc`
        : `Cảnh báo: phát hiện ${phones} đang gửi công khai trên nhóm`;
  return {
    extractedPhones,
    redactedPhones,
    maskedText,
    effectiveText: maskPhone ? maskedText : text,
    maskPhone,
    isPublicExposureWarning: !maskPhone && extractedPhones.length > 0,
    summaryText,
  };
}
