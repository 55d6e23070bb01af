import {isRecord, text} from '../../base/guards';
import {normalizeVietnameseRideText} from '../../core/text/spelling/speech-transcript';
import type {SpeechTranscriptResult} from '../../device/speech-module';
import {formatSttTranscriptCase} from '../../model/dictation-text';
import type {Base} from '../base';

/** The words of a voice note, or why there are none. */
export interface VoiceTranscription {
  ok: boolean;
  text: string;
  /** The words as drivers write them in offers. */
  normalizedText: string;
  latencyMs?: number;
  source: 'on-device' | 'cloud';
  /** For the driver. */
  error?: string;
}

/** Puts speech into words: on the phone where it can, else on the app's own server. */
export function createTranscription({outside: {ttsAdapter}, saved, server}: Base) {
  /** The model is fetched once, unless that fails. */
  let hasFetchedModel = false;

  async function ensureOfflineSttModelDownload() {
    const address = findModelAddress(saved.getState().remoteAppConfig, server.baseUrl());
    if (hasFetchedModel || ttsAdapter.getSttStatus().available || !address) return;
    hasFetchedModel = true;
    const {ok} = await ttsAdapter.downloadSttModel(address);
    hasFetchedModel = ok;
  }

  async function transcribeVoiceNoteOfflineFirst(
    audioBase64: string,
    mimeType = 'audio/mp4',
  ): Promise<VoiceTranscription> {
    const audio = audioBase64.trim();
    if (!audio) return {...NO_WORDS, source: 'on-device', error: 'Thiếu dữ liệu âm thanh'};
    if (ttsAdapter.getSttStatus().available) {
      const heard = await ttsAdapter.transcribeAudioBase64(audio, mimeType);
      const words = heard.ok ? heard.text?.trim() : '';
      if (words) return {...readWords(words), ...pickLatency(heard), source: 'on-device'};
    } else void ensureOfflineSttModelDownload();
    return transcribeOnServer(audio, mimeType);
  }

  async function transcribeOnServer(audio: string, mimeType: string): Promise<VoiceTranscription> {
    const answer = await server.cloudClient().transcribeVoiceNote(audio, mimeType, 'vi', {
      authToken: server.token(),
      deviceId: saved.getState().deviceId,
    });
    const {latencyMs, error} = answer;
    const [words, offer] = [answer.text.trim(), answer.normalizedText.trim()];
    const normalizedText = offer && offer !== words ? offer : normalizeVietnameseRideText(words) || words;
    if (!answer.ok || !normalizedText) return {...NO_WORDS, latencyMs, source: 'cloud', ...(error && {error})};
    return {ok: true, text: words, normalizedText, latencyMs, source: 'cloud'};
  }

  return {
    transcribeVoiceNoteOfflineFirst,
    /** Ends the running recording and puts it into words. */
    async handleStopAndTranscribeVoice(): Promise<SpeechTranscriptResult> {
      if (ttsAdapter.getSttStatus().available) return ttsAdapter.stopAndTranscribeRecording();
      const recording = await ttsAdapter.stopVoiceRecording();
      if (!recording.ok || !recording.base64) return {ok: false, error: recording.error ?? 'RECORDING_EMPTY'};
      const heard = await transcribeVoiceNoteOfflineFirst(recording.base64, recording.mimeType);
      if (!heard.ok) return {ok: false, error: heard.error ?? 'stt_cloud_failed'};
      return {ok: true, text: heard.normalizedText, ...pickLatency(heard), engine: heard.source};
    },
  };
}

const NO_WORDS = {ok: false, text: '', normalizedText: ''};

function readWords(heard: string) {
  const words = formatSttTranscriptCase(heard) || heard;
  return {ok: true, text: words, normalizedText: normalizeVietnameseRideText(words) || words};
}

const pickLatency = ({latencyMs}: {latencyMs?: number}) => (latencyMs === undefined ? {} : {latencyMs});

/**
 * The server may name another place, or say that no phone is to fetch the model. Over a plain line anybody could put
 * another one in its place.
 */
function findModelAddress(config: object | null, serverUrl: string): string | undefined {
  const model = isRecord(config) && isRecord(config.sttOfflineModel) ? config.sttOfflineModel : {};
  if (model.enabled === false) return undefined;
  const named = text()(model.baseUrl);
  if (named && /^https:/i.test(named)) return named;
  const [host] = /^https:\/\/[^/:]+/i.exec(serverUrl) ?? [];
  return host && `${host}/downloads/stt-r2`;
}
