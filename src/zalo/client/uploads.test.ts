import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {bytesToBase64, utf8ToBytes} from '../wire/bytes';
import {FIELD, PATH} from '../wire/wire-names';
import {logIn, type ServiceCall} from './test-service';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const LINK = 'http://media.zalo.example/1.m4a';
const note = {threadId: 'g1', isGroup: true, audioBase64: bytesToBase64(utf8ToBytes('ngã tư')), durationMs: 1200.4};
const photo = {threadId: 'g1', isGroup: true, imageBase64: 'data:image/png;base64,AAAA', width: 800, height: 600};

/** The upload is answered as told, the message after it with its id. */
const setUp = (upload: (call: ServiceCall) => unknown) =>
  logIn(call => (call.path.endsWith('/upload') ? upload(call) : {[FIELD.messageId]: '9'}), {nowFn: () => Date.now()});

test.each([
  ['with the answer', 0, {[FIELD.firstAudio]: LINK}],
  ['before the answer', -1, {[FIELD.fileId]: 7}],
  ['some seconds later, twice', 14_000, {[FIELD.fileId]: 7}],
])('a voice note whose link comes %s is posted once', async (_, noticeAfterMs, answer) => {
  const {context, calls} = setUp(() => {
    if (noticeAfterMs < 0) context.uploads.completeFileUpload('7', LINK);
    return answer;
  });
  const sending = context.uploads.sendVoiceMessage({...note, fileName: 'memo'});
  await vi.advanceTimersByTimeAsync(Math.max(0, noticeAfterMs));
  if (noticeAfterMs > 0) for (const _ of [1, 2]) context.uploads.completeFileUpload('7', LINK);
  const voiceUrl = LINK.replace('http:', 'https:');
  expect(await sending).toMatchObject({ok: true, msgId: '9', voiceUrl, durationMs: 1200.4});

  const [upload, message] = calls;
  expect(calls).toHaveLength(2);
  expect(upload?.query.get('type')).toBe('11');
  expect(upload?.fields).toMatchObject({fileName: 'memo.m4a', totalSize: 8, grid: 'g1'});
  expect(message?.path).toBe(PATH.voiceSend.GROUP);
  expect(JSON.parse(String(message?.fields.msgInfo))).toMatchObject({voiceUrl, fileSize: 8, [FIELD.duration]: 1200});
});

test('a voice note whose link never comes fails after 15 seconds, one without a file at once', async () => {
  const {context, calls} = setUp(() => ({[FIELD.fileId]: calls.length === 1 ? 7 : '-1'}));
  const sending = context.uploads.sendVoiceMessage(note);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await sending).toMatchObject({ok: false, errorCode: 'NETWORK'});
  expect(await context.uploads.sendVoiceMessage(note)).toMatchObject({ok: false, errorCode: 'INVALID_RESPONSE'});
  expect(calls).toHaveLength(2);
});

test('a link waits a minute for its voice note, and a logout ends every wait', async () => {
  const {uploads} = setUp(() => ({})).context;
  uploads.completeFileUpload('7', LINK);
  vi.advanceTimersByTime(60_001);
  const late = uploads.waitForAsyncFileUploadUrl('7');
  const replaced = expect(late).rejects.toThrow('Replaced');
  const second = uploads.waitForAsyncFileUploadUrl('7');
  uploads.completeFileUpload('7', LINK);
  await replaced;
  expect(await second).toBe(LINK);

  const {context} = setUp(() => ({[FIELD.fileId]: 7}));
  const sending = context.uploads.sendVoiceMessage(note);
  await vi.advanceTimersByTimeAsync(1000);
  context.forgetSession();
  expect(await sending).toMatchObject({ok: false, errorCode: 'DISPOSED'});
  expect(vi.getTimerCount()).toBe(0);
});

test('a photo is posted with its links, unless the upload has posted it', async () => {
  const links = {[FIELD.normalSize]: 'https://media.zalo.example/n.jpg', [FIELD.fullSize]: 'javascript:alert(1)'};
  const {context, calls} = setUp(() =>
    calls.length === 1 ? {...links, [FIELD.photoId]: 5} : {...links, [FIELD.messageId]: 8},
  );
  const photoUrl = links[FIELD.normalSize];
  expect(await context.uploads.sendPhotoMessage(photo)).toMatchObject({ok: true, msgId: '9', photoUrl});
  expect(calls[0]?.fields).toMatchObject({totalSize: 3, fileName: expect.stringMatching(/^photo_\d+\.jpg$/)});
  expect(calls[1]?.fields).toMatchObject({photoId: '5', hdUrl: photoUrl, thumbUrl: photoUrl, width: 800, grid: 'g1'});
  expect(await context.uploads.sendPhotoMessage(photo)).toMatchObject({ok: true, msgId: '8', photoUrl});
  expect(calls).toHaveLength(3);
});

test.each([
  ['a photo without a size', {...photo, width: 0}],
  ['an empty photo', {...photo, imageBase64: ''}],
  ['a photo for nobody', {...photo, threadId: ' '}],
])('%s is refused before it leaves', async (_, request) => {
  const {context, calls} = setUp(() => ({}));
  expect(await context.uploads.sendPhotoMessage(request)).toMatchObject({ok: false, errorCode: 'INVALID_INPUT'});
  expect(calls).toHaveLength(0);
});

test('a voice note above 12 MiB is refused before it leaves', async () => {
  const {context, calls} = setUp(() => ({}));
  const audioBase64 = 'AAAA'.repeat(4 * 1024 * 1024 + 1);
  const refused = {ok: false, errorCode: 'INVALID_INPUT', userMessageVi: expect.stringContaining('quá dài')};
  expect(await context.uploads.sendVoiceMessage({...note, audioBase64})).toMatchObject(refused);
  expect(calls).toHaveLength(0);
});
