// @vitest-environment happy-dom
import {act, cleanup, screen} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import {buildRouteCorridor} from '../../core/geo/build-route-corridor';
import {readLiveCorridor} from '../../store/live-corridor';
import {draw, pass} from '../testing/draw';
import {startTestApp} from '../testing/start-test-app';
import {RidesTab} from './rides-tab';

/** Each row draws one avatar. */
const drawnRows = vi.hoisted(() => ({count: 0}));
vi.mock('../../ui/avatar', () => ({
  Avatar() {
    drawnRows.count++;
    return null;
  },
}));
afterEach(cleanup);

test('while the car moves on, the bar of its road is drawn anew and no ride; while it stands, nothing', async () => {
  const [origin, haiDuong, dest] = [
    {lat: 21.029, lng: 105.854},
    {lat: 20.94, lng: 106.315},
    {lat: 20.845, lng: 106.688},
  ];
  const polyline = [origin, haiDuong, dest];
  const corridor = buildRouteCorridor({originName: 'Hà Nội', destName: 'Hải Phòng', origin, dest, polyline});
  const {app, phone, zalo} = startTestApp({
    saved: {liveCorridor: readLiveCorridor({corridor}, 0)},
    prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
  });
  const {drawn} = draw(<RidesTab app={app} />);
  await pass(0);
  zalo.receives({text: 'Hải Dương về Hải Phòng 500k'});
  await pass(1000);
  screen.getByText('500k');
  screen.getByText(/^Đã đi 0\//);

  drawnRows.count = 0;
  act(() => phone.drives({...haiDuong, speedKmh: 60}));
  await pass(3500);
  screen.getByText(/^Đã đi 4\d/);
  expect(drawnRows.count).toBe(0);

  drawn.mockClear();
  act(() => phone.drives({speedKmh: 0}));
  await pass(10_000);
  expect(drawn).not.toHaveBeenCalled();
});
