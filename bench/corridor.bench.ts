import {messages} from '../peers/messenger/group-messages.json';
import {getVnOldAddressAtlas} from '../src/core/geo/address-atlas';
import {buildRouteCorridor} from '../src/core/geo/build-route-corridor';
import type {RouteCorridor} from '../src/core/geo/corridor-geometry';
import {findCorridorIndexedPlacesInSpan, getCompiledCorridorPlaceIndex} from '../src/core/geo/corridor-place-index';
import type {Comparison} from './harness';

const [hanoi, haiPhong] = [
  {lat: 21.0285, lng: 105.8542},
  {lat: 20.8449, lng: 106.6881},
];
const polyline = Array.from({length: 2000}, (_, i) => ({
  lat: hanoi.lat + ((haiPhong.lat - hanoi.lat) * i) / 1999 + Math.sin(i / 40) / 100,
  lng: hanoi.lng + ((haiPhong.lng - hanoi.lng) * i) / 1999,
}));
const wards = getVnOldAddressAtlas().allPlaces.filter(({level}) => level === 3);
const places = wards.slice(0, 3100).map(({id, name, districtName, provinceName}, i) => ({
  id,
  name: `Chợ ${name}`,
  contextName: `${districtName}, ${provinceName}`,
  kind: 'poi',
  ...(polyline[(i * 7) % polyline.length] ?? hanoi),
}));
const corridor = buildRouteCorridor({
  originName: 'Hà Nội',
  destName: 'Hải Phòng',
  origin: hanoi,
  dest: haiPhong,
  polyline,
  places: places.slice(100),
});
const pinned = places.slice(0, 100).map(place => ({...place, kind: 'custom'}));
const offer = messages.find(({kind}) => kind === 'offer')?.text ?? '';

/** The pinned places come in a new list each time, as in the app. */
const findPlaces = (road: RouteCorridor) =>
  findCorridorIndexedPlacesInSpan(offer, getCompiledCorridorPlaceIndex(road, [...pinned]), true);

export default [
  {
    what: 'places of an offer on a long road',
    run: () => findPlaces(corridor),
    against: 'those of the first offer',
    other: () => findPlaces({...corridor}),
    atMost: 0.01,
  },
] satisfies Comparison[];
