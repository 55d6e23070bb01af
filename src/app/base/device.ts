import {attemptAsync} from '../../base/attempt';
import {ZALO_LINKS} from '../../zalo';
import type {Outside} from '../outside';

export type Device = ReturnType<typeof createDevice>;

/** The driver's clipboard, his dialler, and the messenger's own app. */
export function createDevice({nativeAdapter, toast, open}: Pick<Outside, 'nativeAdapter' | 'toast' | 'open'>) {
  /** Says so itself when the phone refuses. */
  function copyText(label: string, text: string): boolean {
    const isCopied = nativeAdapter.copyToClipboard(label, text);
    if (!isCopied) toast('Không sao chép được, vui lòng thử lại.', 'warning');
    return isCopied;
  }

  const opens = (link: string) =>
    attemptAsync(async () => {
      await open(link);
      return true;
    }, false);

  return {
    copyText,
    opens,
    handleCopyPhone(phone: string) {
      const number = phone.trim();
      if (number && copyText('PelmorPhone', number)) toast(`✓ Đã chép SĐT ${number}`);
    },
    handleCopyMessageText(text: string) {
      const copied = text.trim();
      if (copied && copyText('PelmorChat', copied)) toast('✓ Đã sao chép nội dung tin nhắn.');
    },
    async handleCallPhone(phone: string) {
      const number = phone.replace(/[^\d+]/g, '');
      if (number && !(await opens(`tel:${number}`))) toast('Không mở được ứng dụng Gọi điện.', 'error');
    },
    /** The messenger's page of whoever has this number. */
    async handleOpenZaloChat(phone: string) {
      const digits = phone.replace(/\D/g, '');
      if (digits && !(await opens(ZALO_LINKS.phonePage + digits))) {
        toast('Không mở được Zalo cho số điện thoại này.', 'error');
      }
    },
    /** The messenger's app, wherever the driver left it. */
    openZaloApp: () => opens(ZALO_LINKS.app),
  };
}
