/*
 * Turns the text of a backup into settings that are ready to restore, checking its shape and its
 * filters before reading the rest.
 */
import {isRecord, rawText} from '../base/guards';
import {readBackupDocument} from './backup-document';
import {addBlockedIds} from './blocked-senders';
import {readJson} from './key-value';
import {isNamedFilter} from './route-filters';

/** Throws what the driver reads when the text is not a whole backup, so that nothing of it is applied. */
export function importConfigJson(json: string) {
  const stored = readJson(json);
  if (!isRecord(stored) || stored.schemaVersion !== 1 || !Array.isArray(stored.filters)) {
    throw new Error('Mã sao lưu không đúng định dạng hoặc bị thiếu ký tự.');
  }
  const filters: unknown[] = stored.filters;
  // One bad filter refuses them all, so that no route goes missing unnoticed.
  if (!filters.every(isNamedFilter)) {
    throw new Error('Danh sách tuyến trong mã sao lưu bị lỗi, vui lòng sao chép lại đầy đủ.');
  }
  const document = readBackupDocument({...stored, filters});
  const {blockedSenders, blockedSenderIds} = document;
  // The last spread must follow the document to replace its blockedSenders. Without that list the
  // ids stay in blockedSenderIds alone.
  return {
    schemaVersion: 1,
    exportedAtIso: rawText()(stored.exportedAtIso) ?? new Date().toISOString(),
    ...document,
    ...(blockedSenders && {blockedSenders: addBlockedIds(blockedSenders, blockedSenderIds)}),
  };
}
