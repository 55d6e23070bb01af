import {
  above0Rounded,
  boolean,
  clamp,
  finite,
  flag,
  given,
  listOf,
  map,
  oneOf,
  or,
  rawText,
  roundedFrom0,
  settings,
  text,
} from '../base/guards';
import {normalizeQuickAutoAcceptSnapshot, normalizeQuietHours} from './driver-settings';

export const MIN_TEXT_SCALE = 0.85;
export const MAX_TEXT_SCALE = 1.45;
export const DEFAULT_URGENT_PRICE_VND = 500_000;

export const clampTextScale = or(
  map(map(finite, clamp(MIN_TEXT_SCALE, MAX_TEXT_SCALE)), scale => Math.round(scale * 100) / 100),
  1,
);
export const normalizeThemeMode = or(oneOf('dark', 'light'), 'auto');
export const normalizeCardExpireMinutes = or(oneOf(0, 5, 10, 30), 15);
export const normalizeUiAutoAcceptDelayMs = or(oneOf(500, 1000, 1500, 2000), 0);
export const normalizeAutoAcceptDelayMs = or(map(map(finite, clamp(0, 10_000)), Math.round), 0);
export const normalizePauseUntilMs = or(above0Rounded, null);
export const normalizeTtsSpeechStyle = or(oneOf('concise'), 'full');
export const normalizeUrgentPriceVnd = or(roundedFrom0, DEFAULT_URGENT_PRICE_VND);
export const normalizeAudioOutputRoute = or(oneOf('media', 'alarm_speaker'), 'navigation');
export const normalizeChimeMode = or(oneOf('off', 'all'), 'vip');

const on = or(boolean, true);

export const readUiSettings = settings({
  /** How large the ride cards are written. */
  textScale: clampTextScale,
  /** How group members address the driver. */
  driverMentionAliases: listOf(rawText()),
  themeMode: normalizeThemeMode,
  /** When a ride card hides; 0: never. */
  cardExpireMinutes: normalizeCardExpireMinutes,
  autoAcceptDelayMs: normalizeUiAutoAcceptDelayMs,
  /** Until then no ride is announced. */
  pauseUntilMs: normalizePauseUntilMs,
  quietHours: normalizeQuietHours,
  preferredLandscapeCarMode: flag,
  powerSaverMode: flag,
  /** Accepting a ride mentions its poster. */
  replyWithMention: on,
  swapCardActionButtons: flag,
  swipeRightToAccept: flag,
  /** An accepted ride books its hours. */
  autoLockBookedSlot: on,
  ttsSpeechStyle: normalizeTtsSpeechStyle,
  /** From this price on a ride is urgent. */
  urgentPriceVnd: normalizeUrgentPriceVnd,
  audioOutputRoute: normalizeAudioOutputRoute,
  /** A voice note that could not be written down is played. */
  autoPlayVoiceOnSttFail: on,
  quickAutoAcceptSnapshot: normalizeQuickAutoAcceptSnapshot,
  /** What accepts a ride where neither filter nor group says otherwise. */
  defaultReplyText: or(text(120), 'ok'),
  defaultReplyTemplateId: or(text(), 'sys_none'),
});
export type UiSettings = ReturnType<typeof readUiSettings>;

export const readAudioSettings = settings({
  ttsEnabled: given(true),
  ttsRate: or(finite, 1.05),
  ttsGainDb: or(finite, 6),
  /** Of the phone's own voices: 0 female, 1 male. */
  kokoroVoiceId: or(oneOf(1), 0),
  vibrateEnabled: given(true),
  keepAwakeEnabled: given(true),
  /** For which matched rides a chime sounds. */
  chimeMode: normalizeChimeMode,
});
export type AudioSettings = ReturnType<typeof readAudioSettings>;
