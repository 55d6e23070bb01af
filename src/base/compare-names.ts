let compare: Intl.Collator['compare'] | undefined;

/** The Vietnamese order. Only for lists that are shown: it takes a phone long. */
export function compareNames(one: string, other: string): number {
  compare ??= new Intl.Collator('vi').compare;
  return compare(one, other);
}
