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

interface ZoneKind {
  label: string;
  /** Where a sentence needs it shorter. */
  spoken?: string;
  isTwoStage?: boolean;
  category?: keyof MapCategoryFilter;
}

const find = (kind: string): ZoneKind => KINDS.get(kind) ?? OTHER;

const KINDS: ReadonlyMap<string, ZoneKind> = new Map<string, ZoneKind>([
  ['speed_camera', {label: 'camera phạt nguội tốc độ', isTwoStage: true, category: 'cameras'}],
  ['red_light_camera', {label: 'camera phạt nguội đèn đỏ', isTwoStage: true, category: 'cameras'}],
  ['speed_limit', {label: 'giới hạn tốc độ', category: 'speedLimits'}],
  ['residential_zone', {label: 'khu đông dân cư', category: 'speedLimits'}],
  ['no_overtaking', {label: 'đoạn đường cấm vượt', category: 'speedLimits'}],
  ['toll_station', {label: 'trạm thu phí', isTwoStage: true, category: 'tolls'}],
  ['police_checkpoint', {label: 'chốt kiểm tra giao thông', category: 'community'}],
  ['accident', {label: 'sự cố tai nạn phía trước', spoken: 'sự cố tai nạn', category: 'community'}],
  ['mobile_speed_trap', {label: 'điểm bắn tốc độ lưu động', isTwoStage: true, category: 'community'}],
  ['traffic_jam', {label: 'đoạn đường đang ùn tắc', category: 'community'}],
  ['school_zone', {label: 'khu vực trường học', isTwoStage: true}],
  ['tunnel', {label: 'hầm đường bộ'}],
  ['railway_crossing', {label: 'đường ngang giao cắt đường sắt'}],
]);
const OTHER: ZoneKind = {label: 'điểm cảnh báo giao thông'};
