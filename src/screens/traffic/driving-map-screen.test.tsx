// @vitest-environment happy-dom
import {act, cleanup, fireEvent, render, screen} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import {DEFAULT_TRAFFIC_SETTINGS} from '../../store/driver-settings';
import {DrivingMapScreen} from './driving-map-screen';
import type {DrivingMapHandlers, DrivingMapProps, Outcome} from './props';

// Each test renders into the same document; without this the queries would also find the screen of
// the test before.
afterEach(cleanup);

/**
 * The values fit each other: 0.01 degrees of latitude north of the car is about 1.1 km, and at 50
 * km/h that takes about 80 seconds.
 */
const JAM = {
  id: 'jam',
  kind: 'traffic_jam',
  name: 'Ùn tắc',
  roadName: 'Quốc lộ 5',
  lat: 21.01,
  lng: 105.8,
  speedLimitKmh: null,
  radiusM: 400,
  verified: false,
  distanceM: 1100,
  bearingToZone: 0,
  headingDeltaDeg: 0,
  roadBearingDeltaDeg: null,
  isAhead: true,
  etaSeconds: 80,
};

/**
 * Starts from a car that drives at the limit with a jam ahead, and each test overrides what it
 * needs. The cast lets a test pass just the handlers it exercises; calling one that is left out
 * would throw.
 */
function open(props: Partial<DrivingMapProps>, handlers: Partial<DrivingMapHandlers>) {
  const all: DrivingMapProps = {
    car: {lat: 21, lng: 105.8, bearingDeg: 0},
    speedKmh: 50,
    gpsRunning: true,
    gpsStale: false,
    locationServiceEnabled: true,
    hudVisible: false,
    overlayPermissionGranted: true,
    nearbyZones: [JAM],
    shownZones: [JAM],
    speedLimitKmh: 50,
    roadName: null,
    votes: new Map(),
    corridorLine: [],
    activeAcceptedRides: [],
    trafficSettings: DEFAULT_TRAFFIC_SETTINGS,
    voiceWarningsEnabled: true,
    powerSaverMode: false,
    headingUp: true,
    is3D: true,
    ...props,
    handlers: handlers as DrivingMapHandlers,
  };
  render(<DrivingMapScreen {...all} />);
}

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', {name}));
/**
 * Lets promises that have already settled run their callbacks, and React apply the updates, before
 * the test looks at the screen.
 */
const settle = () => act(async () => {});

/** Each call waits for its own answer. */
function waitFor<T>() {
  // The resolvers queue up in the order of the calls, so each answer settles the oldest open one;
  // with none open it does nothing.
  const answers: ((value: T) => void)[] = [];
  const ask = vi.fn(() => new Promise<T>(resolve => answers.push(resolve)));
  return {ask, answer: (value: T) => act(async () => answers.shift()?.(value))};
}

test('of two quick presses one is sent, and after a refusal the driver can press again', async () => {
  const {ask, answer} = waitFor<Outcome>();
  open({}, {onReportCommunityAlert: ask});
  press('Báo điểm cảnh báo');
  press(/Chốt CSGT/);
  press(/Tai nạn/);
  // The second kind was pressed while the first was still on its way and must not show up here.
  expect(ask.mock.calls).toEqual([['police_checkpoint']]);
  // Closing is pressed with the answer still open. The test later picks a kind without opening the
  // sheet again, so the sheet has to be there still.
  press('Đóng bảng báo điểm cảnh báo');
  await answer({ok: false});
  expect(screen.getAllByRole('alert')[0]?.textContent).toBe('Không gửi được điểm cảnh báo, vui lòng thử lại.');

  press(/Chốt CSGT/);
  await answer({ok: true});
  expect(screen.queryByRole('dialog')).toBeNull();
  screen.getByText('✓ Đã xác nhận chốt csgt cho cộng đồng tài xế!');
});

test('a vote that did not arrive can be given again, one that fails says so', async () => {
  const onVoteZone = vi.fn<DrivingMapHandlers['onVoteZone']>();
  // The first vote fails as a lost connection does, by rejecting; those after it succeed.
  onVoteZone.mockRejectedValueOnce(new Error('Network request failed')).mockResolvedValue({ok: true});
  open({}, {onVoteZone});
  // Where the details start folded, the vote button is not rendered until they are opened; in the
  // wide layout there is nothing to open.
  if (screen.queryByRole('button', {name: 'Mở chi tiết bản đồ'})) press('Mở chi tiết bản đồ');
  press('Đã hết');
  await settle();
  screen.getByText(/^Không có kết nối mạng/);
  press('Đã hết');
  await settle();
  // The failed vote must not block the zone: the same vote goes out a second time.
  expect(onVoteZone.mock.calls).toEqual([
    ['jam', 'dismiss'],
    ['jam', 'dismiss'],
  ]);
  screen.getByText('✓ Đã báo điểm cảnh báo đã hết.');
});

test('while the phone asks for the permission, a second press asks nothing', async () => {
  const {ask, answer} = waitFor<boolean>();
  open({gpsRunning: false, car: null}, {onRequestLocationAndStart: ask});
  press('Bật định vị');
  press('Bật định vị');
  expect(ask).toHaveBeenCalledOnce();
  // The refusal also has to free the button, or the next press would not ask again.
  await answer(false);
  screen.getByText('Vui lòng cấp quyền vị trí để bật dẫn đường & cảnh báo tốc độ.');
  press('Bật định vị');
  expect(ask).toHaveBeenCalledTimes(2);
  // Settles the last request inside the test, so that its updates do not arrive after the end.
  await answer(true);
});
