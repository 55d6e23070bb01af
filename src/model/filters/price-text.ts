import {groupThousands} from '../../base/figures';
import {parseMinPriceVnd} from '../../base/typed-price';

export {
  formatPriceEditText as formatMinPriceInput,
  parseMinPriceVnd as parseDriverPriceInputToVnd,
} from '../../base/typed-price';

/** What the typed text means; nothing while the field is empty. */
export function explainPrice(text: string): string | undefined {
  if (!text.trim()) return undefined;
  const vnd = parseMinPriceVnd(text);
  return vnd ? `= ${groupThousands(vnd)} đ` : '= Mọi giá (không giới hạn)';
}
