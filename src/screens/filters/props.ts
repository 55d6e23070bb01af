import type {BookedSlot, RouteFilter} from '../../core/filters/route-filter';
import type {GeoPoint} from '../../core/geo/geo-math';
import type {LocationCluster} from '../../core/places/clusters';
import type {LiveCorridorProgress} from '../../model/corridor/progress';
import type {End, FilterDraft, FilterForm} from '../../model/filters/filter-draft';
import type {ClusterForm} from '../../model/filters/terms';
import type {SampleGroup, SampleTestResult} from '../../ride/sample-report';
import type {DriverProfile} from '../../store/driver-settings';
import type {PersistedLiveCorridor} from '../../store/live-corridor';

/** All that the tab of the filters shows. */
export interface FiltersProps extends EditorProps {
  /** Newest first. */
  filters: readonly RouteFilter[];
  disabledFilterIds: readonly string[];

  driverProfile: Pick<DriverProfile, 'vehicleSeats'>;
  globalRejectKeywords: readonly string[];
  /** Also those that are over. */
  bookedSlots: readonly BookedSlot[];
  /** What would become of a message; another function whenever it judges by something else than before. */
  testSampleMessage: (text: string, group: SampleGroup | null) => SampleTestResult;

  liveCorridor: PersistedLiveCorridor | null;
  liveCorridorProgress: LiveCorridorProgress | null;
  locationPermissionGranted: boolean;
  locationServiceEnabled: boolean;
}

/** What the editor shows. */
export interface EditorProps {
  /** The filter that is being written. */
  draft: FilterDraft | null;
  /** Why it was not saved. */
  editorError: string | null;
  /** The filter has no place yet, and the driver wanted it to take rides by itself. */
  isAutoAcceptRefused: boolean;
  locationClusters: readonly LocationCluster[];
  /** Every group that a filter can be for, by name. */
  groups: readonly SampleGroup[];
  /** Of equally good places the nearer ones are offered first. */
  currentGpsPosition: GeoPoint | null;
  /** The same object from one drawing to the next. */
  handlers: FiltersHandlers;
}

export interface FiltersHandlers {
  onToggleFilterEnabled(filterId: string): void;
  /** The way back, or a copy. False: refused, and the driver has been told; so with all that answer here. */
  handleFilterQuickAction(filter: RouteFilter): boolean;

  openNewFilterEditor(): void;
  openEditor(filter: RouteFilter): void;
  /** A place that the app has named in the form is given with it. */
  changeDraft(change: (form: FilterForm) => FilterForm, placeId?: string): void;
  setAutoAccept(isOn: boolean): boolean;
  requestCloseEditor(): void;
  handleSaveEditor(): Promise<boolean>;
  handleDeleteEdited(): void;

  /** A cluster without an id becomes a new one, chosen for that end of the open filter. */
  handleSaveCluster(cluster: ClusterForm, end: End): boolean;
  handleDeleteLocationCluster(clusterId: string): Promise<boolean>;

  onUpdateDriverProfile(patch: Partial<DriverProfile>): void;
  onUpdateGlobalRejectKeywords(keywords: readonly string[]): void;
  onAddBookedSlot(slot: BookedSlot): void;
  /** By its place in the whole list. */
  onRemoveBookedSlot(index: number): void;

  /** Opens the sheet once the phone follows the car. */
  openSmartCorridorSheet(): void;
  onDeactivateLiveCorridor(): void;
  onEnsureSmartCorridorGps(): void;
  onOpenLocationSettings(): void;
}
