import {type AliasOccurrence, findAliases, type NameList} from '../../places/alias-trie';
import type {LocationDictionary} from '../../places/location-dictionary';
import {seesOff} from '../spelling/typed-accents';
import {shareBeginnings} from '../words';
import {
  after,
  anywhere,
  before,
  type ContextTest,
  claimPlace,
  isBeforePlace,
  leadsToAirport,
  type SearchedOffer,
} from './place-context';
import {leadsOn} from './route-structure';
import {AIRPORT_WORDS, type Airport, findAirportOf, findTownAirport} from './town-airports';

/** "San bay" or "ga t1" mean the airport of the region, unless the offer names one. Takes its places in text order. */
export function findAirportWords(
  offer: SearchedOffer,
  places: AliasOccurrence[],
  dictionary: LocationDictionary,
): AliasOccurrence[] {
  const {byId, matchesTarget} = dictionary;
  if (places.some(({locationId}) => byId.get(locationId)?.kind === 'airport')) return [];
  const isSeenOff = seesOff(offer.text, offer.rawText);
  if (!isSeenOff && !holdsAirportWord(offer)) return [];
  const [first] = places;
  const airport = AIRPORTS[findRegion(places, dictionary)];
  if (!byId.has(airport.id)) return [];

  const near = findAirportNear(places, dictionary);
  const words = findAliases(airport.words, offer.text);
  const generic = words.flatMap(word => {
    const next = places.find(({startIndex}) => startIndex === word.endIndex + 1); // "Sân bay HP về Thái Bình"
    const meant = (next && findAirportOf(next.locationId, dictionary)) ?? near;
    return AIRPORT_WORDS.has(word.alias) && meant && claimPlace(offer, word) ? {...word, ...meant} : [];
  });
  if (!near) return generic;
  if (generic.length === 0 && isSeenOff) {
    return findAliases(airport.seenOff, offer.text)
      .filter(word => claimPlace(offer, word))
      .map(word => ({...word, alias: 'sb'}));
  }
  if (generic.length > 0) return generic;
  /** The other places are one end of the ride, in the town of the airport. */
  const isHome = places.every(({locationId, startIndex}, i) => {
    const gap = offer.text.slice(places[i - 1]?.endIndex ?? startIndex, startIndex);
    return matchesTarget(locationId, [airport.home]) && !leadsOn(gap);
  });
  const mayBeTerminal = (isHome && (first || leadsToAirport(offer))) || speaksOfFlying(offer);
  return words.filter(
    word => (!TERMINALS.has(word.alias) || (mayBeTerminal && isTerminal(offer, word))) && claimPlace(offer, word),
  );
}

/** What "the airport" means beside these places: that of their town or their region, if that isn't too far. */
export function findAirportNear(
  places: readonly Pick<AliasOccurrence, 'locationId'>[],
  dictionary: LocationDictionary,
  fareVnd: number | null = null,
): Airport | undefined {
  const region = findRegion(places, dictionary);
  const own = findTownAirport(places, dictionary, fareVnd);
  return own ?? (places[0] && isFarFromAirports(places[0], region) ? undefined : {locationId: AIRPORTS[region].id});
}

const findRegion = ([first]: readonly Pick<AliasOccurrence, 'locationId'>[], {byId}: LocationDictionary) =>
  byId.get(first?.locationId ?? '')?.region ?? 'north';

/** "Khách bay SG 9h, đón Cầu Giấy": the car does not go where the flight does. Districts have no airport. */
export function dropFlightEnds(offer: SearchedOffer, places: AliasOccurrence[], {byId}: LocationDictionary) {
  if (!offer.text.includes('bay')) return places;
  const mayBeFlownTo = (id: string) => byId.get(id)?.parentId === undefined && byId.get(id)?.kind !== 'airport';
  const driven = places.filter(place => !isBehindFlight(offer, place) || !mayBeFlownTo(place.locationId));
  return driven.length > 0 ? driven : places;
}
const isBehindFlight = before(16, '(?<!\\b(?:san|ai|xe|thu) )bay(?: (?:di|vao|ra|tu))?');

const nameList = (locationId: string, aliases: Iterable<string>): NameList => ({
  aliasIndex: Array.from(aliases, alias => ({alias, locationId})),
});

const TERMINALS = new Set(['t1', 't2', 't3']);
const WORDS = [
  ...AIRPORT_WORDS,
  ...'ga quoc te|ga quoc noi|sanh quoc te|sanh quoc noi|ga t1|ga t2|ga t3|phi truong|terminal'.split('|'),
  ...TERMINALS,
];

const holdsAirportWord = anywhere(...shareBeginnings(WORDS.map(word => word.replaceAll(' ', ' ?'))));

/** Home: where people say "the airport" and mean this one. */
const describeAirport = (id: string, home: string) => ({
  id,
  home,
  words: nameList(id, WORDS),
  seenOff: nameList(id, ['tien']),
});

const AIRPORTS = {
  north: describeAirport('noi_bai', 'ha_noi'),
  central: describeAirport('da_nang', 'da_nang'),
  south: describeAirport('tan_son_nhat', 'tp_hcm'),
};

/** The towns of the centre lie far apart, and Phú Quốc in the sea. */
const isFarFromAirports = ({locationId}: Pick<AliasOccurrence, 'locationId'>, region: keyof typeof AIRPORTS) =>
  region === 'central' ? !['da_nang', 'hoi_an'].includes(locationId) : locationId === 'phu_quoc';

/** "t2" may also be a Monday or a building. */
const isTerminal: ContextTest = (offer, word) => !isDayOrBuilding(offer, word) && !isBeforePlace(offer, word);

const isDayOrBuilding = before(20, 'sang|chieu|toi|trua|ngay|thu|toa|tang|thap|chung cu|block|ct');
const speaksOfFlying = anywhere('ga|sanh|cua|cot|noi bai|tsn|sb|san bay|quoc te|quoc noi|terminal|ha canh|chuyen bay');

/** A bare "108" is the hospital only where people go or come: mostly it is a house, a road or a price. */
export function findHospital108(offer: SearchedOffer, {byId}: LocationDictionary): AliasOccurrence[] {
  if (!offer.text.includes('108') || !byId.has(HOSPITAL)) return [];
  return findAliases(HOSPITAL_108, offer.text).filter(name => isHospital(offer, name) && claimPlace(offer, name));
}

const HOSPITAL = 'hai_ba_trung';
const HOSPITAL_108 = nameList(HOSPITAL, ['108']);

const isHospital: ContextTest = (offer, name) =>
  !/[.,]/.test(offer.text.charAt(name.startIndex - 1) + offer.text.charAt(name.endIndex)) &&
  (isArrival(offer, name) || isDeparture(offer, name)) &&
  !isAddress(offer, name) &&
  !isAmount(offer, name) &&
  !isBeforePlace(offer, name);

const isArrival = before(24, '[1-9] *k|khach|ghep|tu|o|tai|don|do|hang|gui|ve|di|len|xuong|ra|sang|den|toi|tra|->|-');
const isDeparture = after(24, 've|di|len|xuong|ra|sang|den|toi|->|-(?= |$)');
const isAddress = before(24, 'so|ngo|ngach|hem|duong|pho|toa|nha|tang|lo|cong|ql|tl|dt|ct|phong|can|km|xe|chuyen|chot');
const isAmount = after(24, 'k|tr|trieu|d|vnd|dong|m|km|kg|cm|mm|duong|pho|ngo');
