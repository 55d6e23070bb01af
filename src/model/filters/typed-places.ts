import {findLandmark} from '../../core/filters/landmark-names';
import {findNamesakeIn} from '../../core/filters/typed-names';
import {getDefaultLocationDictionary} from '../../core/places/location-dictionary';
import {uniqueTerms} from '../../core/places/unique-terms';
import {parseTripSegment} from '../../core/text/parse-trip-segment';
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
  return places.flatMap(({locationId, canonicalName, matchedAlias, startIndex, endIndex}, i) => {
    const before = places[i - 1];
    const isAddress =
      before && /^[ ,]+$/.test(gaps[i] ?? '') && dictionary.matchesTarget(before.locationId, [locationId]);
    if (isAddress) return []; // "Hoàng Mai, Hà Nội"
    if (matchedAlias === 'noi thanh') return canonicalName;
    const name = typed.slice(startIndex, endIndex);
    return foldSearchText(name) === matchedAlias ? name : matchedAlias; // "hanoi"
  });
}

const ANYWHERE = /^(?:moi noi|tat ca|bat ky(?: dau)?|(?:o )?dau cung duoc)$/;

const BESIDE_PLACES = new RegExp(
  '^(?:[/+&.,() ]|(?:don|khach|tra|tu|o|tai|di|ve|ra|len|xuong|vao|den|toi|trong|(?:xung )?quanh|gan|lan can|va|hoac|hay|khu(?: vuc)?|vung|' +
    'trung tam|noi thanh|toan|cac|tinh|thanh pho|tp|quan|q|huyen|h|thi xa|san bay|sb|cang hang khong|airport|t[12]|quoc (?:noi|te)|' +
    'nguoc lai|(?:2|hai) chieu)(?![a-z]))*$',
);
