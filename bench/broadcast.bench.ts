/*
 * Checks that hiding phone numbers stays linear on texts that almost contain one.
 */
import {closeNumberGaps, maskVietnamesePhones} from '../src/model/broadcast/phone-mask';
import {type Comparison, makeHostile} from './harness';

/** Texts that nearly hold a number, again and again. */
const HOSTILE = [
  ['', '0912 345 67 ', ''],
  ['84', ' ', 'x'],
  ['', '09 ', ''],
  ['', 'không chín ', ''],
] as const;

const hide = (text: string) => maskVietnamesePhones(closeNumberGaps(text));

export default HOSTILE.map(parts => {
  // Twice the length should take about twice the time. A quadratic pattern would take four times
  // as long and miss the 2.5.
  const {text, name} = makeHostile(parts, 40_000);
  const half = makeHostile(parts, 20_000).text;
  return {
    what: `hide the numbers of ${name} (40 000 signs)`,
    run: () => hide(text),
    against: 'one of 20 000',
    other: () => hide(half),
    atMost: 2.5,
  };
}) satisfies Comparison[];
