/*
 * Finds the places that a free text names, as spans of its folded words. The whole text is tried
 * as one name first; failing that, a scan from left to right takes the longest name at each word.
 * A span that directly follows another is merged into it when it names the province or district of
 * some of its places, which also narrows the candidates to those.
 */
import type {PlaceSpan} from './address-atlas';
import {normalizeVnGeoText} from './geo-text';
import {VN_GEO_ABBREVIATIONS, VN_GEO_STOP_WORDS} from './geo-words';
import {dedupePlaces, findNamedPlaces, getPlaceKeys, type PlacesByKey} from './place-keys';

/** The longest names win; a place followed by its district or province is one span with these. */
export function findPlacesInSpan(byKey: PlacesByKey, text: string): PlaceSpan[] {
  const phrase = normalizeVnGeoText(text);
  if (phrase.length < 2) return [];
  const words = phrase.split(' ');
  // The whole phrase is looked up without the checks of canNamePlace and without the limit of four
  // words, so longer names are found only here.
  const whole = createSpan(byKey, words, 0, words.length);
  if (whole) return [whole];

  const spans: PlaceSpan[] = [];
  for (let start = 0; start < words.length; ) {
    const span = findSpanAt(byKey, words, start);
    // Going on behind the span keeps spans from overlapping; without one the scan moves by a
    // single word.
    start = span?.endIdx ?? start + 1;
    if (!span) continue;
    const last = spans.at(-1);
    // Only neighbours are joined. The joined span takes the place of the last one and can be
    // joined again, so ward, district and province may grow into one.
    const joined = last?.endIdx === span.startIdx ? joinArea(last, span) : undefined;
    if (joined) spans.pop();
    spans.push(joined ?? span);
  }
  return spans;
}

/** Như Quỳnh is one town, but many have a ward or a street called Lê Lợi. */
export const tellsWhere = ({candidates}: PlaceSpan): boolean =>
  candidates.some(({level}) => level < 3) || new Set(candidates.map(({provinceName}) => provinceName)).size === 1;

function findSpanAt(byKey: PlacesByKey, words: readonly string[], start: number): PlaceSpan | undefined {
  for (let end = Math.min(start + 4, words.length); end > start; end--) {
    const span = canNamePlace(words.slice(start, end).join(' ')) && createSpan(byKey, words, start, end);
    if (span) return span;
  }
  return undefined;
}

/**
 * Bare numbers never count, and one or two letters only as a known abbreviation: "tb" passes, "12"
 * does not.
 */
const canNamePlace = (words: string) =>
  !VN_GEO_STOP_WORDS.has(words) && !/^\d+$/.test(words) && (words.length > 2 || VN_GEO_ABBREVIATIONS.has(words));

function createSpan(
  byKey: PlacesByKey,
  words: readonly string[],
  startIdx: number,
  endIdx: number,
): PlaceSpan | undefined {
  const matchedText = words.slice(startIdx, endIdx).join(' ');
  const places = findNamedPlaces(byKey, matchedText);
  return places.length > 0 ? {matchedText, startIdx, endIdx, candidates: dedupePlaces(places, 16)} : undefined;
}

/** Both as one, when some places of the first lie in an area that the second names. */
function joinArea(first: PlaceSpan, second: PlaceSpan): PlaceSpan | undefined {
  // Level 1 is a province, level 2 a district. Their names go without the administrative word, as
  // do the areas of a place that they are compared with.
  const namesAt = (level: number) =>
    new Set(second.candidates.filter(place => place.level === level).map(place => getPlaceKeys(place).bareName));
  const [provinces, districts] = [namesAt(1), namesAt(2)];
  // A place that is called like its own district or province is not narrowed down by that name.
  const candidates = first.candidates.filter(place => {
    const {bareName, district, province} = getPlaceKeys(place);
    return (
      (place.level === 3 && district !== bareName && districts.has(district)) ||
      (place.level !== 1 && province !== bareName && provinces.has(province))
    );
  });
  // With nothing left the two stay separate spans, as "cau giay" and "hai phong" do.
  if (candidates.length === 0) return undefined;
  return {
    matchedText: `${first.matchedText} ${second.matchedText}`,
    startIdx: first.startIdx,
    endIdx: second.endIdx,
    candidates,
  };
}
