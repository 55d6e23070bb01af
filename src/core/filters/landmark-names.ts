import {remember} from '../../base/remember';
import {hasWholeWordPhrase} from '../geo/admin-keys';
import {stripCorridorPlacePrefix} from '../geo/corridor-places';
import {type GeoPoint, haversineApproxKm} from '../geo/geo-math';
import {getVnFolkLandmarks} from '../geo/landmarks';
import {getDefaultLocationDictionary} from '../places/location-dictionary';
import {foldTerm} from '../places/unique-terms';

/** All landmarks of one name: many towns have a Lê Lợi. */
export interface NamedLandmark {
  /** What offers call it, as ride forms. */
  names: readonly string[];
  /** Longer names of other places: "bach mai 2" is not "bach mai". */
  othersNames: readonly string[];
  spots: readonly GeoPoint[];
}

/** Takes a name in all its ways of writing. Only the full one will do, by which the app suggests a landmark. */
export function findLandmark(variants: readonly string[]): NamedLandmark | undefined {
  const {byName} = getLandmarks();
  const fullName = variants.find(name => byName.has(name));
  return fullName ? readLandmark(fullName) : undefined;
}

const readLandmark = remember(new Map<string, NamedLandmark>(), fullName => {
  const {byName, aliases, shared} = getLandmarks();
  const namesakes = byName.get(fullName) ?? [];
  const own = new Set(namesakes.flatMap(landmark => landmark.aliases));
  // Only with its "đường" a name that many streets have is surely the street.
  const names = [...own].filter(name => !shared.has(name) || stripCorridorPlacePrefix(name) !== name);
  const farPlaces = getDefaultLocationDictionary().entries.filter(({id}) => !isNearby(namesakes, id));
  const others = [...aliases, ...farPlaces.flatMap(place => place.aliases)].filter(alias => !own.has(alias));
  return {
    names,
    othersNames: others.filter(other => names.some(name => hasWholeWordPhrase(other, name))),
    spots: namesakes,
  };
});

/** Whether a place of the dictionary may be where one of the spots is. */
export function isNearby(spots: readonly GeoPoint[], placeId: string): boolean {
  const {lat, lng} = getDefaultLocationDictionary().byId.get(placeId) ?? {};
  if (lat === undefined || lng === undefined) return true;
  return spots.some(spot => haversineApproxKm(spot, {lat, lng}) <= NEARBY_KM);
}

/** The middle of a province lies so far from most places in it. */
const NEARBY_KM = 40;

interface Landmark extends GeoPoint {
  aliases: string[];
}

interface Landmarks {
  byName: ReadonlyMap<string, Landmark[]>;
  aliases: ReadonlySet<string>;
  shared: ReadonlySet<string>;
}

let landmarks: Landmarks | undefined;

function getLandmarks(): Landmarks {
  if (landmarks) return landmarks;
  const byName = new Map<string, Landmark[]>();
  const aliases = new Set<string>();
  const shared = new Set(EVERYDAY_WORDS);
  for (const {name, lat, lng, ...landmark} of getVnFolkLandmarks()) {
    const fullName = foldTerm(name).ride;
    const own = landmark.aliases.map(alias => foldTerm(alias).ride);
    byName.set(fullName, [...(byName.get(fullName) ?? []), {lat, lng, aliases: own}]);
    for (const alias of own) (aliases.has(alias) ? shared : aliases).add(alias);
  }
  for (const {name, ...landmark} of SUGGESTED) byName.set(foldTerm(name).ride, [landmark]);
  landmarks = {byName, aliases, shared};
  return landmarks;
}

/** "Bưởi" is also "buổi". */
const EVERYDAY_WORDS = ['buoi'];

/** What drivers know under a name that the list of landmarks lacks, and by its quarters. The app suggests most of them. */
const SUGGESTED: readonly (Landmark & {name: string})[] = [
  {name: 'Hồ Hoàn Kiếm', lat: 21.0287, lng: 105.8524, aliases: ['hoan kiem', 'ho guom', 'bo ho']},
  {
    name: 'Times City',
    lat: 20.9951,
    lng: 105.8686,
    aliases: ['times city', 'time city', 'time citi', 'times', 'park hill'],
  },
  {name: 'Royal City', lat: 21.0029, lng: 105.8154, aliases: ['royal city', 'royal']},
  {name: 'Hạ Long', lat: 20.9559, lng: 107.0437, aliases: ['ha long', 'hl', 'bai chay', 'hon gai', 'tuan chau']},
  ...['Vinhomes Ocean Park', 'Ocean Park'].map(name => ({
    name,
    lat: 20.9926,
    lng: 105.9462,
    aliases: ['', ' 1', ' 2', ' 3'].flatMap(part => [
      `ocean park${part}`,
      `vinhomes ocean park${part}`,
      `ocp${part.trim()}`,
    ]),
  })),
];
