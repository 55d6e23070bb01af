/** What is often added to a price: "đ" is a driver's word for ten thousand. */
export const QUICK_PRICE_CHIPS = ['+1đ', '-1đ', '+2đ', '-2đ', 'free'] as const;

/** Once: whoever presses a second time only wants to be sure. */
export function addPriceNote(text: string, note: (typeof QUICK_PRICE_CHIPS)[number]): string {
  const ride = text.trimEnd();
  return ride.includes(note) ? ride : `${ride} ${note}`;
}
