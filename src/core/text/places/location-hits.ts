import {type AliasOccurrence, findAliases} from '../../places/alias-trie';
import {getDefaultLocationDictionary, type LocationDictionary} from '../../places/location-dictionary';
import {nameDistrict} from '../../places/more-names';
import {findTownNames} from '../../places/town-names';
import type {TripSegment} from '../trip-segment';
import {dropFlightEnds, findAirportWords, findHospital108} from './airport-words';
import {isMisread} from './location-hit-rules';
import {claimPlace, type SearchedOffer, type Span, searchOffer} from './place-context';
import {settleSharedNames} from './shared-names';
import {namesPlace} from './spots';

/** One place that an offer names. */
export interface LocationHit {
  locationId: string;
  canonicalName: string;
  /** What the offer names, where that only lies in the place. */
  spot?: string;
  /** Only the map of all communes knows it. */
  isOnlyOnMap?: true;
  /** The words that name it; "linh dam" also where they are typed as one. */
  matchedAlias: string;
  startIndex: number;
  /** Just past the last character. */
  endIndex: number;
}

/**
 * The places that an offer names, in text order; no two share a character. Takes the ride form with its phone numbers
 * blanked, and the offer as typed where that is known.
 */
export function extractLocationHits(
  text: string,
  dictionary: LocationDictionary = getDefaultLocationDictionary(),
  rawText?: string,
): LocationHit[] {
  const offer = searchOffer(text, rawText);
  const known = settleSharedNames(offer, dropFlightEnds(offer, findNames(offer, dictionary), dictionary), dictionary);
  const isTown = (name: AliasOccurrence) => namesPlace(offer, name) && claimPlace(offer, name);
  const towns = findTownNames(text, offer.rawText, known, dictionary).filter(isTown);
  const places = addNames(known, towns);
  const others = findAirportWords(offer, places, dictionary).concat(findHospital108(offer, dictionary));
  return addNames(places, others).map(name => {
    const {locationId, alias, startIndex, endIndex, spot: written} = name;
    const spot = nameDistrict(alias, locationId) ?? written;
    return {
      locationId,
      canonicalName: dictionary.byId.get(locationId)?.name ?? locationId,
      matchedAlias: alias,
      startIndex,
      endIndex,
      ...(spot && (towns.includes(name) ? {spot, isOnlyOnMap: true} : {spot})), // Last: what follows a spread is far slower to write.
    };
  });
}

/** The text with its places crossed out, and as long as before: a name may hold words that mean something else alone. */
export function hidePlaces(text: string, places: readonly LocationHit[]): string {
  let hidden = '';
  for (const {startIndex, endIndex} of places) {
    hidden += text.slice(hidden.length, startIndex) + text.slice(startIndex, endIndex).replace(/[a-z\d]/g, 'x');
  }
  return hidden + text.slice(hidden.length);
}

/** The spots where a ride begins and ends. Within one town the first place that it names is the pickup. */
export function findRideSpots(
  hits: readonly LocationHit[],
  originId: string | null,
  destId: string | null,
): Pick<TripSegment, 'originSpot' | 'destSpot'> {
  if (!hits.some(({spot}) => spot)) return {};
  const isInOneTown = originId === destId;
  const findSpot = (id: string | null, end: number) => {
    const named = hits.filter(({locationId}) => locationId === id);
    return isInOneTown ? named.at(end)?.spot : named.find(({spot}) => spot)?.spot;
  };
  const [originSpot, destSpot] = [findSpot(originId, 0), findSpot(destId, -1)];
  return {...(originSpot && {originSpot}), ...(destSpot && {destSpot})};
}

/** The longest name wins. One that is misread takes nothing away from the shorter ones inside it. */
const findNames = (offer: SearchedOffer, dictionary: LocationDictionary) =>
  findAliases(dictionary, offer.text)
    .filter(name => !isMisread(offer, name) && claimPlace(offer, name))
    .sort(byPosition);

/** In text order. Mostly there are no others. */
const addNames = (names: AliasOccurrence[], others: AliasOccurrence[]) =>
  others.length > 0 ? names.concat(others).sort(byPosition) : names;

const byPosition = (a: Span, b: Span) => a.startIndex - b.startIndex;
