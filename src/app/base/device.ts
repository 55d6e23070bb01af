import {attempt, attemptAsync} from '../../base/attempt';
import {TRUSTED_MESSENGER_DOMAINS, ZALO_LINKS} from '../../zalo';
import type {Outside} from '../outside';

export type Device = ReturnType<typeof createDevice>;

type DeviceDeps = Pick<Outside, 'nativeAdapter' | 'toast' | 'ask' | 'open'>;

/** The driver's clipboard, his dialler, and the messenger's own app. */
export function createDevice({nativeAdapter, toast, ask, open}: DeviceDeps) {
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
    /** Opens the link to what somebody sent. `kind` names it for the driver: "video", "tệp". */
    async openLinkSafely(link: string | undefined, kind: string) {
      const text = link?.trim() ?? '';
      const refuse = (reason: string) => toast(reason, 'error', 3000);
      if (!/^https:\/\//i.test(text)) return refuse(UNSAFE_LINK);
      const url = attempt(() => new URL(text), null);
      if (!url) return refuse(`Đường dẫn ${kind} không hợp lệ.`);
      // Two parsers may read two hosts out of such a link. A backslash is gone once it was read.
      if (url.username || url.password || text.includes('\\')) return refuse(UNSAFE_LINK);

      const host = url.hostname.toLowerCase().replace(/\.$/, '');
      const isTrusted = TRUSTED_MESSENGER_DOMAINS.some(domain => host === domain || host.endsWith(`.${domain}`));
      const chosen = isTrusted
        ? 1
        : await ask({
            title: `Mở ${kind} bên ngoài?`,
            message: `Đường dẫn này mở trang web bên ngoài Zalo:\n${host}\n\nChỉ mở nếu bạn tin tưởng người gửi.`,
            buttons: [{label: 'Huỷ'}, {label: 'Mở trang web'}],
          });
      if (chosen === 1 && !(await opens(url.href))) refuse(`Không mở được ${kind} trên máy này.`);
    },
    /** The messenger's app, wherever the driver left it. */
    openZaloApp: () => opens(ZALO_LINKS.app),
  };
}

const UNSAFE_LINK = 'Đường dẫn này không an toàn nên không thể mở.';
