import {extractPriceVnd} from '../money/prices';
import {extractLocationHits} from '../places/location-hits';

/** The ride form tells of a ride: a way, a fare or a time. */
export const isRideLike = (ride: string) => RIDE_CUE.test(ride);

export const hasFare = (ride: string) => extractPriceVnd(ride) !== null;

/** From where, to where, and for how much or when. */
export const isOwnRide = (ride: string) => hasFareOrTime(ride) && namesBothEnds(ride);

/** "hn - hp", also "hn hp"; "don my dinh cau giay" names two ends of one side. */
export const namesBothEnds = (ride: string) =>
  namesRoute(ride) ||
  (!ONE_SIDE.test(ride) && new Set(extractLocationHits(ride).map(({locationId}) => locationId)).size > 1);
const ONE_SIDE = /^(?:diem )?(?:don\b(?!.*\btra\b)|(?:tra|ghe|qua)\b)/;

export const namesRoute = (ride: string) => WAY_BETWEEN_WORDS.test(ride);

export const hasFareOrTime = (ride: string) => FARE_OR_TIME.test(ride) || BARE_FARE.test(ride);

const WAY = '->|\\b(?:ve|di|len|xuong)\\b';
const THOUSANDS = '\\b\\d{2,4} ?k\\b';
const GROUPED = '\\b\\d{1,3}[.,]\\d{3}';
const FARE = `${THOUSANDS}|\\b\\d+ ?tr|${GROUPED} ?(?:d|vnd)\\b`;
const BARE_FARE = /\b[1-9]\d0(?!\d)/;

const RIDE_CUE = new RegExp(
  `${WAY}|${FARE}|\\b\\d{1,2} ?[hg:] ?\\d{0,2}\\b|\\b(?:nb|hn|hp|qn|tsn|sg|dn|vt|don|tra)\\b`,
);

/** Not "đi ngay", "đi ib", "đi 2 khách", "về 15h" and "về lại". */
const LEAD = 'len|xuong|ve(?! \\d| lai\\b)|di(?! \\d| (?:ngay|luon|chung|cung|lai|ib|alo)\\b)';
const FARE_OR_TIME = new RegExp(`${FARE}|\\b\\d{1,2}[hg:]\\d{0,2}\\b`);
/** All words that lead somewhere, as "sang", over to, where it is not the morning. */
const ANY_LEAD = `\\b(?:${LEAD}|ra|vao|den|sang(?<=[a-z] sang)(?! (?:mai|nay|som)\\b))\\b`;
/** Not "khách về Cầu Giấy" and "ai đi ib": who goes is no place. */
const WAY_BETWEEN_WORDS = new RegExp(
  `\\b(?!(?:khach|nguoi|xe|em|ae|ai|nao)\\b)[a-z][a-z\\d]+ ?(?:->?|${ANY_LEAD}) ?[a-z]{2}`,
);
