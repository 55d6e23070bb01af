/*
 * Turns the driver's choices into changes of the saved state, tidying values or filling in
 * defaults where a field needs it. Preferences of the screen go through `saved.changeUi`, while
 * changes that touch other parts of the state are worked out by `saved.change` from the state
 * before. Switches and the default reply text also confirm themselves in a toast.
 */
import {normalizeAutoAcceptDelayMs, normalizeUiAutoAcceptDelayMs, type UiSettings} from '../../store/display-settings';
import {type DriverProfile, normalizeDriverProfile} from '../../store/driver-settings';
import type {CustomReplyTemplate} from '../../store/reply-templates';
import {withReplyTemplates} from '../../store/template-choices';
import type {Base} from '../base';

/** Stores one preference at a time. */
export function createSettings({outside: {toast}, saved}: Base) {
  // The patch is laid over the stored profile before normalizing, so the normalizer sees a whole
  // profile and fields outside the patch are carried over.
  const handleUpdateDriverProfile = (patch: Partial<DriverProfile>) =>
    saved.change(before => ({...before, driverProfile: normalizeDriverProfile({...before.driverProfile, ...patch})}));

  /** A switch that says what it did. */
  const toggle = (field: keyof typeof SWITCH_TEXTS) => (isOn: boolean) => {
    saved.changeUi({[field]: isOn});
    // The text for on stands at 0, the one for off at 1. The keys of `SWITCH_TEXTS` are also the
    // fields that `toggle` accepts, so a new switch needs its pair there.
    toast(SWITCH_TEXTS[field][isOn ? 0 : 1]);
  };

  return {
    updateUiSettings: (patch: Partial<UiSettings>) => saved.changeUi(patch),
    handleChangeThemeMode: (themeMode: UiSettings['themeMode']) => saved.changeUi({themeMode}),
    changePowerSaverMode: toggle('powerSaverMode'),
    handleToggleReplyWithMention: toggle('replyWithMention'),
    handleToggleSwapCardActionButtons: toggle('swapCardActionButtons'),
    handleToggleAutoLockBookedSlot: toggle('autoLockBookedSlot'),

    handleUpdateDriverProfile,
    onToggleExcludeParcel: (excludeParcels: boolean) => handleUpdateDriverProfile({excludeParcels}),

    // Needs the whole state, since group rules and the general choice may name a template that is
    // missing from the new list.
    saveCustomReplyTemplates: (templates: readonly CustomReplyTemplate[]) =>
      saved.change(before => withReplyTemplates(before, templates)),
    handleUpdateDefaultReplyText(text: string) {
      const defaultReplyText = text.trim() || 'ok';
      saved.changeUi({defaultReplyText});
      toast(`✓ Đã lưu nội dung trả lời mặc định “${defaultReplyText}”.`);
    },
    handleUpdateDefaultReplyTemplateId: (templateId: string) =>
      saved.changeUi({defaultReplyTemplateId: templateId.trim() || 'sys_none'}),

    handleChangeAutoAcceptDelayMs(delayMs: number) {
      // Both normalizers apply in turn: 1500 stays 1500, while 750 and 20,000 become 0.
      const autoAcceptDelayMs = normalizeUiAutoAcceptDelayMs(normalizeAutoAcceptDelayMs(delayMs));
      // The wait is kept in two places. One change writes both, so no state in between holds two
      // different waits.
      saved.change(before => ({
        ...before,
        autoAcceptDelayMs,
        uiSettings: {...before.uiSettings, autoAcceptDelayMs},
      }));
    },
  };
}

/** What the driver reads when a switch went on, and when it went off. */
const SWITCH_TEXTS = {
  powerSaverMode: ['Đã bật Chế độ tiết kiệm pin.', 'Đã chuyển sang Hiệu năng tối đa.'],
  replyWithMention: ['✓ Đã bật trả lời kèm @nhắc tên người gửi.', 'Đã tắt trả lời kèm @nhắc tên.'],
  swapCardActionButtons: ['✓ Đã đảo vị trí nút Nhận chuyến sang bên trái.', 'Đã đưa nút Nhận chuyến về bên phải.'],
  autoLockBookedSlot: [
    '✓ Đã bật tự động khoá khung giờ khi nhận cuốc.',
    'Đã tắt tự động khoá khung giờ khi nhận cuốc.',
  ],
} as const;
