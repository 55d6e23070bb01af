import {expect, test} from 'vitest';
import {DEFAULT_DISPATCH_BASE_URL, deriveDispatchWsUrl, normalizeServerHttpUrl} from './server-address';

test.each([
  [' http://10.0.2.2:5173// ', 'http://10.0.2.2:5173', 'ws://10.0.2.2:5173/ws/trips'],
  ['may-chu.vn:8080/', 'https://may-chu.vn:8080', 'wss://may-chu.vn:8080/ws/trips'],
  [' / ', DEFAULT_DISPATCH_BASE_URL, deriveDispatchWsUrl(DEFAULT_DISPATCH_BASE_URL)],
])('%j is the server %s', (address, http, ws) => {
  expect([normalizeServerHttpUrl(address), deriveDispatchWsUrl(address)]).toEqual([http, ws]);
});
