import {type BackupDocument, chooseRides, readBackupDocument} from './backup-document';
import type {RideRecord} from './ride-record';

/** In UTF-8. */
export const MAX_BACKUP_JSON_BYTES = 480 * 1024;

/** The driver's configuration as a text to copy or upload. Where it gets too long, rides are left out. */
export function exportConfigJson(input: Partial<BackupDocument> & Pick<BackupDocument, 'filters'>): string {
  const document = {
    schemaVersion: 1,
    exportedAtIso: new Date().toISOString(),
    ...input,
    ...readBackupDocument(input),
    dailyExpenses: undefined, // They stay on the phone.
  };
  for (const rideHistory of shorterAndShorter(document.rideHistory)) {
    const json = JSON.stringify({...document, rideHistory}, null, 2);
    if (utf8Length(json) <= MAX_BACKUP_JSON_BYTES) return json;
  }
  return JSON.stringify({...document, rideHistory: document.rideHistory && []});
}

function* shorterAndShorter(rides?: RideRecord[]) {
  yield rides;
  if (!rides?.length) return;
  yield rides.map(compact);
  let kept = rides.map(compact);
  while (kept.length > 0) {
    kept = chooseRides(kept, kept.length > 20 ? Math.floor(kept.length * 0.75) : kept.length - 1);
    yield kept;
  }
}

const compact = ({replyDetail, ...ride}: RideRecord): RideRecord => ({
  ...ride,
  text: ride.text.slice(0, 240),
  replyText: ride.replyText.slice(0, 180),
  spokenText: null,
});

/** Each half of a surrogate pair counts two. */
function utf8Length(text: string): number {
  let bytes = text.length;
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i);
    if (unit > 0x7f) bytes += unit > 0x7ff && (unit < 0xd800 || unit > 0xdfff) ? 2 : 1;
  }
  return bytes;
}
