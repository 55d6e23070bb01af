import {getVnOldAddressAtlas} from '../src/core/geo/address-atlas';
import {buildRouteCorridor} from '../src/core/geo/build-route-corridor';
import {evaluateCorridorTrip} from '../src/core/geo/corridor-trip';
import type {Comparison} from './harness';
import {ordinaryPost} from './offers.bench';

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
const pinned = places.slice(0, 100).map(place => ({...place, kind: 'custom', createdAtMs: 0}));

const offers = ordinaryPost.split('\n');

/** The pinned places come in a new list each time, as in the app. */
const judge = (rawText: string, road = corridor) =>
  evaluateCorridorTrip({rawText, corridor: road, vehicle: hanoi, customPlaces: [...pinned]});

const half = 'tan thanh '.repeat(ordinaryPost.length / 20);
const hostilePosts = {
  'one place name, over and over': half + half,
  'the same around an arrow': `${half}-> ${half}`,
  'a time and blanks': `8h${' '.repeat(ordinaryPost.length)}`,
};

export default [
  {
    what: 'an offer on a long road',
    run: () => judge(offers[0] ?? ''),
    against: 'the first offer there',
    other: () => judge(offers[0] ?? '', {...corridor}),
    atMost: 0.01,
  },
  ...Object.entries(hostilePosts).map(([what, post]) => ({
    what: `${what}, on the road`,
    run: () => judge(post),
    against: 'as long a run of offers',
    other: () => offers.map(offer => judge(offer)),
    atMost: 10,
  })),
] satisfies Comparison[];
