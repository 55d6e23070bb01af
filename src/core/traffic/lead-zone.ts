import {positive} from '../../base/guards';
import type {NearbyRoadgraphZone} from '../geo/nearby-zones';
import {isSchoolZone, type MapCategoryFilter, matchesCategoryFilter} from './zone-kinds';

type SeenZone = Pick<NearbyRoadgraphZone, 'kind' | 'distanceM' | 'speedLimitKmh'> & {isAhead?: boolean};

/** What the driver wants to see or hear of. */
export const listShownZones = <Z extends Pick<SeenZone, 'kind'>>(
  zones: readonly Z[],
  filter: MapCategoryFilter,
  hasSchoolZones: boolean,
): Z[] => zones.filter(zone => (hasSchoolZones || !isSchoolZone(zone)) && matchesCategoryFilter(zone.kind, filter));

/** The one that the driver is told of: the first ahead of him, else the first that may be. */
export const findLeadZone = <Z extends {isAhead?: boolean}>(zones: readonly Z[]): Z | undefined =>
  zones.find(({isAhead}) => isAhead === true) ?? zones.find(({isAhead}) => isAhead !== false) ?? zones[0];

/** For sign, display and voice: that of the road, else of the next zone once the driver is warned of it. */
export const findSpeedLimit = (
  roadLimitKmh: number | null,
  leadZone: SeenZone | undefined,
  warningDistanceM: number,
): number | null =>
  roadLimitKmh ?? (leadZone && leadZone.distanceM <= warningDistanceM ? leadZone.speedLimitKmh : null);

/** The lower one, where the zone and its road have one each. */
export const findZoneLimit = (zoneLimitKmh?: number | null, roadLimitKmh?: number | null): number | undefined => {
  const limits = [positive(zoneLimitKmh), positive(roadLimitKmh)].filter(limit => limit !== undefined);
  return limits.length > 0 ? Math.min(...limits) : undefined;
};

/** A limit of 0 is none. Nobody whose display shows the limit itself is too fast. */
export const isTooFast = (speedKmh: number, limitKmh: number | null | undefined, toleranceKmh: number): boolean =>
  Boolean(limitKmh) && speedKmh > (limitKmh ?? 0) + toleranceKmh && Math.round(speedKmh) > (limitKmh ?? 0);
