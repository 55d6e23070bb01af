import {expect, test} from 'vitest';
import {FIELD, MESSAGE_TYPE} from '../wire/wire-names';
import {
  extractFileMetadata,
  extractPhotoMetadata,
  extractStickerMetadata,
  extractVideoMetadata,
  extractVoiceMetadata,
  resolveMediaKind,
} from './media-metadata';

const LINK = 'https://photos.test/1';
const nested = (fields: Record<string, unknown>) => ({[FIELD.nestedParameters]: JSON.stringify(fields)});

test.each([
  [12, 12_000],
  [' 15 ', 15_000],
  [299.6, 299_600],
  [300, 300],
  [0, undefined],
  [-5, undefined],
  ['long', undefined],
])('a voice note of %j lasts %j ms', (duration, voiceDurationMs) => {
  expect(extractVoiceMetadata('chat.voice', {[FIELD.duration]: duration})).toEqual({
    hasVoiceNote: true,
    ...(voiceDurationMs && {voiceDurationMs}),
  });
});

test('a voice note is fetched by https from the messenger, and its link may stand in any of its fields', () => {
  const voiceUrl = (content: unknown) => extractVoiceMetadata('chat.voice', content).voiceUrl;
  expect(voiceUrl({[FIELD.link]: 'file:///sdcard/1', [FIELD.thirdAudio]: 'http://media.zalo.example/1'})).toBe(
    'https://media.zalo.example/1',
  );
  expect(voiceUrl(JSON.stringify(nested({url: 'http://voice.test/1'})))).toBe('http://voice.test/1');
  expect(voiceUrl('{broken}')).toBeUndefined();
});

test('a photo takes the best link, and its size from wherever the sender wrote it', () => {
  const photo = (content: unknown) => extractPhotoMetadata('chat.photo', content);
  expect(photo({[FIELD.thumbnail]: LINK, ...nested({[FIELD.album]: '0', [FIELD.groupId]: 123})})).toEqual({
    photoUrl: LINK,
    photoThumbUrl: LINK,
    photoGroupId: '123',
  });
  expect(photo({[FIELD.thumbnail]: LINK, ...nested({hd: `${LINK}/hd`})})).toMatchObject({photoUrl: `${LINK}/hd`});

  const size = (value: unknown, width?: number) => {
    const {photoWidth, photoHeight} = photo({[FIELD.firstWidth]: width, ...nested({[FIELD.size]: value})});
    return [photoWidth, photoHeight];
  };
  expect(['1280x720', ' 1280 × 720 ', '1280,720', '{"w":"1280","h":720}', {w: 1280, h: 720}].map(v => size(v))).toEqual(
    Array(5).fill([1280, 720]),
  );
  expect([size('1280x720', 800), size('0x720'), size('1280 x 720 px'), size('9'.repeat(400))]).toEqual([
    [800, 720],
    [undefined, 720],
    [undefined, undefined],
    [undefined, undefined],
  ]);
});

test('a video or a file without a link that can be opened is none', () => {
  const content = {[FIELD.link]: 'intent://x', url: 'javascript:alert(1)', [FIELD.title]: 'x.pdf'};
  expect([extractVideoMetadata('chat.video.msg', content), extractFileMetadata('share.file', content)]).toEqual([
    undefined,
    undefined,
  ]);
  expect(
    extractVideoMetadata('chat.video.msg', {
      url: LINK,
      dur: 9,
      ...nested({[FIELD.fileSize]: '2048', [FIELD.videoWidth]: 640, [FIELD.firstHeight]: 360}),
    }),
  ).toEqual({url: LINK, durationMs: 9000, fileSize: 2048, width: 640, height: 360});
});

test.each([
  ['Báo cáo.PDF', undefined, 'pdf'],
  ['Báo cáo.PDF', '..TXT ', 'txt'],
  ['Báo cáo.PDF', '..', undefined],
  ['.profile', undefined, undefined],
  ['archive.', undefined, undefined],
  ['notes', undefined, undefined],
  ['notes.v1/readme', undefined, undefined],
  [`notes.${'x'.repeat(17)}`, undefined, undefined],
])('the file %j, given as %j, has the extension %j', (fileName, given, extension) => {
  const content = {[FIELD.link]: LINK, [FIELD.title]: fileName, [FIELD.extension]: given};
  expect(extractFileMetadata('share.file', content)).toEqual({url: LINK, fileName, ...(extension && {extension})});
});

test('a sticker needs an id, not an image', () => {
  const sticker = (content: unknown) => extractStickerMetadata('chat.sticker', content);
  expect(sticker({...nested({id: '21', [FIELD.type]: 7})})).toEqual({id: 21, catId: 0, type: 7});
  expect([{id: 0}, {id: -1}, {url: LINK}, [], null].map(sticker)).toEqual(Array(5).fill(undefined));
});

test('a message is of the kind that its type tells, even when nothing in it can be shown', () => {
  expect([
    resolveMediaKind('chat.photo', undefined),
    resolveMediaKind(MESSAGE_TYPE.secondContactCard, undefined),
    resolveMediaKind(MESSAGE_TYPE.mixedCard, {name: 'Ba'}),
    resolveMediaKind(MESSAGE_TYPE.mixedCard, undefined),
  ]).toEqual(['photo', 'contact', 'contact', undefined]);
});
