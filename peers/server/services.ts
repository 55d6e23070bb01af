import {text} from '../../src/base/guards';
import {readVoiceNote} from '../voice-note';
import {badField, type Call, DONE, ok, type Route} from './route';

/** What needs neither an account nor a road. */
export const SERVICES: Route[] = [
  ['GET /api/config/bootstrap', () => ok(BOOTSTRAP)],
  ['POST /api/stt/transcribe', transcribe],
  ['POST /api/logs/crash', () => DONE],
];

const BOOTSTRAP = {
  sttAvailable: true,
  maintenanceMode: false,
  announcement: {
    enabled: true,
    title: 'Máy chủ chạy trên máy này',
    message: 'Tài khoản, đường đi và cuốc trên sàn đều là dữ liệu thử.',
    level: 'info',
    dismissible: true,
    updatedAtMs: Date.UTC(2026, 0, 5), // By this the app knows whether it was closed.
  },
  sttOfflineModel: {enabled: false},
};

function transcribe({body}: Call) {
  const startedAtMs = performance.now();
  const audio = text()(body.audioBase64);
  if (!audio) throw badField('audioBase64');
  const words = readVoiceNote(Buffer.from(audio, 'base64')) ?? UNKNOWN_SOUND;
  return ok({text: words, latencyMs: Math.round(performance.now() - startedAtMs), model: 'voice-note-comment'});
}

/** Nothing here understands speech: a recording made in the page always says this. */
const UNKNOWN_SOUND = 'Nội Bài về Cầu Giấy ba trăm năm mươi nghìn đón tám giờ rưỡi';
