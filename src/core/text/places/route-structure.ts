import {getDefaultLocationDictionary, type LocationDictionary} from '../../places/location-dictionary';
import {GROUPED, MILLIONS, THOUSANDS} from '../money/price-forms';
import {maskSeatGheForWaypoints} from '../people-and-cars/tickets-and-seats';
import {SEEN_OFF, tellDirections} from '../spelling/typed-accents';
import {DAY_PERIODS, endsWithSpaced, MINUTE_UNIT, notAfter, wholeWord} from '../words';
import type {LocationHit} from './location-hits';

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
  const places = leaveOutProvinces(text, hits, dictionary);
  if (places.length > 1) return completeRoute(followCues(cues, places, dictionary));
  const before = cues.slice(0, first.startIndex);
  const role = classifyRoleBefore(before);
  if (hits.length > 1 && role === 'neutral') return completeRoute(followCues(cues, hits, dictionary)); // "hung ha thai binh"

  const only = places[0] ?? first;
  const isAirport = namesAirport(only, dictionary);
  const isReached =
    role === 'neutral'
      ? (isAirport && SEES_OFF.test(cues)) || WAY_AHEAD.test(before.slice(-48)) || isBehindUnknown(before, isAirport)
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
const namesAirport = ({locationId, matchedAlias}: LocationHit, {byId}: LocationDictionary) =>
  AIRPORT.test(matchedAlias) || byId.get(locationId)?.kind === 'airport';
/** Some towns are known by the names of their airports, too. */
const AIRPORT = /^(?:sb|san bay)\b/;

/** "Kiến Xương, Thái Bình" and "Thái Bình Kiến Xương": the province only tells where the district lies. */
function leaveOutProvinces(text: string, hits: readonly LocationHit[], {getAncestorsAndSelf}: LocationDictionary) {
  const liesIn = (province: LocationHit, near: LocationHit | undefined) =>
    near !== undefined &&
    near.locationId !== province.locationId &&
    getAncestorsAndSelf(near.locationId).has(province.locationId) &&
    BETWEEN_ADDRESS_PARTS.test(
      text.slice(Math.min(near.endIndex, province.endIndex), Math.max(near.startIndex, province.startIndex)),
    );
  return hits.filter((hit, i) => !liesIn(hit, hits[i - 1]) && !liesIn(hit, hits[i + 1]));
}

/** "Về quê Thái Bình", "đi sân bay quốc tế Nội Bài": of an only place, the way may be told some words before. */
const WAY_AHEAD =
  /(?:^|[ ,])(?:di|ve|ra|len|xuong|vao|vo|toi|den)(?! (?:gap|luon|ngay|lien|som|xe|khach|ghep|chung|cung|lai|duoc|nhe|nha|a)\b)(?: (?!(?:don|tu|o|tai|cho|xe|khach)\b)[a-z]+){1,5} *$/;

/** "Xóm Đình- hn", "xóm đình nb": the ride begins at a place that nobody knows. Nothing lies in an airport but it. */
const isBehindUnknown = (before: string, isAirport: boolean) =>
  GLUED_DASH.test(before) || (isAirport && UNKNOWN_NAME.test(before));
const GLUED_DASH = /[a-z]{2}- ?$/;
/** Words that stand before the place where a ride begins, and in no name. */
const NO_NAME =
  'khach|nguoi|xe|cuoc|keo|chuyen|ca|em|e|anh|a|bac|ae|ai|nao|nha|nhan|lay|chay|tim|ghep|bao|don|tu|o|tai|gan|san|ga|quoc|' +
  'te|noi|dia|cho|khu|kcn|mai|nay|ngay|sang|trua|chieu|toi|dem|gap|luon';
/** And in none at its beginning: "âu cơ", "thạch bàn", but "mình có", "các bạn". */
const NO_BEGINNING =
  'co|con|can|ban|lich|minh|tui|ben|nhom|hien|dang|van|gio|cac|chao|moi|nuoc|gia|viet|doan|di|ha canh|dung|doi';
const BEFORE_NAME = 'khach|can xe|lich|tu|mai|nay|sang|trua|chieu|toi|dem';
const UNKNOWN_NAME = new RegExp(
  `(?:^|\\d[a-z]* |[^a-z\\d ] ?|\\b(?:${BEFORE_NAME}) )(?!(?:${NO_BEGINNING})\\b)(?:(?!(?:${NO_NAME})\\b)[a-z]{2,} ){2,3}$`,
);

const BETWEEN_ADDRESS_PARTS = /^[ ,(]{1,3}$/;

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
const ADDRESS_PART =
  / (?:(?:(?:nha )?ga|sanh|cong|cua|toa|so(?: nha)?|ngo|khu|kdt|chung cu|khach san|ks|duong|pho)(?: t?\d{1,3}| quoc (?:te|noi))? +)+$/;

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
/** "nen" is "lên" mistyped, but also "should". */
const UP_TO = endsWithSpaced('(?<!\\b(?:khong|ko|k|cho|vi) +)nen');

interface Scan {
  originId: string | null;
  destId: string | null;
  /** The hit that last became the destination. */
  destHit: LocationHit | undefined;
  waypointIds: Set<string>;
  /** The last place behind "qua": the ride ends there when nothing else tells where, "Biên Hòa qua Thủ Đức". */
  crossedTo: string | null;
  /** Without the places that are only mentioned along the way. */
  hits: LocationHit[];
}

function followCues(cues: string, hits: readonly LocationHit[], dictionary: LocationDictionary): Scan {
  const {getAncestorsAndSelf} = dictionary;
  const scan: Scan = {
    originId: null,
    destId: null,
    destHit: undefined,
    waypointIds: new Set(),
    crossedTo: null,
    hits: [],
  };
  let isPriceSeen = false;
  let lastRole: Role = 'neutral';
  /** The first place came without a cue. */
  let isFirstNeutral = false;
  /** Somebody is "ở" the pickup: one that is named as such counts more. */
  let isOnlyThere = false;
  /** The destination stands behind a mere "di": in "di X ve Y" and "di X - Y" it will turn out to be the pickup. */
  let isBareGo = false;

  for (const [i, hit] of hits.entries()) {
    const place = hit.locationId;
    const gap = cues.slice(hits[i - 1]?.endIndex ?? 0, hit.startIndex);
    const tail = tailOf(gap);
    const hasPrice = i > 0 && PRICE.test(gap);
    isPriceSeen ||= hasPrice;

    const isUnderWay: boolean = scan.originId !== null || scan.destId !== null || isFirstNeutral;
    if (i > 1 && isUnderWay && (ON_THE_WAY.test(gap) || (isPriceSeen && NEARBY.test(tail)))) continue;
    scan.hits.push(hit);

    let role = classifyRoleBefore(gap, i > 0);
    if (role === 'neutral' && i > 0 && !hasPrice && (leadsOn(gap) || (isBareGo && gap === ' '))) role = 'destination';
    const isNext = role === 'neutral' && i > 0 && NEXT_OF_LIST.test(gap) && lastRole !== 'waypoint';
    // "Về Hà Đông, NB" begins there.
    if (isNext && !(lastRole === 'destination' && namesAirport(hit, dictionary))) role = lastRole;
    if (role === 'neutral' && i === 1 && LEAVES.test(cues.slice(hit.endIndex)) && isHeading(hits[0], gap, dictionary))
      role = 'origin';
    const isPickup = role === 'waypoint' && picksUp(cues.slice(hit.endIndex, hits[i + 1]?.startIndex));
    if (i === 0 && isPickup) role = 'origin';
    if (cues.startsWith(SEEN_OFF, hit.startIndex) || FLIES_LATER.test(cues.slice(hit.startIndex))) role = 'destination';
    if (i === 0 && DASH.test(tail) && goesOn(cues.slice(hit.endIndex, hits[1]?.startIndex))) role = 'neutral';

    const liesIn = (end: string | null | undefined) =>
      end && place !== end && getAncestorsAndSelf(place).has(end) && BEHIND_TERM.test(gap);
    if (i > 1 && scan.destId !== null) {
      // "Thái Bình - NB: 5h Tiền Hải", "HN - Quảng Ninh 5h Móng Cái"
      if (liesIn(scan.destId)) {
        scan.destId = place;
        scan.destHit = hit;
        continue;
      }
      if (liesIn(scan.originId ?? (isFirstNeutral ? hits[0]?.locationId : null))) {
        scan.originId = place;
        continue;
      }
    }

    lastRole = role;
    if (role === 'waypoint') {
      const isStart = isFirstNeutral && place === hits[0]?.locationId; // "Huế đi Đà Nẵng, ghé Lăng Cô"
      if (!isStart) scan.waypointIds.add(place);
      if (i > 0 && !isPickup && ACROSS.test(tail)) scan.crossedTo = place;
    } else if (role === 'origin') {
      const isPickedUp = PICKS_UP.test(gap) || NEXT_OF_LIST.test(gap);
      if (scan.originId !== null && !isOnlyThere && isPickedUp && ![scan.originId, scan.destId].includes(place)) {
        scan.waypointIds.add(place); // The second pickup.
      }
      if (scan.originId === null || (isOnlyThere && isPickedUp)) scan.originId = place;
      isOnlyThere = !isPickedUp && THERE.test(tail);
    } else if (role === 'neutral') isFirstNeutral ||= !isUnderWay;
    else if (scan.destId === null || (place !== scan.destId && !scan.waypointIds.has(place))) {
      if (scan.destId === null) isBareGo = !isUnderWay && GO.test(tail);
      else {
        if (scan.originId === null && isBareGo && (BACK.test(tail) || GOES_BACK.test(gap))) scan.originId = scan.destId;
        // Of "di X - Y" and "di X Y" X is no stop.
        else if (!isBareGo || !(gap === ' ' || DASH.test(tail))) scan.waypointIds.add(scan.destId);
        isBareGo = false;
      }
      scan.destId = place;
      scan.destHit = hit;
    }
  }
  return scan;
}

/** "… 5h - Tiền Hải", "… 9h 2 khách Móng Cái" */
const BEHIND_TERM = /\d[a-z]*(?: (?:khach|nguoi|sang|trua|chieu|toi))? ?-? ?$/;
/** "Đón Hà Đông, Thanh Xuân", "trả Cầu Giấy và Hà Đông" */
const NEXT_OF_LIST = /^ ?(?:,|va|\+|&|\/) ?$/;
/** "HP: 5h Mỹ Đình đi 250k" goes there, and so does "nb 5h Mỹ Đình đi 180k". */
const isHeading = (first: LocationHit | undefined, behind: string, dictionary: LocationDictionary) =>
  HEADING_ENDS.test(behind) || (HOUR_BETWEEN.test(behind) && first !== undefined && namesAirport(first, dictionary));
const HEADING_ENDS = /^ ?:/;
const HOUR_BETWEEN = /^ \d{1,2}h\d{0,2} (?:(?:sang|trua|chieu|toi|dem) )?$/;
/** "Bay 9h, đón 6h30 Ngọc Hà" leads to the airport; not "bay 9h, đón 11h về Ngọc Hà". */
const FLIES_LATER = /^bay (?:luc )?\d(?!.*\bve\b).*\bdon\b/;
const LEAVES = /^ di(?= *(?:\d|[,.;]|$))/;
const THERE = endsWithSpaced('o', 'tai');
const PICKS_UP = wholeWord('don');
const ACROSS = endsWithSpaced('qua');
const PRICE = wholeWord(THOUSANDS, MILLIONS, GROUPED);
const ON_THE_WAY = wholeWord('tien duong');
const NEARBY = endsWithSpaced('sat', 'gan', 'cach');
const GO = endsWithSpaced('di', 'ra', 'len', 'xuong', 'vao', 'vo', 'sang', 'toi', 'den');
const DASH = endsWithSpaced('->', '-');
const BACK = endsWithSpaced('ve', 'len', 'xuong', 'ra', 'vao', 'vo', 'toi', 'den');

const GOES_BACK = wholeWord('ve');

/** "Qua X đón khách về Y" begins in X, "qua X đón Y" does not. */
const picksUp = (gap: string) => /^ *don\b/.test(gap) && classifyRoleBefore(gap) !== 'origin';

/** "7h - X về Y" begins in X. */
const goesOn = (gap: string) => classifyRoleBefore(gap) === 'destination';

/** Between two places, a direction word or a dash counts wherever it stands, unless it belongs to a clock time. */
const leadsOn = (gap: string) => DIRECTION.test(gap.replace(CLOCK_TIMES, ' ').trim());

const DIRECTION = /->|-$|(?:^| )-(?: |$)|\b(?:ve|di|len|xuong|ra|vao|toi|den|sang)\b/;
const CLOCK_TIME = `\\d{1,2} *[hg:](?: *\\d{1,2}(?: *${MINUTE_UNIT})?)?`;
const CLOCK_TIMES = new RegExp(
  `\\b(?:\\d{1,2}-)?${CLOCK_TIME}(?:[-/]${CLOCK_TIME})?(?: *(?:${DAY_PERIODS}))?(?![a-z\\d])`,
  'g',
);

/** What the cues left open follows from the order of mention. */
function completeRoute({originId, destId, destHit, waypointIds, crossedTo, hits}: Scan): RouteStructure {
  const ends = hits.filter(({locationId}) => !waypointIds.has(locationId));
  const candidates = [...new Set(ends.map(({locationId}) => locationId))];

  const [start] = hits;
  const stops = [...waypointIds];
  const turn = stops.pop();
  const isStart = start?.locationId === destId && destHit !== start;
  if (turn && destId !== null && (originId === destId || (originId === null && isStart))) {
    return {originId: destId, destId: turn, waypointIds: stops, comesBack: true}; // "hn di hp ve hn"
  }

  const last = hits.at(-1);
  const end = destHit ?? (last && AIRPORT.test(last.matchedAlias) ? last : undefined); // "Hoà Khánh sb"
  const isInOneTown = candidates.length === 1 && isNamedBefore(end, hits);
  if (originId !== destId || isInOneTown) {
    const dest = destId ?? candidates.find(id => id !== originId) ?? crossedTo ?? (isInOneTown ? originId : null);
    return {
      originId: originId ?? candidates.find(id => id !== destId) ?? (isInOneTown ? destId : null),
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
