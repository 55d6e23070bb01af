import {normalizeAutoAcceptDelayMs, normalizeUiAutoAcceptDelayMs, type UiSettings} from '../../store/display-settings';
import {type DriverProfile, normalizeDriverProfile} from '../../store/driver-settings';
import type {CustomReplyTemplate} from '../../store/reply-templates';
import {withReplyTemplates} from '../../store/template-choices';
import type {Base} from '../base';

/** Stores one preference at a time. */
export function createSettings({outside: {toast}, saved}: Base) {
  const handleUpdateDriverProfile = (patch: Partial<DriverProfile>) =>
    saved.change(before => ({...before, driverProfile: normalizeDriverProfile({...before.driverProfile, ...patch})}));

  return {
    updateUiSettings: (patch: Partial<UiSettings>) => saved.changeUi(patch),
    handleChangeThemeMode: (themeMode: UiSettings['themeMode']) => saved.changeUi({themeMode}),
    changePowerSaverMode: (powerSaverMode: boolean) => saved.changeUi({powerSaverMode}),
    handleToggleReplyWithMention: (replyWithMention: boolean) => saved.changeUi({replyWithMention}),
    handleToggleSwapCardActionButtons: (swapCardActionButtons: boolean) => saved.changeUi({swapCardActionButtons}),
    handleToggleAutoLockBookedSlot: (autoLockBookedSlot: boolean) => saved.changeUi({autoLockBookedSlot}),

    handleUpdateDriverProfile,
    onToggleExcludeParcel: (excludeParcels: boolean) => handleUpdateDriverProfile({excludeParcels}),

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
      const autoAcceptDelayMs = normalizeUiAutoAcceptDelayMs(normalizeAutoAcceptDelayMs(delayMs));
      saved.change(before => ({
        ...before,
        autoAcceptDelayMs,
        uiSettings: {...before.uiSettings, autoAcceptDelayMs},
      }));
    },
  };
}
