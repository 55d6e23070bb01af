import {ROUND_TRIP_PHRASES, wholeWord} from '../words';
import {type Clause, LEADS, sum} from './ride-clauses';

/** A post tells its terms twice, and still of one ride: there and back, or with a second pickup. */
export function isOneTrip(text: string, clauses: Clause[], rides: Clause[][]): boolean {
  if (EACH.test(text)) return false;
  const [first = [], ...others] = rides;
  const goesOn = hasOneFare(clauses) ? (ride: Clause[]) => continues(ride, first, others.length) : comesBack;
  return (
    (ROUND_TRIP.test(text) && !rides.every(isWhole)) || (hasOneFare(clauses) && TOTAL.test(text)) || others.some(goesOn)
  );
}

const hasOneFare = (clauses: Clause[]) => clauses.filter(({terms}) => terms.has('fare')).length < 2;

/** "17h về", "quay lại HN", "đón Cầu Giấy 7h30": with one fare for all, the car goes on. */
function continues(ride: Clause[], first: Clause[], others: number): boolean {
  const {ends, leads} = sum(ride);
  if (ends === 0) return ride.some(clause => LEADS.test(clause.ride));
  const [start = '', end = ''] = placesOf(first);
  const places = placesOf(ride).join();
  return (
    (ends === 1 && PICKS_UP.test(ride[0]?.ride ?? '')) ||
    PICKS_UP_TOO.test(ride[0]?.ride ?? '') ||
    (leads && places === start) ||
    (others === 1 && places === `${end},${start}`)
  );
}

/** Each way is offered by itself: "14h HN - HP 250, 19h HP - HN 250". */
const isWhole = (ride: Clause[]) => sum(ride).ends === 2 && sum(ride).terms.has('fare');

/** "18h về thêm 800": it names no place, since the first ride has. */
const comesBack = (ride: Clause[]) => sum(ride).ends === 0 && ride.some(clause => GOES_BACK.test(clause.ride));

const placesOf = (ride: Clause[]) => ride.flatMap(({places}) => places.map(({locationId}) => locationId)).slice(0, 2);

const PICKS_UP = /\bdon\b/;
const PICKS_UP_TOO = /\b(?:don|ghe) them\b/;
/** A fare for each ride or customer. */
export const EACH =
  /\b(?:moi|dong gia|tung|(?:deu|cung)(?= \d))\b|\/ ?(?:k|khach|nguoi|ghe|xe|cuoc|luot)\b|\dk? ?mot (?:nguoi|khach|ghe|xe)\b/;
/** A fare for all customers together: "450/2k". */
const TOTAL = /\b(?:tong|ca (?:2|hai|xe|chuyen))\b|\/ ?[2-9] ?(?:k|kh|khach|ng|nguoi|ghe)\b/;
/** Not "9h20 về Ngọc Khánh", whoever knows that place, nor "về 2 đầu", to either end. */
const GOES_BACK =
  /\bve\b(?! 2 dau| (?!(?:them|lai|cung|luon|trong|thi|nua|tinh|la|khi|som|muon|sau|truoc)\b)[a-z]{2,} [a-z]{2})|\bquay lai\b/;
const ROUND_TRIP = wholeWord(...ROUND_TRIP_PHRASES);
