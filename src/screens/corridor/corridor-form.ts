import {toggle} from '../../base/toggle';
import {formatPriceEditText, parseMinPriceVnd} from '../../base/typed-price';
import {type GeoPlace, getVnOldAddressAtlas} from '../../core/geo/address-atlas';
import {liesInLargeCity} from '../../core/geo/admin-keys';
import {projectPointOntoCorridor, type RouteCorridor} from '../../core/geo/corridor-geometry';
import {type GeoPoint, haversineDistanceKm} from '../../core/geo/geo-math';
import {normalizeVnGeoText} from '../../core/geo/geo-text';
import {settleInDistrict} from '../../core/geo/side-places';
import {findSpot} from '../../core/places/more-names';
import {foldWords} from '../../core/text/ride-text';
import {isTypedAs} from '../../core/text/spelling/typed-accents';
import type {CustomCorridorPlaceDraft, LiveCorridorActivation} from '../../model/corridor/activation';
import type {PersistedLiveCorridor} from '../../store/live-corridor';

export interface CorridorForm {
  from: PlaceEntry;
  to: PlaceEntry;
  maxCorridorWidthKm: number;
  skipPassedModes: readonly SkipMode[];
  priceText: string;
  autoAccept: boolean;
}

/** What a field shows, and the place that the driver chose for it. What he only types is not chosen. */
export interface PlaceEntry {
  text: string;
  place: NamedPoint | null;
}

interface NamedPoint extends GeoPoint {
  name: string;
}

export type SkipMode = 'highway' | 'national';

export const EMPTY: PlaceEntry = {text: '', place: null};

/** Where the car is, as the start of a road. */
const HERE = 'Vị trí hiện tại';

export const enterHere = ({lat, lng}: GeoPoint): PlaceEntry => ({text: `${HERE} (GPS)`, place: {name: HERE, lat, lng}});

/** Shows the running road, or the way back from the one just driven; without either the ends that the driver left there. */
export function openForm(
  {from, to}: Pick<CorridorForm, 'from' | 'to'>,
  live: PersistedLiveCorridor | null,
  car: GeoPoint | null,
  driven: PersistedLiveCorridor | null = null,
): CorridorForm {
  // The car has moved on since.
  const isHere = from.place?.name === HERE || (!from.place && !from.text);
  const rules = live ?? driven;
  return {
    from: isHere ? (car ? enterHere(car) : EMPTY) : from,
    to,
    ...(live ? showEnds(live.corridor) : driven && showWayBack(driven.corridor)),
    maxCorridorWidthKm: rules?.maxCorridorWidthKm ?? 5,
    skipPassedModes: rules ? readModes(rules) : ['highway'],
    priceText: formatPriceEditText(rules?.minPriceVnd),
    autoAccept: rules?.autoAccept ?? false,
  };
}

const showEnds = ({originName, destName, origin, dest}: RouteCorridor) => ({
  from: {text: originName, place: {name: originName, ...origin}},
  to: {text: destName, place: {name: destName, ...dest}},
});

/** Where the driver set out the car was, and is no more: that place has no name. */
function showWayBack(road: RouteCorridor) {
  const {from, to} = showEnds(road);
  return {from: to, to: from.text === HERE ? EMPTY : from};
}

/** A stored road may tell only how far the driver turns back. */
export function readModes({skipPassedModes, maxBacktrackKm}: PersistedLiveCorridor): SkipMode[] {
  const modes = [...new Set(skipPassedModes)];
  return modes.length > 0 ? modes : [maxBacktrackKm > 1 ? 'national' : 'highway'];
}

/** Switches one of the modes on or off; one always stays on. */
export function toggleMode(modes: readonly SkipMode[], mode: SkipMode): readonly SkipMode[] {
  const toggled = toggle(modes, mode);
  return toggled.length > 0 ? toggled : modes;
}

/** The places that the driver may be typing. A province and its town are called alike, and stand there once. */
export function suggestPlaces(text: string, limit: number, near: GeoPoint | null): readonly GeoPlace[] {
  const places = text.startsWith(HERE) || text === PINNED_HERE ? [] : search(text, limit, near);
  const names = places.map(({fullName}) => fullName);
  return places.filter(({fullName}, index) => names.indexOf(fullName) === index);
}

const search = (text: string, limit: number, near: GeoPoint | null) =>
  getVnOldAddressAtlas().searchPlaces(text.trim(), {limit, nearPoint: near ?? undefined});

/** Who typed a place and chose none means the likeliest one; by "Sân bay Cam Ranh" the airport, and not its town. */
function findPlace({text, place}: PlaceEntry, near: GeoPoint | null): NamedPoint | undefined {
  if (place) return place;
  const typed = normalizeVnGeoText(text);
  const airport =
    typed.startsWith('san bay ') && search(text, 6, near).find(({name}) => normalizeVnGeoText(name) === typed);
  const found = airport || search(text, 1, near)[0];
  return found && {name: found.fullName, lat: found.lat, lng: found.lng};
}

/**
 * Who types "Hà Đông" in Thanh Hóa drives to the district, and to no village on the way that is called so, too. A ward of his
 * own town he means.
 */
function findEnd(entry: PlaceEntry, car: GeoPoint | null): NamedPoint | undefined {
  const typed = normalizeVnGeoText(entry.text);
  const namesakes = entry.place || !car ? [] : search(entry.text, 12, car);
  const [ward] = namesakes;
  const isInTown = (place: GeoPlace, from: GeoPoint) =>
    haversineDistanceKm(from, place) <= (liesInLargeCity(place) ? LARGE_CITY_KM : TOWN_KM);
  if (!car || ward?.level !== 3 || namesakes.some(place => isInTown(place, car))) return findPlace(entry, car);
  const town = namesakes.find(
    place =>
      (place.level === 1 || place.level === 2) &&
      normalizeVnGeoText(place.name) === typed &&
      isTypedAs(place.name, entry.text) &&
      haversineDistanceKm(car, place) <= DRIVE_KM,
  );
  const place = town ?? findEstate(entry.text, namesakes, car) ?? ward;
  return {name: place.fullName, lat: place.lat, lng: place.lng};
}

/** The map knows Phú Mỹ Hưng only as a village, far from the estate in Quận 7. */
function findEstate(text: string, namesakes: GeoPlace[], car: GeoPoint): GeoPlace | undefined {
  const {name, locationId} = findSpot(foldWords(text)) ?? {};
  if (!name || !locationId) return undefined;
  const [place] = settleInDistrict(namesakes, name, locationId, getVnOldAddressAtlas());
  return place && haversineDistanceKm(car, place) <= DRIVE_KM ? place : undefined;
}

const TOWN_KM = 8;
const LARGE_CITY_KM = 30;
/** Farther than this nobody drives to a namesake. */
const DRIVE_KM = 300;

const areClose = (a: GeoPoint, b: GeoPoint, degrees: number) =>
  Math.abs(a.lat - b.lat) < degrees && Math.abs(a.lng - b.lng) < degrees;

/** So close that there is no road between them. */
export const areSame = (from: GeoPoint, to: GeoPoint) => areClose(from, to, 0.005);

const leadsBetween = (road: RouteCorridor, from: GeoPoint, to: GeoPoint) =>
  areClose(road.origin, from, 0.002) && areClose(road.dest, to, 0.002);

/** While the ends stay, the driver stays on the road that he chose before, though the servers tell it anew. */
export function keepRoad(routes: readonly RouteCorridor[], before: RouteCorridor | null): RouteCorridor | null {
  const [first = null] = routes;
  if (!first || first.source === 'offline-straight') return before; // Nobody chooses a straight line.
  if (!before || before.source === 'offline-straight') return first;
  if (!leadsBetween(before, first.origin, first.dest)) return first;
  const kmOff = ({points, cumulativeKm, totalKm, origin}: RouteCorridor) => {
    const middle = points[cumulativeKm.findIndex(km => km >= totalKm / 2)] ?? origin;
    return projectPointOntoCorridor(middle, before).lateralDistanceKm;
  };
  return routes.reduce((nearest, road) => (kmOff(road) < kmOff(nearest) ? road : nearest));
}

/** What keeps the app from doing what the driver wants, or what it is to do. */
type Checked<T> = {error: string; value?: never} | {value: T; error?: never};

export function checkForm(
  form: CorridorForm,
  {live, road, car}: {live: PersistedLiveCorridor | null; road: RouteCorridor | null; car: GeoPoint | null},
): Checked<LiveCorridorActivation> {
  const from = findEnd(form.from, car);
  if (!from) return {error: 'Hãy chọn hoặc nhập điểm xuất phát (A) hợp lệ (tỉnh / huyện / xã cũ).'};
  const to = findEnd(form.to, car);
  if (!to) return {error: 'Hãy chọn hoặc nhập điểm đến (E) hợp lệ (tỉnh / huyện / xã cũ).'};
  if (areSame(from, to)) return {error: 'Điểm đi (A) và điểm đến (E) đang trùng nhau.'};
  const {maxCorridorWidthKm, skipPassedModes, priceText, autoAccept} = form;
  return {
    value: {
      originName: from.name,
      destName: to.name,
      origin: {lat: from.lat, lng: from.lng},
      dest: {lat: to.lat, lng: to.lng},
      maxCorridorWidthKm,
      maxBacktrackKm: skipPassedModes.includes('national') ? 3 : 0.5,
      skipPassedModes: [...skipPassedModes],
      maxDetourKm: live?.maxDetourKm || 10,
      detourCheckMode: 'auto',
      minPriceVnd: parseMinPriceVnd(priceText),
      autoAccept,
      // A straight line was never his choice: the app may know the real road.
      prebuiltCorridor: road && road.source !== 'offline-straight' && leadsBetween(road, from, to) ? road : undefined,
    },
  };
}

interface PinForm {
  name: string;
  aliases: string;
  /** A place near it, or where the car is. */
  spot: PlaceEntry;
}

export const EMPTY_PIN: PinForm = {name: '', aliases: '', spot: EMPTY};

const PINNED_HERE = 'Vị trí GPS hiện tại';

export const pinHere = ({lat, lng}: GeoPoint): PlaceEntry => ({
  text: PINNED_HERE,
  place: {name: 'Ghim theo GPS', lat, lng},
});

export function checkPin({name, aliases, spot}: PinForm, car: GeoPoint | null): Checked<CustomCorridorPlaceDraft> {
  const ownName = name.trim();
  if (ownName.length < 2) return {error: 'Hãy nhập tên địa danh dân gian / tên đường (ít nhất 2 ký tự).'};
  // Who typed a place that nobody knows does not mean the one where he is.
  const entry = car && !spot.text.trim() ? pinHere(car) : spot;
  const place = findPlace(entry, car);
  if (!place) return {error: 'Hãy bấm "Lấy GPS hiện tại" hoặc chọn xã/huyện gần điểm này để gắn tọa độ.'};
  const names = aliases
    .split(/[,;\n]/)
    .map(alias => alias.trim())
    .filter(alias => alias.length > 1);
  const {lat, lng} = place;
  const draft = {name: ownName, contextName: place.name, kind: 'custom', lat, lng};
  return {value: names.length > 0 ? {...draft, aliases: names} : draft};
}
