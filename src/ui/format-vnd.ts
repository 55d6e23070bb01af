import {positive} from '../base/guards';
import {formatShortPrice} from '../core/filters/labels';

/** "300k", "1,25tr"; without a price "Mọi giá", as a filter's lowest price reads. */
export function formatVndCompact(price: number | null | undefined): string {
  const vnd = positive(price);
  return vnd === undefined ? 'Mọi giá' : formatShortPrice(vnd);
}
