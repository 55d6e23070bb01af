/*
 * Times how an offer is judged against a long road with thousands of places beside it. The road,
 * its places and the pinned ones are made up from the atlas while the module loads, and openApp
 * gives an app the same corridor plus 170 places of its own. The rows then check that repeated
 * judging on one road is cheap, that the app adds little to it, and that hostile posts stay near
 * ordinary ones.
 */
import {createApp} from '../src/app/compose';
import {createTestMessenger} from '../src/app/testing/test-messenger';
import {createTestMemory, createTestPhone} from '../src/app/testing/test-phone';
import {getVnOldAddressAtlas} from '../src/core/geo/address-atlas';
import {buildRouteCorridor} from '../src/core/geo/build-route-corridor';
import {evaluateCorridorTrip} from '../src/core/geo/corridor-trip';
import {storageKeys} from '../src/store/key-value';
import type {Comparison} from './harness';
import {ordinaryPost} from './offers.bench';

const [hanoi, haiPhong] = [
  {lat: 21.0285, lng: 105.8542},
  {lat: 20.8449, lng: 106.6881},
];
/**
 * 2000 points from one city to the other. Dividing by 1999 brings the last one to the longitude of
 * the destination, and the sine makes the line swing by up to 0.01 degrees of latitude, about 1.1
 * km.
 */
const polyline = Array.from({length: 2000}, (_, i) => ({
  lat: hanoi.lat + ((haiPhong.lat - hanoi.lat) * i) / 1999 + Math.sin(i / 40) / 100,
  lng: hanoi.lng + ((haiPhong.lng - hanoi.lng) * i) / 1999,
}));
const wards = getVnOldAddressAtlas().allPlaces.filter(({level}) => level === 3);
/**
 * Neighbours in the list sit seven points apart and wrap around at the end: place 286 would be at
 * 2002, so it lands on point 2. That spreads them over the whole road.
 */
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

/** The app on that road, with 120 places that the driver pinned and 50 that the server knew. */
async function openApp() {
  const customCorridorPlaces = places.slice(0, 120).map(place => ({...place, kind: 'custom'}));
  const memory = createTestMemory();
  memory.storage.set(storageKeys.appState, JSON.stringify({customCorridorPlaces, liveCorridor: {corridor}}));
  const app = createApp(createTestPhone(memory, createTestMessenger().connect).outside);

  const {fetch} = globalThis;
  const known = places.slice(120, 170);
  // Hands out one place per request, from the end of the list, whatever was asked.
  globalThis.fetch = async () => Response.json({ok: true, results: [known.pop()]});
  // Loops over a copy, because the answers shrink known; over the list itself it would stop
  // halfway.
  for (const {id} of [...known]) await app.corridor.getLiveCorridor()?.onUnknownPlaceQuery(id, hanoi);
  globalThis.fetch = fetch;
  return app;
}
const app = await openApp();
const ready = app.corridor.getLiveCorridor();
// 120 from storage and 50 from the answers. With fewer, the first row would measure too light a
// load without showing it.
if (ready?.customPlaces.length !== 170) throw new Error('The places are missing');

const judgeOn = (road: typeof ready) => evaluateCorridorTrip({...road, rawText: offers[0] ?? '', vehicle: hanoi});

/**
 * A twentieth of the post's length in units of ten signs makes half its length, so two halves
 * match the offers they are compared with.
 */
const half = 'tan thanh '.repeat(ordinaryPost.length / 20);
const hostilePosts = {
  'one place name, over and over': half + half,
  'the same around an arrow': `${half}-> ${half}`,
  'a time and blanks': `8h${' '.repeat(ordinaryPost.length)}`,
};

export default [
  {
    what: 'an offer on the road that the app follows, with 170 places of its own',
    // The corridor is asked for anew on each run, so the row would miss its target if the app
    // rebuilt the lists every time.
    run: () => judgeOn(app.corridor.getLiveCorridor() ?? ready),
    against: 'the same with the lists ready',
    other: () => judgeOn(ready),
    atMost: 1.2,
  },
  {
    what: 'an offer on a long road',
    run: () => judge(offers[0] ?? ''),
    against: 'the first offer there',
    // A copied corridor is a new object, so nothing remembered for the old object applies. The
    // target asks that judging on a known road take a hundredth of this.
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
