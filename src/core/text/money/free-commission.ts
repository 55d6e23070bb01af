import {anyOf, wholeWord} from '../words';

/** The offer pays no commission: "free", in whatever way it is typed. */
export const detectFreeCommission = (rideText: string) => FREE.test(rideText);

/** The ride goes direct, without other passengers picked up on the way. */
export const detectDirectNoConsolidate = (rideText: string) => DIRECT.test(rideText);

/** Pattern source for free, fre, ffree, fri, fry, feee, reee and their like; bound it on both sides. */
const SPELLINGS = ['f+r+(?:e+|i+|y+)', 'f+e{3,}', 'f{2,}i{2,}', 'fere', 'r+e{3,}r*'];
export const FREE_SPELLING = anyOf(SPELLINGS);

const FREE = wholeWord(...SPELLINGS);
const DIRECT = wholeWord('ko om', 'khong om');
