import {positive} from './guards';
import {wrapMinute} from './minute-of-day';

/** For a time of day: "07:30". Minutes before or past the day are brought into it. */
export function formatMinuteHHMM(minute: number): string {
  const ofDay = wrapMinute(Math.round(minute));
  return [Math.floor(ofDay / 60), ofDay % 60].map(part => String(part).padStart(2, '0')).join(':');
}

/** How long something lasts: "1:05"; hours are told in minutes. */
export const formatMinutesSeconds = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

/** For a fare that is known to be one: "300k", "1,25tr". */
const formatShortPrice = (vnd: number) =>
  vnd < 1_000_000 ? `${Math.round(vnd / 1000)}k` : `${String(Math.round(vnd / 10_000) / 100).replace('.', ',')}tr`;

/** For any amount, also one below a thousand, which stands in full: "500đ". */
export const formatAmount = (vnd: number) => (vnd < 1000 ? `${Math.round(vnd)}đ` : formatShortPrice(vnd));

/** For a price that may be missing, as a filter's lowest price reads then: "Mọi giá". */
export function formatVndCompact(price: number | null | undefined): string {
  const vnd = positive(price);
  return vnd === undefined ? 'Mọi giá' : formatShortPrice(vnd);
}

/** Where each đồng counts: "250.000đ". */
export const formatVndFullVi = (amount: number) => `${groupThousands(amount)}đ`;

/** "250.000". Without Intl, which takes long on the phone. */
export const groupThousands = (amount: number) => String(Math.round(amount)).replace(/\B(?=(?:\d{3})+$)/g, '.');
