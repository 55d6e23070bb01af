// @vitest-environment happy-dom
import {act, cleanup, fireEvent, screen} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import {roadToHaiPhong} from '../../pipeline/fixture';
import {readLiveCorridor} from '../../store/live-corridor';
import {draw, pass} from '../testing/draw';
import {noiBaiToCauGiay, startTestApp} from '../testing/start-test-app';
import {AppShell} from './app-shell';
import {MapTab} from './map-tab';

const drawn = vi.hoisted(() => ({texts: [] as unknown[]}));
vi.mock('../../ui/txt', async importOriginal => {
  const original = await importOriginal<typeof import('../../ui/txt')>();
  return {
    ...original,
    Txt(props: Parameters<typeof original.Txt>[0]) {
      drawn.texts.push(props.children);
      return original.Txt(props);
    },
  };
});
afterEach(cleanup);

test.each([
  ['canh-me', []],
  ['map', [51]],
] as const)('with the tab "%s" open a fix draws %j anew, and no tab button', async (tab, texts) => {
  const {app, phone, zalo} = startTestApp({
    filters: [noiBaiToCauGiay],
    prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
  });
  await vi.advanceTimersByTimeAsync(0);
  zalo.receives({text: 'Nội Bài về Cầu Giấy 300k 8h 0912345678'});
  app.traffic.startGps();
  phone.drives({lat: 21.2, lng: 105.8, speedKmh: 50});
  app.nav.openTab(tab);
  draw(<AppShell app={app} />);
  await pass(1000);
  drawn.texts.length = 0;
  act(() => phone.drives({lat: 21.2001, speedKmh: 51}));
  expect(drawn.texts).toEqual(expect.arrayContaining([...texts]));
  expect(drawn.texts).not.toEqual(expect.arrayContaining([expect.stringMatching(/Canh cuốc|Bản đồ$|300k/)]));
  if (tab === 'canh-me') expect(drawn.texts).toEqual([]);
});

test.each([
  [readLiveCorridor({corridor: roadToHaiPhong.corridor}, 0), 1],
  [null, 0],
])('who stops GPS on his road learns what he goes without', async (liveCorridor, warnings) => {
  const {app, phone} = startTestApp({
    saved: {liveCorridor},
    prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
  });
  app.traffic.startGps();
  draw(<MapTab app={app} />);
  await pass(500);
  fireEvent.click(screen.getByRole('button', {name: 'Dừng định vị'}));
  expect(phone.toastTexts()).toHaveLength(warnings);
});

test('who calls about his ride from the map has settled it, as from its card', async () => {
  const {app, zalo} = startTestApp({
    filters: [{...noiBaiToCauGiay, autoAccept: true}],
    prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
  });
  await vi.advanceTimersByTimeAsync(0);
  zalo.receives({text: 'Nội Bài về Cầu Giấy 300k 9h 0912345678'});
  app.traffic.startGps();
  await vi.advanceTimersByTimeAsync(1000);
  draw(<MapTab app={app} />);
  await pass(500);
  fireEvent.click(screen.getByRole('button', {name: 'Gọi'}));
  expect(app.rides.activeAcceptedRides()).toMatchObject([{isPosterHeard: true}]);
});
