// @vitest-environment happy-dom
import {expect, test} from 'vitest';
import {DEFAULT_DISPATCH_BASE_URL, deriveDispatchWsUrl, normalizeServerHttpUrl} from './server-address';

const own = [DEFAULT_DISPATCH_BASE_URL, deriveDispatchWsUrl(DEFAULT_DISPATCH_BASE_URL)] as const;

test.each([
  [' http://10.0.2.2:5173// ', 'http://10.0.2.2:5173', 'ws://10.0.2.2:5173/ws/trips'],
  ['may-chu.vn:8080/', 'https://may-chu.vn:8080', 'wss://may-chu.vn:8080/ws/trips'],
  [' / ', ...own],
  // What phones have stored from builds before the server got its address; here it is the page's.
  ['https://server.quillbern.example', ...own],
  ['HTTP://server.quillbern.example:8443/', ...own],
  ['https://server.quillbern.example.vn', 'https://server.quillbern.example.vn', expect.any(String)],
])('%j is the server %s', (address, http, ws) => {
  expect([normalizeServerHttpUrl(address), deriveDispatchWsUrl(address)]).toEqual([http, ws]);
});
