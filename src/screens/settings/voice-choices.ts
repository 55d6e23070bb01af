/*
 * Holds the options for chime, voice, speech rate, gain and text size, and maps a stored number
 * onto one of the listed keys, so that a choice can be marked even for a value that is not listed.
 */
import type {AudioSettings} from '../../store/display-settings';

interface Choice {
  key: number;
  label: string;
}

export const CHIME_MODES = [
  {key: 'off', label: 'Tắt'},
  {key: 'vip', label: 'Chỉ nhóm VIP'},
  {key: 'all', label: 'Tất cả'},
] as const;

export const CHIME_LINES: Record<AudioSettings['chimeMode'], string> = {
  off: 'Không phát tiếng chuông khi có cuốc mới',
  vip: 'Chỉ kêu chuông với cuốc từ nhóm VIP',
  all: 'Phát chuông cho mọi cuốc phù hợp',
};

export const VOICES = [
  {key: 0, label: 'Giọng Nữ'},
  {key: 1, label: 'Giọng Nam'},
] as const;

export const RATES: readonly Choice[] = [
  {key: 0.85, label: 'Chậm'},
  {key: 1, label: 'Chuẩn'},
  {key: 1.15, label: 'Nhanh'},
  {key: 1.3, label: 'Rất nhanh'},
];

export const GAINS: readonly Choice[] = [
  {key: 0, label: 'Chuẩn'},
  {key: 6, label: 'To vừa'},
  {key: 10, label: 'Rất to'},
  {key: 12, label: 'Cực to'},
];

export const TEXT_SCALES: readonly Choice[] = [
  {key: 1, label: 'Vừa 100%'},
  {key: 1.15, label: 'Lớn 115%'},
  {key: 1.3, label: 'Rất lớn 130%'},
];

// A stored value need not be one of the choices: the nearest is marked, of two the smaller one. Without one it is the usual.

export const findNearestRate = (rate: number) => findNearest(RATES, rate, 1);
export const findNearestGainDb = (gainDb: number) => findNearest(GAINS, gainDb, 0);
export const findNearestTextScale = (textScale: number) => findNearest(TEXT_SCALES, textScale, 1);

function findNearest(choices: readonly Choice[], value: number, usual: number): number {
  // Comparisons with NaN are false, so without this the first choice would win: 0.85 for a broken
  // rate instead of 1.
  if (!Number.isFinite(value)) return usual;
  const distance = ({key}: Choice) => Math.abs(key - value);
  // The strict comparison keeps the earlier choice on a tie, which is the smaller one as long as
  // the lists ascend: a gain of 8 is 2 away from both 6 and 10 and gives 6.
  return choices.reduce((best, choice) => (distance(choice) < distance(best) ? choice : best)).key;
}
