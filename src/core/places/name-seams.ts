import {matchAt} from '../text/words';
import type {AliasOccurrence} from './alias-trie';

/**
 * Leaves out what only looks like a name where one ends and the next begins, or the offer goes on: "đông hoàng" in
 * "Hà Đông Hoàng Mai", "đông trà" in "Hà Đông trả Gia Lâm". Takes and gives them by where they begin.
 */
export function dropSeams<Name extends AliasOccurrence>(text: string, names: Name[]): Name[] {
  let end = 0;
  const areApart = names.every(({startIndex, endIndex}) => {
    const isApart = startIndex >= end || endIndex <= end;
    end = Math.max(end, endIndex);
    return isApart;
  });
  if (areApart) return names;

  /** Where the longest name ends that begins at an offset. */
  const ends = new Map<number, number>();
  for (const {startIndex, endIndex} of names) ends.set(startIndex, Math.max(endIndex, ends.get(startIndex) ?? 0));
  /** Where the longest name begins that ends at an offset: of "Thái Hà Đông Anh" not "hà đông". */
  const starts = new Map<number, number>();

  const isSeam = ({startIndex, endIndex}: AliasOccurrence) => {
    for (let at = startIndex + 1; at < endIndex; at++) {
      if (text[at] !== ' ') continue;
      const isBegun = (starts.get(at) ?? startIndex) < startIndex || BEFORE_PLACE.has(text.slice(startIndex, at));
      if (isBegun && ((ends.get(at + 1) ?? endIndex) > endIndex || matchAt(GOES_ON, text, at + 1))) return true;
    }
    return false;
  };
  return names.filter(name => {
    if (isSeam(name)) return false;
    const {startIndex, endIndex} = name;
    starts.set(endIndex, Math.min(startIndex, starts.get(endIndex) ?? startIndex));
    return true;
  });
}

/** "Trả Gia Lâm", "mai Đông Hà đi Huế" */
const BEFORE_PLACE = new Set(['tra', 'don', 'mai']);
const GOES_ON = /(?:don|tra|tien|nhan|chay|bao|lam|van|anh (?:em|nao|chi|oi|a)|(?:dong|nam) (?:khach|nguoi|xe|nay))\b/y;
