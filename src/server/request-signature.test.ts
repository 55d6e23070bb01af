import {afterEach, expect, test, vi} from 'vitest';
import {nativeModules} from '../../web/native-modules';
import {CloudClient} from './cloud-client';
import {extractPathAndQuery, installPelmorGuardNative, signVpsApiRequestHeaders} from './request-signature';
import {lookupCorridorPlaceViaServer} from './road-questions';

const signature = {ts: '1', nonce: 'n', sig: 's'};
const headers = {'X-Kz-Ts': '1', 'X-Kz-Nonce': 'n', 'X-Kz-Sig': 's'};

afterEach(() => {
  installPelmorGuardNative(null);
  vi.unstubAllGlobals();
});

test.each([
  [' ', '/'],
  [' /api/x?q=a%20b#c ', '/api/x?q=a%20b#c'],
  ['api/sync/settings', '/api/sync/settings'],
  ['https://may-chu.vn', '/'],
  ['https://may-chu.vn:8080/api/x?q=a%20b&u=c://d/e#f', '/api/x?q=a%20b&u=c://d/e'],
])('of "%s", "%s" is signed', (url, signed) => {
  expect(extractPathAndQuery(url)).toBe(signed);
});

test.each([
  ['a whole signature', () => ({...signature, cert: ''}), headers],
  ['one with a certificate', () => ({...signature, cert: 'c'}), {...headers, 'X-Kz-Cert': 'c'}],
  ['one without a nonce', () => ({ts: '1', nonce: '', sig: 's'}), {}],
  [
    'a module that throws',
    () => {
      throw new Error('no key');
    },
    {},
  ],
])('%s', (_, signApiRequest, expected) => {
  installPelmorGuardNative({signApiRequest});
  expect(signVpsApiRequestHeaders('post', 'https://may-chu.vn/api/x')).toEqual(expected);
});

test('a module that starts late signs from then on', () => {
  const sign = () => signVpsApiRequestHeaders('GET', '/api/x');
  expect(sign()).toEqual({});
  nativeModules.PelmorGuard = {signApiRequest: () => signature};
  expect(sign()).toEqual(headers);
  delete nativeModules.PelmorGuard;
  expect(sign()).toEqual(headers);
});

test('what is signed is what is sent', async () => {
  const signApiRequest = vi.fn(() => signature);
  installPelmorGuardNative({signApiRequest});
  const fetch = vi.fn(async (_: string, __: RequestInit) => Response.json({ok: true}));
  vi.stubGlobal('fetch', fetch);

  const client = new CloudClient('https://may-chu.vn//');
  await client.blockSenderOnCloud('token', {blockedZaloId: 'Lan \ud83d', displayName: 'Lan'}).catch(() => undefined);
  await client.unblockSenderOnCloud('token', "Lan d'Ran/2 \ud83d");
  await client.fetchRoadgraphZones(21, 105.8, Number.NaN, -1, 5000, ['toll station', ' ']);
  await lookupCorridorPlaceViaServer({
    serverBaseUrl: 'https://may-chu.vn',
    query: " chợ D'Ran & \ud83d",
    near: {lat: 11.8, lng: 108.6},
  });

  const sent = fetch.mock.calls.map(([address, {method = 'GET', body = '', headers}]) => {
    const {pathname, search} = new URL(address); // As the platform writes it.
    expect(headers).toMatchObject({'X-Kz-Sig': 's'});
    return [method, pathname + search, body];
  });
  expect(sent).toHaveLength(5); // The answer without zones leads to a second question.
  expect(signApiRequest.mock.calls).toEqual(sent);
  expect(sent[2]?.[1]).toBe('/api/traffic/roadgraph?lat=21.000000&lng=105.800000&radiusM=5000&kinds=toll+station');
});
