/** Which kinds of zones are shown or spoken. */
export interface MapCategoryFilter {
  cameras: boolean;
  speedLimits: boolean;
  tolls: boolean;
  community: boolean;
}

export const DEFAULT_MAP_CATEGORY_FILTER: MapCategoryFilter = {
  cameras: true,
  speedLimits: true,
  tolls: true,
  community: true,
};

export const zoneKindLabel = (kind: string): string => find(kind).label;

export const spokenKindLabel = (kind: string): string => find(kind).spoken ?? find(kind).label;

/** Warned of once in advance, and once more close by. */
export const supportsTwoStageWarning = (kind: string): boolean => find(kind).isTwoStage ?? false;

export const hasEnd = (kind: string): boolean => find(kind).hasEnd ?? false;

/** The driver can switch them off by themselves, and screens draw them in their own way. */
export const isSchoolZone = ({kind}: {kind: string}): boolean => kind === 'school_zone';

/** What drivers tell each other of is soon gone. */
export const isPassing = (kind: string): boolean => find(kind).category === 'community';

/** Where a driver gives his report no name; undefined for what drivers don't report. */
export function nameReport(kind: string): string | undefined {
  const {category, label, reported = label} = find(kind);
  const isReported = category === 'cameras' || category === 'community';
  return isReported ? reported.charAt(0).toUpperCase() + reported.slice(1) : undefined;
}

/** What belongs to no category shows with any but the toll stations. */
export function matchesCategoryFilter(kind: string, filter: MapCategoryFilter): boolean {
  const {category} = find(kind);
  return category ? filter[category] : filter.speedLimits || filter.cameras || filter.community;
}

/** From the words of the stored settings, and back. */
export const toMapCategoryFilter = ({camera, speed, toll, community}: StoredCategories): MapCategoryFilter => ({
  cameras: camera,
  speedLimits: speed,
  tolls: toll,
  community,
});
export const fromMapCategoryFilter = (filter: MapCategoryFilter): StoredCategories => ({
  camera: filter.cameras,
  speed: filter.speedLimits,
  toll: filter.tolls,
  community: filter.community,
});

interface StoredCategories {
  camera: boolean;
  speed: boolean;
  toll: boolean;
  community: boolean;
}

const find = (kind: string): Row => ROWS.get(kind) ?? OTHER;

interface Row {
  label: string;
  /** Where a sentence needs it shorter. */
  spoken?: string;
  /** As the report of a driver names it. */
  reported?: string;
  isTwoStage?: boolean;
  /** The driver is told when he has left it. */
  hasEnd?: boolean;
  category?: keyof MapCategoryFilter;
}

const KINDS = {
  speed_camera: {label: 'camera phạt nguội tốc độ', isTwoStage: true, category: 'cameras'},
  red_light_camera: {label: 'camera phạt nguội đèn đỏ', isTwoStage: true, category: 'cameras'},
  speed_limit: {label: 'giới hạn tốc độ', category: 'speedLimits'},
  residential_zone: {label: 'khu đông dân cư', hasEnd: true, category: 'speedLimits'},
  no_overtaking: {label: 'đoạn đường cấm vượt', hasEnd: true, category: 'speedLimits'},
  toll_station: {label: 'trạm thu phí', isTwoStage: true, category: 'tolls'},
  police_checkpoint: {label: 'chốt kiểm tra giao thông', category: 'community'},
  accident: {
    label: 'sự cố tai nạn phía trước',
    spoken: 'sự cố tai nạn',
    reported: 'sự cố tai nạn giao thông',
    category: 'community',
  },
  mobile_speed_trap: {label: 'điểm bắn tốc độ lưu động', isTwoStage: true, category: 'community'},
  traffic_jam: {label: 'đoạn đường đang ùn tắc', category: 'community'},
  school_zone: {label: 'khu vực trường học', isTwoStage: true},
  tunnel: {label: 'hầm đường bộ'},
  railway_crossing: {label: 'đường ngang giao cắt đường sắt'},
} satisfies Record<string, Row>;
const OTHER: Row = {label: 'điểm cảnh báo giao thông'};

/** The server may tell of others too. */
export type ZoneKind = keyof typeof KINDS;
const ROWS: ReadonlyMap<string, Row> = new Map(Object.entries(KINDS));
