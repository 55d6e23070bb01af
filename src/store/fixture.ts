import type {AudioSettings, UiSettings} from './display-settings';

// What the tests of the store share: the settings of a driver who has changed every one of them.

export const uiSettings = {
  textScale: 1.2,
  driverMentionAliases: ['ba vf5'],
  themeMode: 'dark',
  cardExpireMinutes: 0,
  autoAcceptDelayMs: 500,
  pauseUntilMs: 9,
  quietHours: {enabled: true, startMinute: 0, endMinute: 240},
  preferredLandscapeCarMode: true,
  powerSaverMode: true,
  replyWithMention: false,
  swapCardActionButtons: true,
  swipeRightToAccept: true,
  autoLockBookedSlot: false,
  ttsSpeechStyle: 'concise',
  urgentPriceVnd: 0,
  audioOutputRoute: 'media',
  autoPlayVoiceOnSttFail: false,
  quickAutoAcceptSnapshot: {filterIds: ['route_1'], groupIds: []},
  defaultReplyText: 'em nhận',
  defaultReplyTemplateId: 'custom_tpl_1',
} satisfies UiSettings;

export const audioSettings = {
  ttsEnabled: false,
  ttsRate: 9,
  ttsGainDb: 0,
  kokoroVoiceId: 1,
  vibrateEnabled: false,
  keepAwakeEnabled: false,
  chimeMode: 'off',
} satisfies AudioSettings;
