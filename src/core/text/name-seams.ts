import type {AliasOccurrence} from '../places/alias-trie';
import {matchAt} from './words';

/**
 * Leaves out what only looks like a name where one ends and the next begins, or the offer goes on: "đông hoàng" in
 * "Hà Đông Hoàng Mai", "đông trà" in "Hà Đông trả Gia Lâm".
 */
export function dropSeams(text: string, names: AliasOccurrence[]): AliasOccurrence[] {
  const inOrder = [...names].sort((a, b) => a.startIndex - b.startIndex);
  if (!inOrder.some(({startIndex}, i) => startIndex < (inOrder[i - 1]?.endIndex ?? 0))) return names;

  /** Where the longest name ends that begins at an offset. */
  const ends = new Map<number, number>();
  for (const {startIndex, endIndex} of names) ends.set(startIndex, Math.max(endIndex, ends.get(startIndex) ?? 0));
  /** Where the longest name begins that ends at an offset: of "Thái Hà Đông Anh" not "hà đông". */
  const starts = new Map<number, number>();

  const isSeam = ({startIndex, endIndex}: AliasOccurrence) => {
    for (let at = startIndex + 1; at < endIndex; at++) {
      if (text[at] !== ' ') continue;
      const isBegun = (starts.get(at) ?? startIndex) < startIndex || text.slice(startIndex, at) === 'tra';
      if (isBegun && ((ends.get(at + 1) ?? endIndex) > endIndex || matchAt(GOES_ON, text, at + 1))) return true;
    }
    return false;
  };
  const seams = new Set<AliasOccurrence>();
  for (const name of inOrder) {
    const {startIndex, endIndex} = name;
    if (isSeam(name)) seams.add(name);
    else starts.set(endIndex, Math.min(startIndex, starts.get(endIndex) ?? startIndex));
  }
  return seams.size > 0 ? names.filter(name => !seams.has(name)) : names;
}

const GOES_ON = /(?:don|tra|chay|bao|lam|van|anh (?:em|nao|chi|oi|a)|(?:dong|nam) (?:khach|nguoi|xe|nay))\b/y;
