// @vitest-environment happy-dom
import {act, cleanup, render, screen} from '@testing-library/react';
import {afterEach, expect, test} from 'vitest';
import {startTestApp} from '../testing/start-test-app';
import {CorridorSheet} from './corridor-sheet';

// Each test draws into one shared document; unmounting between tests keeps the queries of the next
// from finding this sheet.
afterEach(cleanup);

test('a road starts where the car is, not where it was when GPS ran last', () => {
  const {app, phone} = startTestApp({
    prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
  });
  render(<CorridorSheet app={app} />);
  app.traffic.startGps();
  phone.drives({lat: 21.029, lng: 105.854});
  // GPS stops and starts again with no fix in between, so the place from the first run must not
  // fill the field when the sheet opens.
  app.traffic.handleStopTrafficGps();
  app.traffic.startGps();
  act(app.nav.openCorridorSheet);
  const start = screen.getByLabelText('Điểm xuất phát (A)') as HTMLInputElement;
  expect(start.value).toBe('');
  // The first fix of the new run fills the sheet that is already open.
  act(() => phone.drives({lat: 20.845, lng: 106.688}));
  expect(start.value).toBe('Vị trí hiện tại (GPS)');
});
