import {listOf, text} from '../../base/guards';
import {getDefaultLocationDictionary, type LocationDictionary} from '../places/location-dictionary';
import type {TripSegment} from '../text/trip-segment';
import type {RouteFilter} from './route-filter';

/** Whether an offer runs against a filter's direction. */
export interface ReverseRouteVeto {
  vetoed: boolean;
  reason: 'NONE' | 'REVERSE_EXACT' | 'REVERSE_DEST_IS_ORIGIN' | 'REVERSE_ORIGIN_IS_DEST';
  /** English when not vetoed, for the driver when vetoed. */
  detail: string;
}

/** For filters that name places of the dictionary. */
export function evaluateReverseRouteVeto(
  {originId, destId, isRoundTrip}: Pick<TripSegment, 'originId' | 'destId' | 'isRoundTrip'>,
  filter: Pick<RouteFilter, 'antiReverseEnabled' | 'originIds' | 'destIds'>,
  dictionary: LocationDictionary = getDefaultLocationDictionary(),
): ReverseRouteVeto {
  const origins = readIds(filter.originIds);
  const dests = readIds(filter.destIds);
  const liesIn = (id: string | null, ids: string[]) =>
    id !== null && ids.length > 0 && dictionary.matchesTarget(id, ids);
  const isForward =
    (origins.length === 0 || liesIn(originId, origins)) &&
    (dests.length === 0 || liesIn(destId, dests)) &&
    (originId !== null || destId !== null);

  if (!filter.antiReverseEnabled) return pass('Anti-reverse disabled by filter');
  if (isRoundTrip) return pass('Round-trip covers both directions');
  if (origins.length === 0 && dests.length === 0) return pass('Filter has no directional constraints');
  if (isForward) return pass('Matches forward route direction');

  const startsAtDest = liesIn(originId, dests);
  const endsAtOrigin = liesIn(destId, origins);
  const [wantedOrigin, wantedDest] = [origins.join('|'), dests.join('|')];
  if (startsAtDest && endsAtOrigin) {
    const offer = `${originId} -> ${destId}`;
    return veto(
      'REVERSE_EXACT',
      `Ngược chiều hoàn toàn: cuốc ${offer} ngược với tuyến ${wantedOrigin} -> ${wantedDest}`,
    );
  }
  if (endsAtOrigin && !liesIn(originId, origins)) {
    return veto('REVERSE_DEST_IS_ORIGIN', `Điểm trả (${destId}) trùng điểm đón của bộ lọc (${wantedOrigin})`);
  }
  if (startsAtDest && !liesIn(destId, dests)) {
    return veto('REVERSE_ORIGIN_IS_DEST', `Điểm đón (${originId}) trùng điểm trả của bộ lọc (${wantedDest})`);
  }
  return pass('No reverse direction detected');
}

const readIds = listOf(text());

const pass = (detail: string): ReverseRouteVeto => ({vetoed: false, reason: 'NONE', detail});
const veto = (reason: ReverseRouteVeto['reason'], detail: string): ReverseRouteVeto => ({vetoed: true, reason, detail});
