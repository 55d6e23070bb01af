/** Pattern sources for the ways in which an amount is typed: each reader bounds them and takes those that it needs. */
export const THOUSAND = '(?:k|nghin|ngan)';
export const MILLION = '(?:tr|trieu|cu(?! chi\\b))'; // "quận 7 Củ Chi"
export const THOUSANDS = `\\d{2,4}\\s*${THOUSAND}`; // 350k
export const MILLIONS = `\\d{1,2}(?:[.,]\\d{1,3})?\\s*${MILLION}`; // 1,2 tr
/** "Trăm" and not "trạm", a station. */
const TRAM = 'tram(?! *(?:thu phi|bot|sac|xang|dung|met|k?m|cay|khach|nguoi)\\b)';
export const HUNDREDS = `[1-9]\\d?\\s*(?:lit|xi|${TRAM})`; // 3 lit
export const GROUPED = '[1-9]\\d{1,2}[.,]\\d{3}'; // 350.000
