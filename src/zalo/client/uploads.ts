import {positive} from '../../base/guards';
import {monotonicNowMs, msSince} from '../../base/monotonic-time';
import {buildMultipartChunkBody, threadField} from '../messages/outgoing-payloads';
import {setBoundedLru} from '../wire/bounded-cache';
import {base64ToBytes} from '../wire/bytes';
import {ZaloDirectError} from '../wire/errors';
import {firstSafeHttpUrl, normalizeAllowedZaloHttpsUrl} from '../wire/link-safety';
import {asRecord, firstNonEmptyId, readMessageId} from '../wire/raw-values';
import {FIELD, OPERATION, PATH, SERVICE, type ThreadType} from '../wire/wire-names';
import {formatActionFailure, type ZaloActionResult} from './api-calls';
import type {ClientContext} from './client-context';

interface ZaloFileRequest {
  threadId: string;
  isGroup: boolean;
  fileName?: string | undefined;
  mimeType?: string | undefined;
  ttl?: number | undefined;
}

export interface ZaloPhotoRequest extends ZaloFileRequest {
  /** Base64, or a data URL. */
  imageBase64: string;
  width: number;
  height: number;
  caption?: string | undefined;
}

export interface ZaloVoiceRequest extends ZaloFileRequest {
  /** Base64, or a data URL. */
  audioBase64: string;
  durationMs?: number | undefined;
}

interface SentPhoto {
  msgId?: string | undefined;
  cliMsgId: string;
  photoUrl?: string | undefined;
  thumbUrl?: string | undefined;
}

interface SentVoice {
  msgId?: string | undefined;
  cliMsgId: string;
  voiceUrl: string;
  durationMs?: number | undefined;
}

interface Thread {
  threadId: string;
  threadType: ThreadType;
  /** The address of the service that takes files for it. */
  service: string;
}

interface Upload {
  label: string;
  path: string;
  boundaryName: string;
  clientId: number;
  fileName: string;
  mimeType: string;
  bytes: Uint8Array;
}

const MAX_VOICE_BYTES = 12 * 1024 * 1024;
const COMPLETED_FILE_UPLOAD_TTL_MS = 60_000;
const COMPLETED_FILE_UPLOAD_MAX_ENTRIES = 64;

/** Photos and voice notes: the file goes up first, then a message that shows it. Sending one never throws. */
export class Uploads {
  private readonly context: ClientContext;

  constructor(context: ClientContext) {
    this.context = context;
  }

  async sendPhotoMessage(request: ZaloPhotoRequest): Promise<ZaloActionResult<SentPhoto>> {
    const {api, credentials} = this.context;
    const startMs = monotonicNowMs();
    try {
      const thread = this.findThread(request);
      const {width, height, caption = '', ttl = 0} = request;
      if (!positive(width) || !positive(height)) throw invalidInput('The photo has no size');
      const clientId = this.context.nextClientId();
      const answer = await this.upload(thread, {
        label: OPERATION.photoUpload,
        path: PATH.photoUpload[thread.threadType],
        boundaryName: '----ZaloWebFormBoundary',
        clientId,
        fileName: request.fileName?.trim() || `photo_${clientId}.jpg`,
        mimeType: request.mimeType?.trim() || 'image/jpeg',
        bytes: readFile(request.imageBase64),
      });
      const uploaded = readPhoto(answer);
      const {msgId, photoId, normal, hd, thumb} = uploaded;
      if (![msgId, photoId, normal, hd, thumb].some(Boolean)) {
        throw new ZaloDirectError('INVALID_RESPONSE', 'The upload answer names no photo');
      }

      // With a message id, the upload has posted the photo already.
      const sent = msgId
        ? uploaded
        : readPhoto(
            await api.postForm({
              label: OPERATION.photoSend,
              url: thread.service + PATH.photoSend[thread.threadType],
              query: {nretry: 0},
              payload: {
                photoId,
                normalUrl: normal ?? '',
                hdUrl: hd ?? normal ?? '',
                thumbUrl: thumb ?? normal ?? '',
                oriUrl: hd ?? normal ?? '',
                width,
                height,
                desc: caption,
                clientId,
                imei: credentials.imei,
                ttl,
                ...threadField(thread),
              },
            }),
          );
      return {
        ok: true,
        msgId: sent.msgId,
        cliMsgId: String(clientId),
        photoUrl: normal ?? sent.normal ?? hd ?? sent.hd,
        thumbUrl: thumb ?? sent.thumb,
        latencyMs: msSince(startMs),
      };
    } catch (error) {
      return formatActionFailure(
        error,
        'Có thể ảnh chưa được gửi. Vui lòng xem lại đoạn chat trước khi gửi lại.',
        startMs,
      );
    }
  }

  async sendVoiceMessage(request: ZaloVoiceRequest): Promise<ZaloActionResult<SentVoice>> {
    const {api, credentials} = this.context;
    const startMs = monotonicNowMs();
    try {
      const thread = this.findThread(request);
      const {durationMs, ttl = 0} = request;
      const bytes = readFile(request.audioBase64);
      if (bytes.length > MAX_VOICE_BYTES) {
        throw invalidInput('The voice note is too large', 'Tin thoại quá dài. Vui lòng ghi ngắn hơn rồi gửi lại.');
      }
      const uploadId = this.context.nextClientId();
      const name = request.fileName?.trim() || `voice_${uploadId}`;
      const answer = await this.upload(thread, {
        label: OPERATION.voiceUpload,
        path: PATH.voiceUpload[thread.threadType],
        boundaryName: '----ZaloWebVoiceBoundary',
        clientId: uploadId,
        fileName: /\.(?:m4a|aac|mp3)$/i.test(name) ? name : `${name}.m4a`,
        mimeType: request.mimeType?.trim() || 'audio/mp4',
        bytes,
      });
      const url =
        firstSafeHttpUrl(answer[FIELD.fourthAudio], answer[FIELD.firstAudio], answer[FIELD.secondAudio], answer.url) ??
        (await this.waitForAsyncFileUploadUrl(readFileId(answer)));
      const voiceUrl = normalizeAllowedZaloHttpsUrl(url) ?? url;

      const clientId = String(this.context.nextClientId());
      const duration = positive(durationMs);
      const {threadId, threadType} = thread;
      const sent = await api.postForm({
        label: OPERATION.voiceSend,
        url: thread.service + PATH.voiceSend[threadType],
        payload: {
          ...(threadType === 'GROUP' ? {grid: threadId, visibility: 0} : {toId: threadId}),
          ttl,
          zsource: -1,
          msgType: 3,
          clientId,
          msgInfo: JSON.stringify({
            voiceUrl,
            m4aUrl: voiceUrl,
            fileSize: bytes.length,
            [FIELD.duration]: duration && Math.max(1, Math.round(duration)),
          }),
          imei: credentials.imei,
        },
      });
      const latencyMs = msSince(startMs);
      return {ok: true, msgId: readMessageId(sent), cliMsgId: clientId, voiceUrl, durationMs, latencyMs};
    } catch (error) {
      return formatActionFailure(
        error,
        'Có thể tin thoại chưa được gửi. Vui lòng xem lại đoạn chat trước khi gửi lại.',
        startMs,
      );
    }
  }

  private findThread({threadId, isGroup}: ZaloFileRequest): Thread {
    const threadType = isGroup ? 'GROUP' : 'USER';
    const service = this.context.api.getServiceBaseUrl(SERVICE.file, SERVICE.messages[threadType]);
    if (!threadId.trim()) throw invalidInput('No thread to send the file to');
    return {threadId: threadId.trim(), threadType, service};
  }

  /** Counts as a send as soon as the file has left. */
  private async upload(thread: Thread, {label, path, boundaryName, clientId, fileName, mimeType, bytes}: Upload) {
    const {api, credentials, randomFn, sending} = this.context;
    const boundary = `${boundaryName}${clientId}${Math.floor(randomFn() * 1e9).toString(36)}`;
    let unsent: ReturnType<typeof sending.countSend> | undefined = sending.countSend();
    try {
      const call = {
        label,
        url: thread.service + path,
        query: {type: thread.threadType === 'GROUP' ? 11 : 2},
        payload: {
          totalChunk: 1,
          fileName,
          clientId,
          totalSize: bytes.length,
          imei: credentials.imei,
          isE2EE: 0,
          jxl: 0,
          chunkId: 1,
          ...threadField(thread),
        },
        onSending: () => {
          unsent = undefined;
        },
      };
      const body = buildMultipartChunkBody({boundary, fieldName: FIELD.uploadChunk, fileName, mimeType, bytes});
      return asRecord(await api.postMultipart(call, boundary, body)) ?? {};
    } catch (error) {
      unsent?.takeBack();
      throw error;
    }
  }

  /** The messenger tells the link of some files later, over the socket. */
  async waitForAsyncFileUploadUrl(fileId: string, timeoutMs = 15_000): Promise<string> {
    const {completedFileUploads, pendingFileUploads, nowFn} = this.context;
    const completed = completedFileUploads.get(fileId);
    completedFileUploads.delete(fileId);
    if (completed && nowFn() - completed.recordedAtMs <= COMPLETED_FILE_UPLOAD_TTL_MS) return completed.fileUrl;

    const networkError = (what: string) => new ZaloDirectError('NETWORK', `${what} (${fileId})`);
    pendingFileUploads.get(fileId)?.fail(networkError('Replaced pending Zalo file_done waiter'));
    return new Promise((resolve, reject) => {
      const end = () => {
        clearTimeout(timer);
        pendingFileUploads.delete(fileId);
      };
      const fail = (error: Error) => {
        end();
        reject(error);
      };
      const complete = (fileUrl: string) => {
        end();
        resolve(fileUrl);
      };
      const timer = setTimeout(() => fail(networkError('Timed out waiting for Zalo file_done')), timeoutMs);
      pendingFileUploads.set(fileId, {complete, fail});
    });
  }

  /** The notice may come before the answer that names the file. */
  completeFileUpload(fileId: string, fileUrl: string): void {
    const {completedFileUploads, pendingFileUploads, nowFn} = this.context;
    const waiter = pendingFileUploads.get(fileId);
    if (waiter) waiter.complete(fileUrl);
    else
      setBoundedLru(completedFileUploads, fileId, {fileUrl, recordedAtMs: nowFn()}, COMPLETED_FILE_UPLOAD_MAX_ENTRIES);
  }
}

const invalidInput = (message: string, userMessageVi?: string) =>
  new ZaloDirectError('INVALID_INPUT', message, {userMessageVi});

function readFile(base64: string): Uint8Array {
  const bytes = base64ToBytes(base64.trim().replace(/^data:[^,]*;base64,/i, ''));
  if (bytes.length === 0) throw invalidInput('The file is empty');
  return bytes;
}

function readPhoto(answer: unknown) {
  const photo = asRecord(answer) ?? {};
  return {
    msgId: readMessageId(photo),
    photoId: firstNonEmptyId(photo[FIELD.photoId]),
    normal: firstSafeHttpUrl(photo[FIELD.normalSize]),
    hd: firstSafeHttpUrl(photo[FIELD.highResolution], photo[FIELD.fullSize]),
    thumb: firstSafeHttpUrl(photo[FIELD.secondThumbnail]),
  };
}

function readFileId(answer: Record<string, unknown>): string {
  const fileId = firstNonEmptyId(answer[FIELD.fileId]);
  if (!fileId || fileId === '-1') {
    throw new ZaloDirectError('INVALID_RESPONSE', 'The upload answer names neither a link nor a file');
  }
  return fileId;
}
