import {notAfter, notBefore, wholeWord} from '../words';

// They take the talk of a post, without its places.

/** Somebody is to drive, or a passenger looks for a car: "cần xe", "bác nào rảnh đón giúp em", "cho em đi ké". */
export const seeksDriver = (words: string) => NEEDS_DRIVER.test(words) || MAY_SEEK.test(words);

/** Not "ai đi": a driver with seats left asks that, too. */
export const needsDriver = (words: string) => NEEDS_DRIVER.test(words);

const ANYONE = `(?:${notAfter('thi', 'ai')}|nao${notBefore('cung')})`;
const SELF = '(?:em|minh|tui|toi|chau)';

const NEEDS_DRIVER = wholeWord(
  `${notAfter('ai|co|khong', '(?:can|tim)')} (?:(?:gap|them) )?(?:\\d+ )?(?:xe|tai${notBefore('khoan|lieu')}|nguoi (?:don|cho|chay|lay))`,
  `${ANYONE} (?:(?!(?:co|em|minh|ma)\\b)[a-z]+ ){0,4}(?:nhan|lay|chay|don|gan|ranh|tien|thay|con|trong|rong)${notBefore('roi|chua|khach|cuoc')}`,
  'ae (?:nhan|lay|chay|don)',
  '(?:giup|gium|dum|ho) (?:em|minh|toi|tui|chi|co|voi)',
  '(?:nhan|lay|chay|don|cho|cam|mang|thay|lam|tim|cuu|di)(?: (?:tiep|lai|luon))? (?:giup|gium|dum|ho)',
  notAfter('ai|nao|ae', '(?:nhuong|pass|nha|sang) (?:lai|ae|cuoc|keo|khach)'),
);
const MAY_SEEK = wholeWord(
  `${ANYONE} (?:co|con) xe`,
  `${ANYONE} (?:di|ve|qua)${notBefore('roi|thi|chua')}`,
  `co (?:xe|chuyen) nao${notBefore('bi|mat|vua|cua|nhat|thay')}`,
  `cho ${SELF} (?:di|ve|qua giang|xin (?:di|gia|\\d (?:ghe|cho|slot)))`,
  `${SELF} can (?:di|ve|len|ra|xuong|vao|gui)`,
);
