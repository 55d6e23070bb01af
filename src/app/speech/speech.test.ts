/*
 * Checks the app's speech as a whole, from calls on `app.speech` to what the played phone has
 * spoken, stored and fetched. Each test starts its own app in fake time, so minutes of waiting
 * pass by moving the clock. What the phone answers is set in its fields, before the start or
 * between calls, and the network refuses until a test replaces `fetch`.
 */
import {expect, test, vi} from 'vitest';
import {startTestApp} from '../testing/start-test-app';

test('the chosen voice and loudspeaker are used from the start, and at once when they change', () => {
  const first = startTestApp();
  first.app.speech.updateAudioSettings({kokoroVoiceId: 1});
  first.app.speech.changeAudioOutputRoute('media');
  expect(first.phone).toMatchObject({route: 'media', voice: {voiceId: 1}});
  expect(first.app.speech.state.getState().ttsVoiceStatus.voiceId).toBe(1);
  expect(first.phone.toastTexts()).toEqual(['✓ Đã chuyển kênh phát: Âm thanh phương tiện.']);

  first.stop();
  // The second phone is new, with an empty route and no voice id of its own, so both values can
  // only come from what the first app stored.
  expect(startTestApp({memory: first.memory}).phone).toMatchObject({route: 'media', voice: {voiceId: 1}});
});

test('while the driver speaks himself he hears warnings only, and then the news that is not old', async () => {
  const {app, phone} = startTestApp();
  app.speech.handleStartVoiceRecording();
  app.speech.tell('Lan nhắn: khách ở cột 9');
  await vi.advanceTimersByTimeAsync(4 * 60_000);
  // When the recording ends at minute 6, the first news is 6 minutes old, beyond the limit of 5,
  // and is dropped. These two are only 2 minutes old and are told.
  for (const text of ['Lan nhắn: 0912345678', 'Lan nhắn: nhanh nhé']) app.speech.tell(text);
  app.speech.say('Phía trước có camera', {interrupt: true});
  await vi.advanceTimersByTimeAsync(2 * 60_000);
  expect(phone.spoken.splice(0)).toEqual(['Phía trước có camera']);
  await app.speech.handleStopVoiceRecording();
  await vi.advanceTimersByTimeAsync(1000);
  expect(phone.spoken).toEqual(['Lan nhắn: 0912345678', 'Lan nhắn: nhanh nhé']);
});

test('asks for the voice until the phone has one, but not for ever', async () => {
  const {app, phone} = startTestApp({
    prepare(phone) {
      phone.voice = {...phone.voice, ready: false, languageStatus: 'UNKNOWN'};
    },
  });
  const isReady = () => app.speech.state.getState().ttsVoiceStatus.ready;
  await vi.advanceTimersByTimeAsync(4900);
  phone.voice = {...phone.voice, ready: true};
  // The phone has had a voice since 4900 ms, but the app learns of it only by asking again, which
  // it has done by 5000 ms.
  expect(isReady()).toBe(false);
  await vi.advanceTimersByTimeAsync(100);
  expect(isReady()).toBe(true);

  phone.voice = {...phone.voice, ready: false};
  phone.runState('active');
  await vi.advanceTimersByTimeAsync(10_000);
  phone.voice = {...phone.voice, ready: true};
  await vi.advanceTimersByTimeAsync(10_000);
  expect(isReady()).toBe(false);
});

test.each([
  ['on the phone', 'có khách nội bài về cầu giấy ba trăm nghìn', 'on-device'],
  ['on the server when the phone hears nothing', '', 'cloud'],
  ['on the server when the phone cannot', null, 'cloud'],
])('a voice note is put into words %s', async (_, understands, source) => {
  const {app, phone} = startTestApp();
  // With an empty string the phone can listen but finds no words, so it is tried before the
  // server. With null it cannot listen, and the server is asked straight away.
  phone.understands = understands;
  vi.stubGlobal('fetch', async () => Response.json({ok: true, text: 'đón nội bài ba trăm nghìn', latencyMs: 200}));
  const heard = await app.speech.transcribeVoiceNoteOfflineFirst('AAAA');
  expect(heard).toMatchObject({ok: true, source, normalizedText: expect.stringMatching(/nội bài.*300/i)});
});

test('the model that understands speech is fetched when it is needed: once, unless that fails or nobody may', async () => {
  const {app, phone} = startTestApp({
    saved: {dispatchSettings: {enabled: false, serverUrl: 'https://server.example:8443/app'}},
  });
  const dictate = () => app.speech.handleStopAndTranscribeVoice();
  const allow = (sttOfflineModel: object) =>
    app.saved.change(state => ({...state, remoteAppConfig: {sttOfflineModel}}));
  expect(phone.modelAddresses).toEqual([]);

  allow({enabled: false});
  expect(await dictate()).toMatchObject({ok: false});
  allow({baseUrl: 'http://open.example/model'});
  phone.canDownload = false;
  await dictate();
  allow({baseUrl: 'https://models.example/vi'});
  phone.canDownload = true;
  await dictate();
  // The download before this one succeeded, so this dictation fetches nothing. The failed one had
  // left the way open for another try.
  await dictate();
  expect(phone.modelAddresses).toEqual(['https://server.example/downloads/stt-r2', 'https://models.example/vi']);
});

test('no model is fetched over a plain line, not even from the own server', async () => {
  const {app, phone} = startTestApp({
    saved: {dispatchSettings: {enabled: false, serverUrl: 'http://192.168.1.5:8080'}},
  });
  await app.speech.handleStopAndTranscribeVoice();
  expect(phone.modelAddresses).toEqual([]);
});
