import {expect, test, vi} from 'vitest';
import {createRideListenerAdapter} from './ride-listener';

test.each([
  ['no module', null],
  ['a module without any operation', {}],
])('with %s every operation has an answer', (_, native) => {
  const {addListener, addStatusListener, ...adapter} = createRideListenerAdapter(native);
  const answers = Object.entries(adapter).map(([name, operation]) => [name, (operation as () => unknown)()]);
  expect(Object.fromEntries(answers)).toEqual({
    getStatus: {
      permissionGranted: false,
      listenerConnected: false,
      foregroundServiceRunning: false,
      batteryOptimizationIgnored: false,
      oemFamily: 'generic',
      droppedEvents: 0,
    },
    openBatterySettings: false,
    openOemAutoStartSettings: false,
    startForegroundService: false,
    stopForegroundService: false,
    refreshForegroundServiceType: false,
    updateNotificationStats: false,
    requestRebindListener: false,
    sendReply: 'FAILED:native_unavailable',
    kvGet: null,
    kvSet: false,
    kvRemove: false,
    copyToClipboard: false,
    readFromClipboard: null,
    openMapsSearch: false,
    openMapsNavigation: false,
  });
  expect(addListener(() => {})).not.toThrow();
  expect(addStatusListener(() => {})).not.toThrow();
});

test('an empty text is a stored text', () => {
  expect(createRideListenerAdapter({kvGet: () => ''}).kvGet('key')).toBe('');
});

test('a search stands in for a navigation that the phone does not know, not for one that it refuses', () => {
  const openMapsSearch = vi.fn(() => true);
  expect(createRideListenerAdapter({openMapsSearch}).openMapsNavigation('Nội Bài', null)).toBe(true);
  expect(openMapsSearch).toHaveBeenCalledExactlyOnceWith('Nội Bài');

  const refusing = createRideListenerAdapter({openMapsSearch, openMapsNavigation: () => false});
  expect(refusing.openMapsNavigation('Nội Bài', null)).toBe(false);
  expect(openMapsSearch).toHaveBeenCalledTimes(1);
});
