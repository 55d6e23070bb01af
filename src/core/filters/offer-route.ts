import {lastOnly, remember} from '../../base/remember';
import {listAreas, listAreasOfTown, listNamesakes} from '../places/areas';
import {getDefaultLocationDictionary, type LocationDictionary} from '../places/location-dictionary';
import {getMainTowns} from '../places/own-areas';
import {findTowns, isBesideTown, type Town} from '../places/towns';
import type {LocationHit} from '../text/places/location-hits';
import {listNames} from '../text/places/ways-in-city';
import {stripVietnameseDiacritics} from '../text/ride-text';
import type {TripSegment} from '../text/trip-segment';

/** Where an offer leads: of each end all that it is and lies in, the closest first. Empty: nobody knows. */
export interface OfferRoute {
  origin: Areas;
  dest: Areas;
  /** Of an end that only names a province its main town, which may be meant. */
  mainTowns: readonly [origin: string | undefined, dest: string | undefined];
  /** By place. */
  stops: ReadonlyMap<string, Areas>;
  /** All places that the offer names, in text order. */
  places: readonly (LocationHit & {areas: Areas})[];
}

export type Areas = ReadonlySet<string>;

/** All filters ask before the next offer comes. */
export const readOfferRoute = (offer: TripSegment, dictionary = getDefaultLocationDictionary()): OfferRoute =>
  getReader(dictionary)(offer);

const getReader = remember(new WeakMap<LocationDictionary, (offer: TripSegment) => OfferRoute>(), dictionary =>
  remember(lastOnly<TripSegment, OfferRoute>(), offer => {
    const {originSpot, destSpot, waypointIds} = offer;
    /** What reads as a village may also be a street or an estate. */
    const listOthers = (village = '') => listNamesakes(village, dictionary).flatMap(({all}) => all);
    const places = offer.locationHits.map(hit => {
      const {all} = listAreas(hit, dictionary);
      return {...hit, areas: new Set(hit.isOnlyOnMap ? [...all, ...listOthers(hit.spot)] : all)};
    });
    const join = (hits: readonly {areas: Areas}[]): Areas => new Set(hits.flatMap(({areas}) => [...areas]));
    /** Any village of that name may be meant. */
    const findOnMap = (name: string) =>
      keepLargest(findTowns(stripVietnameseDiacritics(name), dictionary).filter(town => town.name === name));
    const readEnd = (spot: string | undefined, names: readonly LocationHit[]): Areas => {
      const starts = new Set(names.map(({startIndex}) => startIndex));
      if (starts.size > 0) return join(places.filter(({startIndex}) => starts.has(startIndex)));
      if (!spot) return new Set();
      const villages = findOnMap(spot).flatMap(town => listAreasOfTown(town, dictionary).all);
      return new Set([...villages, ...listOthers(spot)]);
    };
    /** "Gia Lai" may be Pleiku, but "An Khê Gia Lai" isn't. */
    const findMainTown = (names: readonly LocationHit[]) => {
      const [province = '', ...others] = new Set(names.map(name => listAreas(name, dictionary).own));
      const town = others.length > 0 ? undefined : getMainTowns(dictionary).get(province);
      return town && names.some(name => isBesideTown(offer.normalizedText, name, dictionary)) ? undefined : town;
    };
    const [origins, dests] = listNames(offer);
    return {
      origin: readEnd(originSpot, origins),
      dest: readEnd(destSpot, dests),
      mainTowns: [findMainTown(origins), findMainTown(dests)],
      stops: new Map(waypointIds.map(id => [id, join(places.filter(({locationId}) => locationId === id))])),
      places,
    };
  }),
);

const keepLargest = (towns: Town[]) => towns.filter(({level}) => level === towns[0]?.level);
