/*
 * Decides whether an offer runs against the direction of a filter. It first lets through what
 * can't be reversed, then what fits the filter's direction, and only then looks for ends that lie
 * on the opposite side. Places are compared through the dictionary, so an area also covers the
 * places in it.
 */
import {getDefaultLocationDictionary, type LocationDictionary} from '../places/location-dictionary';
import type {TripSegment} from '../text/trip-segment';
import {readTexts} from './filter-endpoints';

/** Whether an offer runs against a filter's direction. */
export interface ReverseRouteVeto {
  /**
   * False goes with the reason NONE, true with one of the others; `pass` and `veto` keep the two
   * in step.
   */
  vetoed: boolean;
  reason: 'NONE' | 'REVERSE_EXACT' | 'REVERSE_DEST_IS_ORIGIN' | 'REVERSE_ORIGIN_IS_DEST';
  /** English when not vetoed, for the driver when vetoed. */
  detail: string;
}

/** For filters that name places of the dictionary. */
export function evaluateReverseRouteVeto(
  {originId, destId, isRoundTrip}: Pick<TripSegment, 'originId' | 'destId' | 'isRoundTrip'>,
  filter: Readonly<{
    antiReverseEnabled?: boolean | undefined;
    originIds: readonly string[];
    destIds: readonly string[];
  }>,
  dictionary: Pick<LocationDictionary, 'matchesTarget'> = getDefaultLocationDictionary(),
): ReverseRouteVeto {
  const origins = readTexts(filter.originIds);
  const dests = readTexts(filter.destIds);
  if (!filter.antiReverseEnabled) return pass('Anti-reverse disabled by filter');
  if (isRoundTrip) return pass('Round-trip covers both directions');
  if (origins.length === 0 && dests.length === 0) return pass('Filter has no directional constraints');

  // An unknown end lies nowhere, and neither does any end when the list is empty. An unknown end
  // can thus never cause a veto by itself.
  const liesIn = (id: string | null, ids: readonly string[]) =>
    id !== null && ids.length > 0 && dictionary.matchesTarget(id, ids);
  const startsRight = liesIn(originId, origins);
  const endsRight = liesIn(destId, dests);
  // An end that the filter leaves open counts as right. This comes before the reverse checks
  // because areas may overlap: for a filter from ha_noi to ha_noi, a ride within cau_giay would
  // otherwise be an exact reversal.
  if ((startsRight || origins.length === 0) && (endsRight || dests.length === 0)) {
    return pass('Matches forward route direction');
  }

  const startsAtDest = liesIn(originId, dests);
  const endsAtOrigin = liesIn(destId, origins);
  if (startsAtDest && endsAtOrigin) {
    const detail = `Ngược chiều hoàn toàn: cuốc ${originId} -> ${destId} ngược với tuyến ${origins.join('|')} -> ${dests.join('|')}`;
    return veto('REVERSE_EXACT', detail);
  }
  // One reversed end is enough, unless the other check on the same area explains it: for ha_noi →
  // hai_phong, a ride within cau_giay ends at the origin but also starts there, so it gets no
  // veto.
  if (endsAtOrigin && !startsRight) {
    return veto('REVERSE_DEST_IS_ORIGIN', `Điểm trả (${destId}) trùng điểm đón của bộ lọc (${origins.join('|')})`);
  }
  if (startsAtDest && !endsRight) {
    return veto('REVERSE_ORIGIN_IS_DEST', `Điểm đón (${originId}) trùng điểm trả của bộ lọc (${dests.join('|')})`);
  }
  return pass('No reverse direction detected');
}

const pass = (detail: string): ReverseRouteVeto => ({vetoed: false, reason: 'NONE', detail});
const veto = (reason: ReverseRouteVeto['reason'], detail: string): ReverseRouteVeto => ({vetoed: true, reason, detail});
