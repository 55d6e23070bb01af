import {expect, test, vi} from 'vitest';
import type {PickedImageResult} from './native-bridge';
import {createZaloDirectBridgeAdapter} from './web-bridge';

test('without the module every operation has an answer', async () => {
  const bridge = createZaloDirectBridgeAdapter(null);
  expect(bridge).toMatchObject({available: false, supportsDirectTransport: false});
  expect(bridge.getState()).toBe('IDLE');
  expect(bridge.getSavedSession()).toBeNull();
  expect(bridge.sendReplyToGroup('Xe ghép', 'ok')).toBe(false);
  expect(await bridge.pickImageForUpload()).toEqual({ok: false, error: 'NATIVE_UNAVAILABLE'});
  expect(await bridge.saveQrImageToGallery('data:,')).toEqual({
    ok: false,
    error: 'Cần bản cài đặt Android mới hơn để lưu ảnh QR',
  });
  expect(bridge.addStateListener(() => {})).not.toThrow();
});

test('a new code comes from the page where the phone has no other', () => {
  const reloadChat = vi.fn(() => true);
  expect(createZaloDirectBridgeAdapter({reloadChat}).refreshQr()).toBe(true);
  expect(createZaloDirectBridgeAdapter({reloadChat, refreshQr: () => false}).refreshQr()).toBe(false);
  expect(reloadChat).toHaveBeenCalledTimes(1);
});

test('a login that the phone fails to start was refused', () => {
  const startFastQrLogin = () => {
    throw new Error('No network');
  };
  expect(createZaloDirectBridgeAdapter({startFastQrLogin}).startFastQrLogin()).toBe(false);
});

test.for<[string, unknown, object]>([
  [
    'an image',
    {ok: 1, base64: 'AQI=', width: 800, height: 600, cancelled: false},
    {ok: true, base64: 'AQI=', width: 800, height: 600},
  ],
  ['values of wrong types', {ok: true, width: '800', byteLength: NaN, fileName: null}, {ok: true}],
  ['no choice', {ok: false, cancelled: true}, {ok: false, cancelled: true}],
  ['no record', 'x', {ok: false, error: 'NATIVE_UNAVAILABLE'}],
  ['a failure', new Error('IMAGE_TOO_LARGE'), {ok: false, error: 'IMAGE_TOO_LARGE'}],
])('the picker answers with %s', async ([, answer, result]) => {
  const pickImageForUpload = async () => {
    if (answer instanceof Error) throw answer;
    return answer as PickedImageResult;
  };
  expect(await createZaloDirectBridgeAdapter({pickImageForUpload}).pickImageForUpload()).toEqual(result);
});
