import type {FilterMatch} from '../core/filters/judge-offer';
import type {RouteFilter} from '../core/filters/route-filter';
import type {TripSegment} from '../core/text/trip-segment';

/** What would become of a message that nobody has posted. */
export interface SampleTestResult {
  /** Its offers, in its order. */
  segments: readonly TripSegment[];
  bestMatch: FilterMatch | null;
  /** Whatever the group posts is not heard. */
  isGroupMuted: boolean;
  selectedGroupLabel: string;
  /** In the order of the filters. */
  filterRows: readonly SampleTestFilterRow[];
}

export interface SampleTestFilterRow {
  filter: RouteFilter;
  passed: boolean;
  /** For the driver. */
  detailText: string;
}

export interface SampleGroup {
  id: string;
  name: string;
}
