/*
 * Turns the data of a zone into the short Vietnamese texts of the screen. The functions are pure
 * and independent of each other. Parts that are missing are left out together with their
 * separators, so no text ends in a stray dot.
 */
import {finite, within} from '../../base/guards';
import type {NearbyRoadgraphZone} from '../../core/geo/nearby-zones';
import {isPassing, zoneKindLabel} from '../../core/traffic/zone-kinds';

/** "850m", "1.5 km". */
export const formatDistance = (meters: number): string =>
  meters >= 1000 ? `${(meters / 1000).toFixed(1)} km` : `${Math.round(meters)}m`;

/** Without what its sign says already. */
export function nameZone({name, roadName}: Pick<NearbyRoadgraphZone, 'name' | 'roadName'>): string {
  const own = name
    .replace(/^Tuyến chính\s+/i, '')
    .replace(LIMIT_AT_END, '')
    .trim();
  // If nothing is left after trimming, the road's name steps in, and failing that the untouched
  // name.
  return own || roadName || name;
}

const LIMIT_AT_END = /[—–-]\s*giới hạn\s+\d+\s*km\/h$/i;

/** "↑ " before what lies ahead. */
export const pointAhead = ({isAhead}: {isAhead?: boolean}) => (isAhead === false ? '' : '↑ ');

export function describeZone({kind, roadName, province, confirmedCount}: ZoneTexts): string {
  const confirmed = finite(confirmedCount) ?? 0;
  // A single confirmation is not mentioned; the count appears from 2 on.
  const where = [roadName, province, confirmed > 1 && `${confirmed} xác nhận`].filter(Boolean).join(' · ');
  return [zoneKindLabel(kind), where].filter(Boolean).join(' • ');
}

type ZoneTexts = Pick<NearbyRoadgraphZone, 'kind' | 'roadName' | 'province' | 'confirmedCount'>;

export const describeEta = ({etaSeconds}: Pick<NearbyRoadgraphZone, 'etaSeconds'>): string | undefined => {
  // Anything outside 1 to 600 seconds gives no text at all.
  const seconds = within(1, 600)(etaSeconds);
  return seconds === undefined ? undefined : `~${Math.round(seconds)} giây`;
};

/** What is certainly there needs no vote. */
export const canVoteOn = ({verified, source, kind}: NearbyRoadgraphZone): boolean =>
  !verified || source === 'user_report' || isPassing(kind);
