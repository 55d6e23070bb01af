import type {GeoPoint} from './geo-math';

/** The old provinces, districts and wards of Vietnam, and the places of the dictionary. Never changes. */
export interface VnOldAddressAtlas {
  totalPlaces: number;
  /** Provinces, districts, wards, then the places of the dictionary. */
  allPlaces: readonly GeoPlace[];
  /** A place of the dictionary is "cur_" and its id. */
  getById(id: string): GeoPlace | undefined;
  /** What a phrase may mean, the likeliest first; at most 20 unless told otherwise. */
  resolveCandidates(text: string, options?: PlaceQuery): GeoPlace[];
  /** What a driver may be typing, the likeliest first; at most 12 unless told otherwise. */
  searchPlaces(text: string, options?: PlaceQuery): GeoPlace[];
  /** The runs of words that name places, from left to right. */
  findPlacesInSpan(text: string): PlaceSpan[];
}

export interface PlaceQuery {
  limit?: number;
  /** Of equally good places the nearer ones come first. */
  nearPoint?: GeoPoint | undefined;
}

export interface GeoPlace {
  id: string;
  name: string;
  /** The name and those of the places that it lies in. */
  fullName: string;
  districtName?: string;
  provinceName?: string;
  level: PlaceLevel;
  /** What the position stands for. */
  precision: PlacePrecision;
  lat: number;
  lng: number;
}

/** 0 is a point of interest, 1 a province or city, 2 a district, 3 a ward. */
export type PlaceLevel = 0 | 1 | 2 | 3;

export type PlacePrecision = 'province' | 'district' | 'ward' | 'poi';

/** Words of a text that name places. */
export interface PlaceSpan {
  /** Folded. */
  matchedText: string;
  /** Counted in words of the folded text. */
  startIdx: number;
  /** Just past the last word. */
  endIdx: number;
  /** At most 16 of the atlas. */
  candidates: GeoPlace[];
}
