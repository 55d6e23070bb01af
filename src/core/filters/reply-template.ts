import {formatAmount, formatMinuteHHMM} from '../../base/figures';

/** What is known of a ride when it is answered. */
export interface ReplyRouteContext {
  priceVnd: number | null;
  originName: string | null;
  destName: string | null;
  departureMinute: number | null;
  seatCount: number | null;
}

/** Fills in the ride. What is not known goes together with the words around it. */
export function renderReplyTemplate(template: string, ride: ReplyRouteContext): string {
  if (!template.includes('{')) return template;
  const values = new Map(PLACEHOLDERS.map(({name, format}) => [name, format(ride)]));
  const missing = PLACEHOLDERS.filter(({name}) => values.get(name) === '');
  const leavesGaps = missing.some(({name}) => template.toLowerCase().includes(name));
  return missing
    .reduce((text, {phrase}) => text.replace(phrase, ''), template.replace(BLANKS, ' '))
    .replace(/\{\w+\}/g, written => values.get(written.toLowerCase()) ?? written)
    .split('\n')
    .map(line => (leavesGaps ? LEFTOVERS.reduce((text, leftover) => text.replace(leftover, ''), line) : line))
    .map(line => line.replace(BLANKS, ' ').trim())
    .join('\n')
    .trim();
}

interface Placeholder {
  name: string;
  /** Empty when not known. */
  format: (ride: ReplyRouteContext) => string;
  /** What goes with it then. */
  phrase: RegExp;
}

const PLACEHOLDERS: readonly Placeholder[] = [
  {
    name: '{gio}',
    format: ({departureMinute}) => (isKnown(departureMinute) ? formatMinuteHHMM(departureMinute) : ''),
    phrase: /(?<![^\s,.;:!?([])lúc[ \t]+\{gio\}/gi,
  },
  {
    name: '{gia}',
    format: ({priceVnd}) => (isKnown(priceVnd) && priceVnd > 0 ? formatAmount(priceVnd) : ''),
    phrase: /(?<![^\s,.;:!?([])giá[ \t]+\{gia\}/gi,
  },
  {name: '{diem_don}', format: ({originName}) => originName?.trim() ?? '', phrase: /\{diem_don\}[ \t]*→[ \t]*/gi},
  {name: '{diem_den}', format: ({destName}) => destName?.trim() ?? '', phrase: /[ \t]*→[ \t]*\{diem_den\}/gi},
  {
    name: '{so_cho}',
    format: ({seatCount}) => (isKnown(seatCount) && seatCount > 0 ? `${Math.trunc(seatCount)} chỗ` : ''),
    phrase: /\{so_cho\}/gi,
  },
];

const isKnown = (value: number | null): value is number => Number.isFinite(value);

/** Thinned out first, too: a phrase would be tried from each blank of a long run. */
const BLANKS = /[ \t]{2,}/g;

const DANGLING_ARROWS = [/^\s*→\s*/, /\s*→\s*(?=[,.;!?]|$)/g];

/** What makes no sense any more once values are missing, in the order in which it shows. */
const LEFTOVERS: readonly RegExp[] = [
  /\(\s*\)/g,
  ...DANGLING_ARROWS,
  /(?<![^\s(,.;:!?])(?:lúc|giá|đón)(?=\s*(?:[,.;!?]|$))/gi,
  ...DANGLING_ARROWS,
  /\s+(?=[,.;!?])/g,
  /,+(?=[,.;!?])/g,
  /^[,;]\s*/,
];
