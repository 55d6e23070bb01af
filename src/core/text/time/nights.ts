import {STAY, WEEKDAY} from '../words';

/** How many nights a round trip takes: "2n1đ", "T7 đi, chiều CN về". */
export function countNights(text: string): number {
  const [, told] = NIGHTS.exec(text) ?? [];
  if (told) return Number(told);
  const [, leaves, comes, back = comes] = WEEKDAYS.exec(text) ?? [];
  return leaves && back ? (numberOf(back) - numberOf(leaves) + 7) % 7 : 0;
}

const NIGHTS = new RegExp(`\\b${STAY}\\b`);
const WEEKDAYS = new RegExp(`\\b(${WEEKDAY})\\b.*?(?:\\b(${WEEKDAY}) ve\\b|\\bve (?:[a-z]+ )?(${WEEKDAY})\\b)`);

/** Monday is "thứ 2", and Sunday ends the week. */
const numberOf = (weekday: string) => Number(/\d/.exec(weekday)?.[0] ?? 8);
