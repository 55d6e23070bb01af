import {remember} from '../../base/remember';
import {PLACE_TYPE_PREFIXES} from '../geo/corridor-places';
import {ADMIN_WORD, stripLeadingAdminWord} from '../geo/geo-text';
import {AIRPORT, listAreas, listAreasOfTown, listNamesakes, type PlaceAreas} from '../places/areas';
import {getIdsByAlias, type LocationDictionary} from '../places/location-dictionary';
import {getNamedSpots} from '../places/more-names';
import {getSurroundings} from '../places/own-areas';
import {REGIONS} from '../places/regions';
import {findDistrict, findTowns, type Town} from '../places/towns';
import {foldTerm} from '../places/unique-terms';
import {extractLocationHits} from '../text/places/location-hits';
import {AIRPORT_WORDS} from '../text/places/town-airports';
import {foldWords} from '../text/ride-text';
import {isTypedAs} from '../text/spelling/typed-accents';
import {findLandmark} from './landmark-names';

/** What a driver means by a name that he types. */
export interface TypedName {
  /** Of each place that may be meant: a ride fits that begins or ends in one. */
  areas: readonly string[];
  /** The districts around a town. */
  nearby: readonly string[];
  /** What to look for in the text of an offer, as its reader doesn't know the name, or could mistake it. */
  words: readonly string[];
  /** Where such words mean the place: in a district, if that is known, or a province. None: anywhere. */
  around: readonly string[];
}

/** Reads the name as it is read in offers. Beside: what he calls the other end. */
export const readTypedName = (typed: string, beside: string, dictionary: LocationDictionary): TypedName =>
  getReader(dictionary)(isShared(typed) ? beside : '')(typed);

/** Filters and clusters name the same places over and over. */
const getReader = remember(new WeakMap<LocationDictionary, (beside: string) => NameReader>(), dictionary =>
  remember(new Map<string, NameReader>(), beside =>
    remember(new Map<string, TypedName>(), typed => readName(typed, beside, dictionary)),
  ),
);

type NameReader = (typed: string) => TypedName;

function readName(typed: string, beside: string, dictionary: LocationDictionary): TypedName {
  const tell = (places: readonly PlaceAreas[]) => {
    const areas = [...new Set(places.map(({own}) => own))];
    return {areas, nearby: areas.flatMap(area => getSurroundings(dictionary).get(area) ?? [])};
  };
  if (isShared(typed)) {
    return {...tell(readBeside(typed, beside, dictionary)), words: HA_DONG.test(typed) ? [] : [typed], around: []};
  }

  const landmark = findLandmark(typed);
  const names = [typed, ...(landmark?.names ?? [])];
  const places = names.flatMap(name => findPlaces(name, dictionary));
  const contexts = landmark?.contexts.flatMap(context => readPlaces(context, dictionary)) ?? [];
  const around = contexts.length > 0 ? contexts : places;
  const meant = tell(places.filter(place => around.some(({province}) => province === place.province)));
  const {ride} = foldTerm(typed);
  const [place] = readPlaces(ride, dictionary);
  // Offers tell by their other places whether a street or an estate is meant. Of "Thất Khê Lạng Sơn" only the province is read.
  const isSpot = getNamedSpots().has(ride);
  const isOnMap = () => findTowns(stripLeadingAdminWord(ride), dictionary).length > 0;
  const isSure = place && (isSpot ? isLarge(ride, place, dictionary) : !isOnMap());
  return {
    ...meant,
    words: isSure && !landmark && meant.areas.length === 1 ? [] : names,
    around: [...new Set(around.map(other => (landmark || !isSpot ? other.province : other.around)))],
  };
}

function findPlaces(name: string, dictionary: LocationDictionary): readonly PlaceAreas[] {
  const {ride} = foldTerm(name);
  const region = REGIONS.get(ride)?.flatMap(part => findPlaces(part, dictionary));
  if (region) return region;
  const namesake = findNamesakeIn(ride, dictionary);
  if (namesake) return [listAreasOfTown(namesake, dictionary)];
  const read = readPlaces(name, dictionary);
  if (read.length > 1) return read;
  const plainName = stripLeadingAdminWord(ride);
  const namesakes = findTowns(plainName, dictionary);
  const typed = namesakes.filter(town => town.level === 'district' && isTypedAs(town.name, name, false));
  const spots = listNamesakes(name, dictionary);
  // "Phù Yên" is no Phú Yên.
  if (read.length === 0 && typed.length > 0) return [...spots, ...typed.map(town => listAreasOfTown(town, dictionary))];
  const known = [...read, ...spots];
  if (known.some(place => isLarge(plainName, place, dictionary))) return known;
  const towns = namesakes.filter(({level}) => known.length === 0 || level === 'district');
  return [...known, ...towns.map(town => listAreasOfTown(town, dictionary))];
}

/** "Hoàng Mai Nghệ An", where a mere "Hoàng Mai" is that of Hà Nội. */
export function findNamesakeIn(name: string, dictionary: LocationDictionary): Town | undefined {
  const words = name.split(' ');
  const isElsewhere = (town: Town) => {
    const {province} = listAreasOfTown(town, dictionary);
    return findPlaces(town.name, dictionary).every(place => place.province !== province);
  };
  const namesakes = words.flatMap((_, i) => {
    const [district, province] = [words.slice(0, i).join(' '), words.slice(i).join(' ')];
    const towns = findTowns(district, dictionary).filter(({areas}) => areas.length === 2 && areas[1] === province);
    return towns.filter(town => town.locationId && isElsewhere(town));
  });
  return namesakes[0];
}

/** A district or more. */
const isLarge = (name: string, place: PlaceAreas, dictionary: LocationDictionary) =>
  dictionary.byId.has(place.own) || findDistrict(name, place.province, dictionary) !== undefined;

/** Each stands for several places: "VT - TSN" begins in Vũng Tàu, "VT - HN" in Vũ Thư. */
export const isShared = (name: string) => SHARED_NAMES.has(foldTerm(name).ride);
const SHARED_NAMES = new Set('tp tt dh hh th vt hd ct qn bh'.split(' '));

/** "hd" may be Hải Dương, too. */
const HA_DONG = /hđ/i;

/** Beside nothing "TH" is Thanh Hóa, as in the dictionary; who means Tiền Hải still finds these letters. */
function readBeside(name: string, beside: string, dictionary: LocationDictionary): readonly PlaceAreas[] {
  const {ride} = foldTerm(name);
  const ownId = getIdsByAlias(dictionary).get(ride);
  if (!beside && !HA_DONG.test(name))
    return ownId ? [listAreas({matchedAlias: ride, locationId: ownId}, dictionary)] : [];
  const hits = extractLocationHits(`${ride} - ${foldTerm(beside).ride}`, dictionary, `${name} - ${beside}`);
  return hits.filter(({startIndex}) => startIndex === 0).map(hit => listAreas(hit, dictionary));
}

const ANY_AIRPORT: PlaceAreas = {own: AIRPORT, around: AIRPORT, province: AIRPORT, all: [AIRPORT]};

/** None where anything else is told. */
function readPlaces(name: string, dictionary: LocationDictionary): readonly PlaceAreas[] {
  const {ride} = foldTerm(name);
  if (AIRPORT_WORDS.has(ride)) return [ANY_AIRPORT];
  const picked = ride.includes(' / ') && dictionary.entries.find(place => foldTerm(place.name).ride === ride);
  if (picked) return [listAreas({matchedAlias: foldWords(picked.name), locationId: picked.id}, dictionary)]; // "Gia Lâm / Ocean Park"
  const text = ride.replace(' - ', ' ');
  const hits = extractLocationHits(text, dictionary, name);
  const isKnown = getIdsByAlias(dictionary);
  const places = hits.map(hit => listAreas(hit, dictionary));
  const isNamed = hits.every(({startIndex, locationId, matchedAlias, spot}, i) => {
    const before = text
      .slice(hits[i - 1]?.endIndex ?? 0, startIndex)
      .replace(/[ ,.]+/g, ' ')
      .trimStart();
    const isWhole = places[i]?.own === locationId && !places[i]?.all.includes(AIRPORT);
    const isKind = before.replace(ADMIN_WORD, '') === '' || (!isWhole && KIND.test(before));
    return isKind && (spot || isKnown.has(matchedAlias)); // Not "ga T1"
  });
  if (!isNamed || !ENDING.test(text.slice(hits.at(-1)?.endIndex))) return [];
  // "Nguyễn Trãi, Thanh Xuân", and of "sân bay Phú Bài" the first, as both are the airport
  return places.filter(
    ({own, all}, i) =>
      !places.some((other, j) => other.own !== own && other.all.includes(own) && (j < i || !all.includes(other.own))),
  );
}

/** A letter may have got stuck: "Hà nộii". */
const ENDING = /^[a-z]{0,2} *$/;
const KIND = new RegExp(`^(?:${PLACE_TYPE_PREFIXES.join('|')}|vin|vinhomes) $`);
