import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import type {RouteCorridor} from '../core/geo/corridor-geometry';
import {isCorridorVpsCircuitOpen, resetCorridorCircuitBreakerForTests} from './circuit-breaker';
import {verifyCorridorRoadDetour} from './road-questions';
import {fetchSmartRouteCorridor, fetchSmartRouteCorridorAlternatives} from './road-routes';

const [hanoi, airport] = [
  {lat: 21.029, lng: 105.854},
  {lat: 21.215, lng: 105.803},
];
const polyline = [hanoi, {lat: 21.1, lng: 105.82}, airport];
const geometry = {coordinates: polyline.map(({lat, lng}) => [lng, lat])};
const publicAnswer = () => Response.json({code: 'Ok', routes: [{geometry, distance: 30_000}]});

/** What each server answers. */
let own: (request: RequestInit) => Response | Promise<Response>;
let publicService: () => Response;
let asked: string[];
const stored: RouteCorridor[] = [];
const trip = {
  origin: hanoi,
  dest: airport,
  originName: 'Hà Nội',
  destName: 'Nội Bài',
  serverBaseUrl: 'https://may-chu.vn/',
  localCache: {get: () => stored[0] ?? null, put: (corridor: RouteCorridor) => void stored.push(corridor)},
};

beforeEach(() => {
  vi.useFakeTimers();
  resetCorridorCircuitBreakerForTests();
  [asked, stored.length, publicService] = [[], 0, publicAnswer];
  vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
    const isOwn = address.startsWith('https://may-chu.vn/api/');
    asked.push(isOwn ? 'own' : 'public');
    return isOwn ? own(request) : publicService();
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const refuse = () => {
  throw new TypeError('Network request failed');
};
const detour = () => verifyCorridorRoadDetour({...trip, vehicle: null, pickup: hanoi});

test('gives the own road with its first whole alternative, then the remembered one', async () => {
  const alternatives = [{polyline: [hanoi]}, {polyline, totalKm: 31, viaSummary: 'Theo cầu Thăng Long'}, {polyline}];
  own = () => Response.json({ok: true, source: 'osrm-server', polyline, totalKm: 27, durationMin: 45, alternatives});
  const {routes} = await fetchSmartRouteCorridorAlternatives(trip);
  expect(routes).toMatchObject([
    {id: `corr_${Date.now()}_0`, source: 'osrm-server', totalKm: 27, estimatedDurationMin: 45},
    {id: `corr_${Date.now()}_2`, source: 'osrm-server', totalKm: 31, viaSummary: 'Theo cầu Thăng Long'},
  ]);
  expect(stored).toEqual([routes[0]]);
  const again = await fetchSmartRouteCorridor({...trip, originName: 'Nhà'});
  expect(again).toMatchObject({originName: 'Nhà', totalKm: 27, fromLocalCache: true});
  expect(asked).toEqual(['own']);
});

test.each<[what: string, answer: typeof own, isOpen: boolean]>([
  ['no connection', refuse, true],
  ['an error of the server', () => Response.json({ok: false}, {status: 503}), true],
  ['no road', () => Response.json({ok: false}, {status: 404}), false],
  ['a refusal', () => Response.json({ok: false, polyline}), false],
  ['a web page', () => new Response('<html>'), false],
  ['a damaged line', () => Response.json({ok: true, polyline: [null, hanoi, {lat: 21}]}), false],
])('%s: the public service gives the road', async (_, answer, isOpen) => {
  own = answer;
  const {routes} = await fetchSmartRouteCorridorAlternatives(trip);
  expect(routes).toMatchObject([{source: 'osrm-public', totalKm: 30}]);
  expect(stored).toEqual(routes);
  expect(isCorridorVpsCircuitOpen()).toBe(isOpen);
});

test('leaves a silent server in peace for a minute', async () => {
  own = ({signal}) => new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new Error('Aborted'))));
  publicService = refuse;
  const answer = detour();
  await vi.advanceTimersByTimeAsync(700);
  expect(await answer).toBeUndefined();

  const straight = await fetchSmartRouteCorridor(trip);
  expect(straight).toMatchObject({source: 'offline-straight', originName: 'Hà Nội'});
  expect(await detour()).toBeUndefined();
  expect(asked).toEqual(['own', 'public']);
  expect(stored).toEqual([]);

  vi.advanceTimersByTime(60_000);
  own = () => Response.json({ok: true, baseRemainingKm: 20, viaTripTotalKm: 26.5});
  expect(await detour()).toEqual({baseRemainingKm: 20, viaTripTotalKm: 26.5, etaToPickupMinutes: null});
});
