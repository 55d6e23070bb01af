import {getDefaultLocationDictionary, type LocationDictionary} from '../../places/location-dictionary';
import {liesInProvince} from '../../places/new-provinces';
import {GROUPED, MILLIONS, THOUSANDS} from '../money/price-forms';
import {maskSeatGheForWaypoints} from '../people-and-cars/tickets-and-seats';
import {SEEN_OFF, tellDirections} from '../spelling/typed-accents';
import {DAY_PERIODS, endsWithSpaced, MINUTE_UNIT, notAfter, wholeWord} from '../words';
import type {LocationHit} from './location-hits';
import {ADDRESS_GAP} from './spots';
import {findCity} from './town-airports';

/** Where an offer picks up, drops off and stops between: place ids. */
export interface RouteStructure {
  originId: string | null;
  destId: string | null;
  waypointIds: string[];
  /** The ride ends where it began; the destination is where it turns. */
  comesBack?: true;
}

/** Tells the roles of the places by the words before them, and where these say nothing, by the order of mention. */
export function extractRouteStructure(
  text: string,
  named: readonly LocationHit[],
  rawText?: string,
  dictionary: LocationDictionary = getDefaultLocationDictionary(),
): RouteStructure {
  const hits = named.filter((hit, i) => !tellsWhichAirport(hit, named[i - 1]));
  const [first] = hits;
  if (!first) return {originId: null, destId: null, waypointIds: []};

  const cues = tellDirections(maskSeatGheForWaypoints(text, rawText), rawText);
  const places = nameExactly(cues, leaveOutProvinces(text, hits, dictionary), dictionary);
  const follow = (way: LocationHit[]) => completeRoute(chooseEnds(readStops(cues, way, dictionary)), dictionary);
  if (places.length > 1) return follow(places);
  const before = cues.slice(0, first.startIndex);
  const role = classifyRoleBefore(before);
  if (hits.length > 1 && role === 'neutral') return follow(hits); // "hung ha thai binh"

  const only = places[0] ?? first;
  const isAirport = namesAirport(only, dictionary);
  const isReached =
    role === 'neutral'
      ? (isAirport && SEES_OFF.test(cues)) || WAY_AHEAD.test(before.slice(-48)) || GLUED_DASH.test(before)
      : role === 'destination';
  const [originId, destId] = isReached ? [null, only.locationId] : [only.locationId, null];
  return {originId, destId, waypointIds: []};
}

const SEES_OFF = wholeWord(SEEN_OFF);

/** "Sb đn" is one place. */
const tellsWhichAirport = (town: LocationHit, before: LocationHit | undefined) =>
  before?.locationId === town.locationId &&
  before.endIndex + 1 === town.startIndex &&
  AIRPORT.test(before.matchedAlias);
export const namesAirport = ({locationId, matchedAlias}: LocationHit, {byId}: LocationDictionary) =>
  AIRPORT.test(matchedAlias) || byId.get(locationId)?.kind === 'airport';
/** Some towns are known by the names of their airports, too. */
const AIRPORT = /^(?:sb|san bay)\b/;

/** "Kiến Xương, Thái Bình" and "Thái Bình Kiến Xương": the province only tells where the district lies. */
function leaveOutProvinces(text: string, hits: readonly LocationHit[], dictionary: LocationDictionary) {
  const liesIn = (province: LocationHit, near: LocationHit | undefined) =>
    near !== undefined &&
    near.locationId !== province.locationId &&
    liesInProvince(near, province.locationId, dictionary) &&
    ADDRESS_GAP.test(
      text.slice(Math.min(near.endIndex, province.endIndex), Math.max(near.startIndex, province.startIndex)),
    );
  return hits.filter((hit, i) => !liesIn(hit, hits[i - 1]) && !liesIn(hit, hits[i + 1]));
}

/** "Về quê Thái Bình", "đi sân bay quốc tế Nội Bài": of an only place, the way may be told some words before. */
const WAY_AHEAD =
  /(?:^|[ ,])(?:di|ve|ra|len|xuong|vao|vo|toi|den)(?! (?:gap|luon|ngay|lien|som|xe|khach|ghep|chung|cung|lai|duoc|nhe|nha|a)\b)(?: (?!(?:don|tu|o|tai|cho|xe|khach)\b)[a-z]+){1,5} *$/;

/** "Xóm Đình- hn": the ride begins at a place that nobody knows. */
const GLUED_DASH = /[a-z]{2}- ?$/;

/** "HN - Quảng Ninh: 5h Móng Cái": behind its hour a ride may name one end more exactly than the heading above it. */
function nameExactly(cues: string, hits: LocationHit[], {getAncestorsAndSelf}: LocationDictionary): LocationHit[] {
  const places = hits.slice(0, 2);
  for (const [i, hit] of hits.entries()) {
    if (i < 2) continue;
    const liesIn = ({locationId}: LocationHit) =>
      locationId !== hit.locationId && getAncestorsAndSelf(hit.locationId).has(locationId);
    const end = BEHIND_TERM.test(cues.slice(hits[i - 1]?.endIndex, hit.startIndex)) ? places.findIndex(liesIn) : -1;
    const named = places[end];
    if (named) places[end] = {...hit, startIndex: named.startIndex, endIndex: named.endIndex};
    else places.push(hit);
  }
  return places;
}
/** "… 5h - Tiền Hải", "… 9h 2 khách Móng Cái" */
const BEHIND_TERM = /\d[a-z]*(?: (?:khach|nguoi|sang|trua|chieu|toi))? ?-? ?$/;

type Role = 'origin' | 'destination' | 'waypoint' | 'neutral';

/** The role that the text before a place gives it. Later: it is not the first place of the offer. */
export function classifyRoleBefore(text: string, isLater = false): Role {
  const tail = tailOf(text);
  const role = ROLE_CUES.find(([, cue]) => cue.test(tail))?.[0] ?? 'neutral';
  return role === 'neutral' && isLater && UP_TO.test(tail) ? 'destination' : role;
}

/** The last words, without what belongs to the place: "trả ga T2 Nội Bài". A colon makes a label: "Trả: Mỹ Đình". */
const tailOf = (text: string) =>
  text
    .slice(-24)
    .replace(ADDRESS_PART, ' ')
    .replace(/ *: *$/, '');
const KINDS_OF_PLACES = [
  'thanh pho|tp|thi xa|tx|quan|q|huyen|h|thi tran|tt|phuong|p|xa|(?:nha )?ga|sanh|cong|cua|toa|so(?: nha)?|duong|pho|ngo',
  'khu|kdt|kcn|chung cu|khach san|ks|benh vien|bv|ben(?: xe)?|bx|truong|dai hoc|dh|cho|cau',
].join('|');
const ADDRESS_PART = new RegExp(` (?:(?:${KINDS_OF_PLACES})(?:\\.| t?\\d{1,3}| quoc (?:te|noi))? +)+$`);

/** The first that fits decides. */
const ROLE_CUES: readonly (readonly [Role, RegExp])[] = [
  ['waypoint', endsWithSpaced('ghe', 'qua', 'don them', 'tra them', 'tat qua')],
  ['destination', endsWithSpaced(notAfter('vua|moi|dang', 'tra (?:o|tai)'), SEEN_OFF, '(?:ve|quay) lai', 'quay ve')],
  ['origin', endsWithSpaced('don', 'diem don', notAfter('dai', 'tu'), 'xuat phat', 'o', 'tai', '(?:ga|sanh) den')],
  // Morning ("sáng") and evening ("tối"), not "over to" and "to".
  ['neutral', /\b(?:\d{1,2} *[hg:] *(?:\d{1,2} *(?:phut|ph|p)?)?|buoi) +(?:sang|toi) *$/],
  [
    'destination',
    endsWithSpaced('tra', 'diem tra', 've', 'di', 'len', 'xuong', 'ra', 'vao', 'vo', 'toi', 'den', 'sang', '->', '-'),
  ],
];
const SEEN_OFF_FROM = endsWithSpaced(SEEN_OFF);
/** "nen" is "lên" mistyped, but also "should". */
const UP_TO = endsWithSpaced('(?<!\\b(?:khong|ko|k|cho|vi) +)nen');

interface Stop {
  hit: LocationHit;
  place: string;
  role: Role;
  /** All that stands between it and the place before. */
  gap: string;
  /** The last words of that. */
  tail: string;
  /** Somebody is met there, and not only "ở" that place. */
  isPickup: boolean;
}

/** Gives each place its role, by the words around it. Leaves out those that are only mentioned along the way. */
function readStops(cues: string, hits: readonly LocationHit[], dictionary: LocationDictionary): Stop[] {
  const stops: Stop[] = [];
  const airport = SEES_OFF.test(cues) ? hits.findLastIndex(hit => namesAirport(hit, dictionary)) : -1;
  for (const [i, hit] of hits.entries()) {
    const gap = cues.slice(hits[i - 1]?.endIndex ?? 0, hit.startIndex);
    const tail = tailOf(gap);
    const isPriced = PRICE.test(cues.slice(hits[0]?.endIndex, hit.startIndex));
    if (i > 1 && (ON_THE_WAY.test(gap) || (isPriced && NEARBY.test(tail)))) continue;

    const last = stops.at(-1);
    const [ahead, behind] = [cues.slice(hit.startIndex), cues.slice(hit.endIndex, hits[i + 1]?.startIndex)];
    let role = classifyRoleBefore(gap, i > 0);
    if (last && role === 'neutral') {
      const isPair = gap === ' ' && GO.test(last.tail); // "đi Hà Nội Hải Phòng"
      if (!PRICE.test(gap) && (leadsOn(gap) || isPair)) role = 'destination';
      // "Đón Hà Đông, Thanh Xuân"; but "về Mỹ Đình, NB" begins at the airport.
      const isNext = NEXT_OF_LIST.test(gap) && last.role !== 'waypoint';
      if (isNext && !(last.role === 'destination' && namesAirport(hit, dictionary))) role = last.role;
    }
    const isMet = role === 'waypoint' && picksUp(behind);
    if (i === 0 && isMet) role = 'origin';
    if (i === 0 && DASH.test(tail) && leadsAway(behind)) role = 'neutral'; // "7h - X về Y"
    if (ahead.startsWith(SEEN_OFF)) role = 'destination';
    const isSeenOff = i < airport && SEEN_OFF_FROM.test(tail) && !namesAirport(hit, dictionary);
    if (isSeenOff) role = 'origin'; // "Tiễn Cầu Giấy nb"
    const isPickup = isMet || isSeenOff || PICKS_UP.test(gap) || NEXT_OF_LIST.test(gap);
    stops.push({hit, place: hit.locationId, role, gap, tail, isPickup});
  }
  return stops;
}

interface Ends {
  originId: string | null;
  destId: string | null;
  /** The hit that tells where the ride ends. */
  destHit: LocationHit | undefined;
  waypointIds: Set<string>;
  stops: Stop[];
}

/** The first pickup, the last place to which the ride leads, and what lies between. */
function chooseEnds(stops: Stop[]): Ends {
  const origins = stops.filter(({role}) => role === 'origin');
  let start = origins.find(({isPickup}) => isPickup) ?? origins[0];
  const first = stops.find(({role}) => role !== 'waypoint');
  const waypointIds = new Set<string>();
  let end: Stop | undefined;
  let last: Stop | undefined;
  for (const stop of stops) {
    const {place, role, gap, tail} = stop;
    const isKnown = place === end?.place || waypointIds.has(place);
    if (role === 'waypoint') {
      if (first?.role !== 'neutral' || place !== first.place) waypointIds.add(place); // "Huế đi Đà Nẵng, ghé Lăng Cô"
    } else if (role === 'origin') {
      if (stop !== start && stop.isPickup && place !== start?.place && !isKnown) waypointIds.add(place);
    } else if (role === 'destination' && !isKnown) {
      // In "đi X về Y" and "đi X - Y" the ride begins in X, but not in "đi X, khách Z về Y".
      const isBareGo = end !== undefined && end === first && end === last && GO.test(end.tail);
      if (isBareGo && !start && (GOES_BACK.test(gap) || BACK.test(tail))) start = end;
      else if (end && !(isBareGo && (gap === ' ' || DASH.test(tail)))) waypointIds.add(end.place);
      end = stop;
    }
    if (role !== 'waypoint') last = stop;
  }
  return {originId: start?.place ?? null, destId: end?.place ?? null, destHit: end?.hit, waypointIds, stops};
}

/** "Đón Hà Đông, Thanh Xuân", "trả Cầu Giấy và Hà Đông" */
const NEXT_OF_LIST = /^ ?(?:,|va|\+|&|\/) ?$/;
const PICKS_UP = wholeWord('don');
const ACROSS = endsWithSpaced('qua');
const PRICE = wholeWord(THOUSANDS, MILLIONS, GROUPED);
const ON_THE_WAY = wholeWord('tien duong');
const NEARBY = endsWithSpaced('sat', 'gan', 'cach');
const GO = endsWithSpaced('di', 'ra', 'len', 'xuong', 'vao', 'vo', 'sang', 'toi', 'den');
const GOES_BACK = wholeWord('ve');
const BACK = endsWithSpaced('len', 'xuong', 'ra', 'vao', 'vo', 'toi', 'den');
const DASH = endsWithSpaced('->', '-');

/** "Qua X đón khách về Y" begins in X, "qua X đón Y" does not. */
const picksUp = (gap: string) => /^ *don\b/.test(gap) && classifyRoleBefore(gap) !== 'origin';
const leadsAway = (gap: string) => classifyRoleBefore(gap) === 'destination';

/** Between two places, a direction word or a dash counts wherever it stands, unless it belongs to a clock time. */
export const leadsOn = (gap: string) => DIRECTION.test(gap.replace(CLOCK_TIMES, ' ').trim());

const DIRECTION = /->|-$|(?:^| )-(?: |$)|\b(?:ve|di|len|xuong|ra|vao|toi|den|sang)\b/;
const CLOCK_TIME = `\\d{1,2} *[hg:](?: *\\d{1,2}(?: *${MINUTE_UNIT})?)?`;
const CLOCK_TIMES = new RegExp(
  `\\b(?:\\d{1,2}-)?${CLOCK_TIME}(?:[-/]${CLOCK_TIME})?(?: *(?:${DAY_PERIODS}))?(?![a-z\\d])`,
  'g',
);

/** What the cues left open follows from the order of mention. */
function completeRoute(
  {originId, destId, destHit, waypointIds, stops: all}: Ends,
  dictionary: LocationDictionary,
): RouteStructure {
  const hits = all.map(({hit}) => hit);
  // "Biên Hòa qua Thủ Đức" ends there when nothing else tells where.
  const crossedTo =
    all.findLast(({role, tail, isPickup}, i) => i > 0 && role === 'waypoint' && !isPickup && ACROSS.test(tail))
      ?.place ?? null;
  const ends = hits.filter(({locationId}) => !waypointIds.has(locationId));
  const candidates = [...new Set(ends.map(({locationId}) => locationId))];
  /** Of "hn hp đón Long Biên" the way leads to Hải Phòng: Hà Nội is the town around the pickup. */
  const findOther = (end: string | null) =>
    candidates.find(id => !dictionary.getAncestorsAndSelf(end ?? '').has(id)) ?? candidates.find(id => id !== end);

  const [start] = hits;
  const stops = [...waypointIds];
  const turn = stops.pop();
  const isStart = start?.locationId === destId && destHit !== start;
  const pickup = originId ?? (isStart ? destId : findOther(destId)) ?? null;
  const isAroundPickup = destId !== null && dictionary.getAncestorsAndSelf(pickup ?? '').has(destId);
  // Not "Gia Lâm ghé Bắc Ninh về HN", "trả Bắc Ninh, HN", nor "Cầu Giấy đi Nội Bài - HN".
  const isLedAway =
    all.some(({place, role}) => place === turn && role === 'destination') &&
    all.some(({hit, gap}) => hit === destHit && leadsOn(gap)) &&
    findCity(turn ?? '', dictionary) !== destId;
  if (turn && isAroundPickup && (pickup === destId || isLedAway)) {
    return {originId: pickup, destId: turn, waypointIds: stops, comesBack: true}; // "hn di hp ve hn"
  }

  const last = hits.at(-1);
  const end = destHit ?? (last && AIRPORT.test(last.matchedAlias) ? last : undefined); // "Hoà Khánh sb"
  const isInOneTown = candidates.length === 1 && isNamedBefore(end, hits);
  const [first] = all;
  const passedStart = first?.role === 'neutral' && waypointIds.has(first.place) ? first.place : null; // "Q7 - Thủ Đức - Vũng Tàu"
  if (originId !== destId || isInOneTown) {
    const dest = destId ?? findOther(originId) ?? crossedTo ?? (isInOneTown ? originId : null);
    return {
      originId: originId ?? findOther(destId) ?? (isInOneTown ? destId : passedStart),
      destId: dest,
      waypointIds: [...waypointIds].filter(id => id !== dest),
    };
  }

  const [origin = null, ...others] = candidates;
  const dest = others.pop() ?? crossedTo;
  return {originId: origin, destId: dest, waypointIds: [...waypointIds, ...others].filter(id => id !== dest)};
}

/** A trip within one place, which the offer calls by two names: "ha noi di hn". */
const isNamedBefore = (place: LocationHit | undefined, hits: LocationHit[]) =>
  place !== undefined &&
  hits.some(
    hit =>
      hit.startIndex < place.startIndex &&
      hit.locationId === place.locationId &&
      hit.matchedAlias !== place.matchedAlias,
  );
