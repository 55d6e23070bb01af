/*
 * Records one voice message at a time and returns it as base64. `recording` holds a promise of the
 * recorder, since the microphone may still be opening when the driver stops or cancels. Both clear
 * `recording` before they wait, so a new recording can start meanwhile without being touched.
 */
import {attemptAsync} from '../src/base/attempt';
import type {VoiceRecordingResult} from '../src/device/speech-module';
import {bytesToBase64} from '../src/zalo/wire/bytes';
import {hangUp, isDenied} from './permissions';

const MIME_TYPE = 'audio/mp4';
/** Nobody has said anything in less. */
const MIN_MS = 600;

let recording: {startedAtMs: number; recorder: Promise<MediaRecorder | undefined>} | undefined;

/** Answers at once, while the browser opens the microphone. */
export function startVoiceRecording(): VoiceRecordingResult {
  cancelVoiceRecording();
  recording = {startedAtMs: Date.now(), recorder: attemptAsync(openMicrophone, undefined)};
  return {ok: true};
}

export async function stopVoiceRecording(): Promise<VoiceRecordingResult> {
  // With nothing recording, `opening` is undefined and the answer is the same as for a microphone
  // that failed to open.
  const {startedAtMs = 0, recorder: opening} = recording ?? {};
  recording = undefined;
  const durationMs = Date.now() - startedAtMs;
  const recorder = await opening;
  if (!recorder) return {ok: false, error: 'RECORD_START_FAILED'};
  // The handler must be in place before `end`, as stopping is what delivers the data, in one
  // piece.
  const sound = new Promise<Blob>(resolve => {
    recorder.ondataavailable = ({data}) => resolve(data);
  });
  end(recorder);
  const bytes = new Uint8Array(await (await sound).arrayBuffer());
  if (durationMs < MIN_MS || bytes.length === 0) return {ok: false, error: 'RECORDING_TOO_SHORT'};
  return {
    ok: true,
    base64: bytesToBase64(bytes),
    fileName: `voice-${startedAtMs}.m4a`,
    mimeType: MIME_TYPE,
    durationMs,
  };
}

/**
 * A microphone still opening is closed once it is open.
 */
export function cancelVoiceRecording(): boolean {
  const cancelled = recording;
  recording = undefined;
  void cancelled?.recorder.then(recorder => recorder && end(recorder));
  return cancelled !== undefined;
}

export const isRecordingVoice = () => recording !== undefined;

async function openMicrophone() {
  if (isDenied('microphone')) return undefined;
  const recorder = new MediaRecorder(await navigator.mediaDevices.getUserMedia({audio: true}), {mimeType: MIME_TYPE});
  recorder.start();
  return recorder;
}

function end(recorder: MediaRecorder) {
  recorder.stop();
  hangUp(recorder.stream);
}
