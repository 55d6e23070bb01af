import {withoutUndefined} from '../../base/without-undefined';
import {firstSafeHttpUrl, normalizeAllowedZaloHttpsUrl} from '../wire/link-safety';
import {firstNonEmptyId, firstNonEmptyString, firstNumber, parsePositiveNumber, parseRecord} from '../wire/raw-values';
import {FIELD, MESSAGE_TYPE} from '../wire/wire-names';
import {contentReader, type Values} from './content-reader';

export type ZaloVoiceMetadata = ReturnType<typeof extractVoiceMetadata>;
export type ZaloPhotoMetadata = ReturnType<typeof extractPhotoMetadata>;
export type ZaloVideoInfo = NonNullable<ReturnType<typeof extractVideoMetadata>>;
export type ZaloFileAttachment = NonNullable<ReturnType<typeof extractFileMetadata>>;
export type ZaloStickerInfo = NonNullable<ReturnType<typeof extractStickerMetadata>>;

export const extractVoiceMetadata = (msgType: string, content: unknown) => ({
  hasVoiceNote: msgType === MESSAGE_TYPE.voice,
  ...readVoice(msgType, content),
});

const VOICE_LINKS = [FIELD.link, FIELD.firstAudio, FIELD.secondAudio, FIELD.thirdAudio, FIELD.fourthAudio, 'url'];

const readVoice = contentReader(
  [MESSAGE_TYPE.voice],
  (outer, nested) => {
    const url = firstSafeHttpUrl(...outer(...VOICE_LINKS), ...nested(...VOICE_LINKS));
    return withoutUndefined({
      voiceUrl: normalizeAllowedZaloHttpsUrl(url) ?? url,
      voiceDurationMs: durationMs(outer, nested),
    });
  },
  parseRecord,
);

export const extractPhotoMetadata = (msgType: string, content: unknown) => readPhoto(msgType, content) ?? {};

const readPhoto = contentReader([MESSAGE_TYPE.photo], (outer, nested) => {
  const photoThumbUrl = thumbnail(outer, nested);
  const [width, height] = widthAndHeight(nested(FIELD.size)[0] ?? outer(FIELD.size)[0]);
  return withoutUndefined({
    photoUrl: firstSafeHttpUrl(
      ...outer(FIELD.link, 'hd'),
      ...nested('hd'),
      ...outer(FIELD.fullSize),
      ...nested(FIELD.fullSize, FIELD.link),
      ...outer(FIELD.normalSize),
      ...nested(FIELD.normalSize),
      photoThumbUrl,
    ),
    photoThumbUrl,
    photoGroupId: firstNonEmptyId(...nested(FIELD.album, FIELD.groupId), ...outer(FIELD.album, FIELD.groupId)),
    photoWidth: firstPositive(
      ...outer(FIELD.firstWidth),
      ...nested(FIELD.firstWidth, FIELD.secondWidth, FIELD.thirdWidth),
      width,
    ),
    photoHeight: firstPositive(
      ...outer(FIELD.firstHeight),
      ...nested(FIELD.firstHeight, FIELD.secondHeight, FIELD.thirdHeight),
      height,
    ),
  });
});

/** A text such as "1280 x 720", or a record. */
function widthAndHeight(size: unknown): unknown[] {
  const written = typeof size === 'string' && /^(\d+)\s*[xX×,]\s*(\d+)$/.exec(size.trim());
  if (written) return written.slice(1);
  const record = parseRecord(size);
  return [record?.[FIELD.firstWidth] ?? record?.w, record?.[FIELD.firstHeight] ?? record?.h];
}

export const extractVideoMetadata = contentReader([MESSAGE_TYPE.video], (outer, nested) => {
  const url = mainLink(outer, nested);
  if (!url) return undefined;
  const widths = [FIELD.videoWidth, FIELD.firstWidth];
  const heights = [FIELD.videoHeight, FIELD.firstHeight];
  return withoutUndefined({
    url,
    thumbUrl: thumbnail(outer, nested),
    durationMs: durationMs(outer, nested),
    fileSize: fileSize(outer, nested),
    width: firstPositive(...nested(...widths), ...outer(...widths)),
    height: firstPositive(...nested(...heights), ...outer(...heights)),
  });
});

export const extractFileMetadata = contentReader([MESSAGE_TYPE.file], (outer, nested) => {
  const url = mainLink(outer, nested);
  if (!url) return undefined;
  const fileName =
    firstNonEmptyString(...outer(FIELD.title), ...nested(FIELD.fileName, FIELD.name), ...outer(FIELD.fileName)) ??
    'file';
  const extension = firstNonEmptyString(...nested(FIELD.extension), ...outer(FIELD.extension));
  return withoutUndefined({
    url,
    fileName,
    fileSize: fileSize(outer, nested),
    extension: extension ? extension.replace(/^\.+/, '').trim().toLowerCase() || undefined : extensionOf(fileName),
  });
});

function extensionOf(fileName: string): string | undefined {
  const dot = fileName.lastIndexOf('.');
  const extension = fileName
    .slice(dot + 1)
    .trim()
    .toLowerCase();
  return dot > 0 && /^[^\s/\\]{1,16}$/.test(extension) ? extension : undefined;
}

export const extractStickerMetadata = contentReader([MESSAGE_TYPE.sticker], (outer, nested) => {
  const either = (name: string) => firstNumber(...outer(name), ...nested(name));
  const id = parsePositiveNumber(either('id'));
  if (!id) return undefined;
  return withoutUndefined({
    id,
    catId: either(FIELD.category) ?? 0,
    type: either(FIELD.type),
    url: firstSafeHttpUrl(
      ...outer(FIELD.firstStickerImage, FIELD.secondStickerImage, FIELD.thirdStickerImage, 'url', FIELD.link),
      ...nested(FIELD.firstStickerImage, FIELD.secondStickerImage),
    ),
  });
});

const mainLink = (outer: Values, nested: Values) =>
  firstSafeHttpUrl(...outer(FIELD.link, 'url'), ...nested(FIELD.link, 'url'));

const thumbnail = (outer: Values, nested: Values) =>
  firstSafeHttpUrl(...outer(FIELD.thumbnail, FIELD.secondThumbnail), ...nested(FIELD.thumbnail, FIELD.secondThumbnail));

const fileSize = (outer: Values, nested: Values) =>
  firstPositive(...nested(FIELD.fileSize, FIELD.secondFileSize), ...outer(FIELD.fileSize));

/** Senders give seconds or milliseconds: nobody posts five minutes, or a third of a second. */
function durationMs(outer: Values, nested: Values): number | undefined {
  const duration = firstNumber(...nested(FIELD.duration, 'dur'), ...outer(FIELD.duration, 'dur')) ?? 0;
  return duration > 0 ? Math.round(duration < 300 ? duration * 1000 : duration) : undefined;
}

const firstPositive = (...values: unknown[]) => values.map(parsePositiveNumber).find(Boolean);

export type ZaloMediaKind = 'photo' | 'voice' | 'location' | 'video' | 'file' | 'sticker' | 'contact';

/** Told by the type alone, but for the one that is a contact card only when one was found in it. */
export const resolveMediaKind = (msgType: string, contactCard: unknown): ZaloMediaKind | undefined =>
  KINDS.get(msgType) ?? (contactCard ? 'contact' : undefined);

const KINDS = new Map<string, ZaloMediaKind>([
  [MESSAGE_TYPE.photo, 'photo'],
  [MESSAGE_TYPE.voice, 'voice'],
  [MESSAGE_TYPE.location, 'location'],
  [MESSAGE_TYPE.video, 'video'],
  [MESSAGE_TYPE.file, 'file'],
  [MESSAGE_TYPE.sticker, 'sticker'],
  [MESSAGE_TYPE.contactCard, 'contact'],
  [MESSAGE_TYPE.secondContactCard, 'contact'],
]);
