import {describeReplyTemplateLabel} from '../../ride/smart-reply';
import type {SettingsProps} from './props';

// How things stand, in one line for each row of the settings.

export const describeHistory = (todayRideCount: number): string =>
  todayRideCount > 0 ? `Hôm nay: ${todayRideCount} cuốc` : 'Xem thu nhập & phế các cuốc đã nhận';

export function describeAlerts({audioSettings, uiSettings}: Pick<SettingsProps, 'audioSettings' | 'uiSettings'>) {
  const {chimeMode, ttsEnabled, keepAwakeEnabled, vibrateEnabled, kokoroVoiceId} = audioSettings;
  const switches = [chimeMode !== 'off', ttsEnabled, keepAwakeEnabled, vibrateEnabled, uiSettings.quietHours.enabled];
  return `${switches.filter(Boolean).length} đang bật · ${kokoroVoiceId === 1 ? 'Giọng Nam' : 'Giọng Nữ'}`;
}

export function describeReply({
  uiSettings,
  customReplyTemplates,
}: Pick<SettingsProps, 'uiSettings' | 'customReplyTemplates'>) {
  const {defaultReplyTemplateId, defaultReplyText} = uiSettings;
  const label = describeReplyTemplateLabel(defaultReplyTemplateId, customReplyTemplates, defaultReplyText, 'global');
  return label.length > 34 ? `${label.slice(0, 33)}…` : label;
}

export const isReadyForBackground = (props: Pick<SettingsProps, 'batteryIgnored' | 'postNotificationsGranted'>) =>
  props.batteryIgnored && props.postNotificationsGranted;
