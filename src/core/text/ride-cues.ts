/** The ride form tells of a ride: a way, a fare or a time. */
export const isRideLike = (ride: string) => RIDE_CUE.test(ride) || PICKUP_OR_DROP_OFF.test(ride);

/** "don" and "tra" alone do not count: drivers also write "trả" of a ride that they give back. */
export const hasNarrowRideCue = (ride: string) => RIDE_CUE.test(ride);

/** The line alone says from where to where, and for how much or when. */
export const isRouteLine = (ride: string) => ROUTE.test(ride) && FARE_OR_TIME.test(ride);

export const hasRouteAndPrice = (ride: string) => DIRECTION.test(ride) && PRICE.test(ride);

const WAY = '->|\\b(?:ve|di|len|xuong)\\b';
const THOUSANDS = '\\b\\d{2,4} ?k\\b';
const GROUPED = '\\b\\d{1,3}[.,]\\d{3}';
const FARE = `${THOUSANDS}|\\b\\d+ ?tr|${GROUPED} ?(?:d|vnd)\\b`;

const RIDE_CUE = new RegExp(`${WAY}|${FARE}|\\b\\d{1,2} ?[hg:] ?\\d{0,2}\\b|\\b(?:nb|hn|hp|qn|tsn|sg|dn|vt)\\b`);
const PICKUP_OR_DROP_OFF = /\b(?:don|tra)\b/;

const ROUTE = new RegExp(`${WAY}|\\bsang\\b| - `);
const FARE_OR_TIME = new RegExp(`${FARE}|\\b\\d{1,2}[hg:]\\d{0,2}\\b`);

const DIRECTION = new RegExp(`${WAY}|\\bsang\\b|[a-z] ?- ?[a-z]`);
const PRICE = new RegExp(`${THOUSANDS}|\\b\\d+ ?tr(?:ieu)?(?![a-z])|${GROUPED}\\b`);
