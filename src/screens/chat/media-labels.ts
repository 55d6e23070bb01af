/*
 * Turns durations, file sizes and file names into the short labels shown on media in a chat.
 */
import {formatMinutesSeconds} from '../../base/figures';
import {positive} from '../../base/guards';
import type {ChatFileAttachment} from '../../store/chat-message';

/** "1:05"; empty where nobody knows. */
export function formatMediaDuration(ms: number | undefined): string {
  const known = positive(ms);
  // Anything under a second and a half reads as 0:01, so a known duration never shows as 0:00.
  return known === undefined ? '' : formatMinutesSeconds(Math.max(1, Math.round(known / 1000)));
}

/** "2 KB"; empty where nobody knows. */
export function formatFileSize(bytes: number | undefined): string {
  const known = positive(bytes);
  if (known === undefined) return '';
  if (known < 1024) return `${Math.round(known)} B`;
  if (known < 1024 * 1024) return `${Math.round(known / 1024)} KB`;
  return `${(known / 1024 / 1024).toFixed(1)} MB`;
}

/** "PDF", "DOCX"; "TỆP" for a file without a short ending. */
export function formatFileExtensionBadge({extension = '', fileName}: ChatFileAttachment): string {
  const known = extension.trim().replace(/^\./, '');
  // The dot needs something before it, so '.env' has no ending.
  const [, ending = ''] = /.\.([^.]+)$/s.exec(fileName.trim()) ?? [];
  // Falls to the name's ending if the given extension is empty, longer than six or holds blanks or
  // slashes.
  const badge = [known, ending.trim()].find(one => one.length >= 1 && one.length <= 6 && !/[\s/\\]/.test(one));
  return badge?.toUpperCase() ?? 'TỆP';
}
