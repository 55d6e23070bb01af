import landmarkData from '../../data/vn-folk-landmarks.json';

/** A place that drivers name but no administrative list holds. */
export interface FolkLandmark {
  id: string;
  name: string;
  /** The district and the province that it lies in, or a city alone. */
  contextName?: string;
  kind: string;
  lat: number;
  lng: number;
  /** As drivers write it. */
  aliases: string[];
}

export const getVnFolkLandmarks = (): readonly FolkLandmark[] => landmarkData.places;
