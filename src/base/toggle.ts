/** Takes it out of the list, or puts it at the end. */
export const toggle = <T>(list: readonly T[], one: T): T[] =>
  list.includes(one) ? list.filter(other => other !== one) : [...list, one];
