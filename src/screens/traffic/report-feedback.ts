/*
 * Chooses the sentence to show from a result of unknown shape. Text goes first, whether it is the
 * result or its message, then a refusal, then a repeated report.
 */
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import {isRecord, text} from '../../base/guards';

/** What the driver reads after he reported something of this name. */
export function resolveReportFeedback(result: unknown, title: string): string {
  const named = title.toLowerCase();
  const thanks = `✓ Đã xác nhận ${named} lên bản đồ Pelmor!`;
  if (readText(result)) return toDriverFriendlyErrorVi(result, thanks);
  if (!isRecord(result)) return thanks;

  const {ok, message, deduplicated} = result;
  if (readText(message)) return toDriverFriendlyErrorVi(message, ok === false ? NOT_SENT : thanks);
  // Only a plain false is a refusal; an empty record still gets thanks.
  if (ok === false) return NOT_SENT;
  if (deduplicated) return '✓ Đã cộng dồn xác nhận cho điểm cảnh báo này!';
  return ok ? `✓ Đã xác nhận ${named} cho cộng đồng tài xế!` : thanks;
}

const readText = text();
const NOT_SENT = 'Không gửi được điểm cảnh báo, vui lòng thử lại.';
