import {findLandmark} from '../../core/filters/landmark-names';
import {findNamesakeIn} from '../../core/filters/typed-names';
import {listAreas} from '../../core/places/areas';
import {getDefaultLocationDictionary, type LocationDictionary} from '../../core/places/location-dictionary';
import {findDistrict} from '../../core/places/towns';
import {uniqueTerms} from '../../core/places/unique-terms';
import {parseTripSegment} from '../../core/text/parse-trip-segment';
import type {LocationHit} from '../../core/text/places/location-hits';
import {AIRPORT_WORDS} from '../../core/text/places/town-airports';
import {foldSearchText} from '../../core/text/ride-text';
import {listTerms, type TermsForm} from './terms';

/**
 * What the driver has chosen for one end, by the names that posts have for it. New drivers type more than a name, "khu vực
 * Mỹ Đình" or "Hà Đông và Thanh Xuân", and hardly any post has these words.
 */
export const listPlaces = (end: TermsForm): string[] => uniqueTerms(listTerms(end).flatMap(readPlaces));

/** Left as typed where any other word may tell the place. */
function readPlaces(typed: string): string[] {
  const dictionary = getDefaultLocationDictionary();
  const isGivenName = dictionary.entries.some(({name}) => name === typed); // The app knows its own "TP. Hồ Chí Minh" again.
  const text = foldSearchText(typed);
  if (isGivenName || findLandmark(typed) || findNamesakeIn(text, dictionary)) return [typed];
  if (ANYWHERE.test(text)) return [];
  const {locationHits: places, normalizedText} = parseTripSegment(typed);
  if (places.length === 0 || normalizedText !== text) return [typed];

  const gaps = places.map(({startIndex}, i) => text.slice(places[i - 1]?.endIndex ?? 0, startIndex));
  const isOnlyPlaces = [...gaps, text.slice(places.at(-1)?.endIndex)].every(gap => BESIDE_PLACES.test(gap));
  if (!isOnlyPlaces) return [typed];
  /** "Hoàng Mai, Hà Nội", "Lê Văn Sỹ quận 3", "sân bay ĐN"; but "q1 q3" are two places. */
  const isAddress = places.map((place, i) => {
    const before = places[i - 1];
    const isBehind =
      before && /^[ ,]+$/.test(gaps[i] ?? '') && dictionary.matchesTarget(before.locationId, [place.locationId]);
    return isBehind && !areNeighbours(before, place, dictionary);
  });
  return places.flatMap(({canonicalName, spot, matchedAlias, startIndex, endIndex}, i) => {
    if (isAddress[i]) return [];
    if (matchedAlias === 'noi thanh' || (AIRPORT_WORDS.has(matchedAlias) && isAddress[i + 1]))
      return spot ?? canonicalName;
    const name = typed.slice(startIndex, endIndex);
    return foldSearchText(name) === matchedAlias ? name : (spot ?? matchedAlias); // "hanoi", "q1"
  });
}

/** Two districts of a city that the dictionary has for a single place. */
function areNeighbours(one: LocationHit, other: LocationHit, dictionary: LocationDictionary): boolean {
  const isDistrict = ({matchedAlias, locationId}: LocationHit) =>
    findDistrict(matchedAlias, locationId, dictionary) !== undefined;
  return (
    isDistrict(one) && isDistrict(other) && !listAreas(one, dictionary).all.includes(listAreas(other, dictionary).own)
  );
}

const ANYWHERE = /^(?:moi noi|tat ca|bat ky(?: dau)?|(?:o )?dau cung duoc)$/;

const BESIDE_PLACES = new RegExp(
  '^(?:[/+&.,() ]|(?:don|khach|tra|tu|o|tai|di|ve|ra|len|xuong|vao|den|toi|trong|(?:xung )?quanh|gan|lan can|va|hoac|hay|khu(?: vuc)?|vung|' +
    'trung tam|noi thanh|toan|cac|tinh|thanh pho|tp|quan|q|huyen|h|thi xa|san bay|sb|cang hang khong|airport|t[12]|quoc (?:noi|te)|' +
    'nguoc lai|(?:2|hai) chieu)(?![a-z]))*$',
);
