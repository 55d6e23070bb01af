/*
 * Builds the rows of a conversation and finds the row that a quote points to. Messages are first
 * grouped into albums; each item then gets a date heading if its day differs from the last, and
 * the unread mark goes in once, below that heading. Quotes are resolved by id first and by words
 * last. Rows are built oldest first but searched newest first, so they have to be reversed between
 * the two.
 */
import {isRecord} from '../../base/guards';
import {foldSearchText} from '../../core/text/ride-text';
import {isMessengerId, type LiveChatMessage} from '../../store/chat-message';
import {groupAlbumChatItems} from './albums';
import type {ChatListItem} from './conversation';
import {wordsOf} from './message-texts';
import {formatDayLabel} from './thread-time';

interface RowsContext {
  /** The newest messages of the conversation that were not read when it was opened, with those that came since. */
  unreadCount: number;
  threadId: string;
  nowMs?: number;
}

/** Oldest first, as the messages are: each day has a heading, and so have the messages that were not read. */
export function buildChatListItems(
  messages: readonly LiveChatMessage[],
  {unreadCount, threadId, nowMs = Date.now()}: RowsContext,
): ChatListItem[] {
  const rows: ChatListItem[] = [];
  const uses = new Map<string, number>();
  // The first use keeps the id, the second gets "_dup1", the third "_dup2", so ids stay distinct
  // when a message or day comes up again.
  const unique = (id: string) => {
    const used = uses.get(id) ?? 0;
    uses.set(id, used + 1);
    return used > 0 ? `${id}_dup${used}` : id;
  };

  // A position among messages, not rows: 5 messages with 2 unread give 3. Infinity means no mark
  // is due.
  let unreadAt = unreadCount > 0 ? Math.max(0, messages.length - unreadCount) : Infinity;
  let passed = 0;
  // Comparisons with NaN are false, so the first message gets a heading.
  let dayEndMs = Number.NaN;
  let dayStartMs = Number.NaN;
  for (const {msg, albumPhotos, mergedCount} of groupAlbumChatItems(messages)) {
    const {timestampMs} = msg;
    if (!(timestampMs >= dayStartMs && timestampMs < dayEndMs)) {
      const day = new Date(timestampMs);
      // setHours also moves "day" itself to midnight, which the id and label below then use.
      dayStartMs = day.setHours(0, 0, 0, 0);
      rows.push({kind: 'date', id: unique(`date_${day.toDateString()}`), label: formatDayLabel(day, nowMs)});
      // Steps by calendar day, as a day with a clock change does not last 24 hours. Past the end
      // of a month, setDate rolls over into the next.
      dayEndMs = new Date(dayStartMs).setDate(day.getDate() + 1);
    }
    // Not an equality test, because an album can carry "passed" beyond the exact position.
    if (passed >= unreadAt) {
      rows.push({kind: 'unread', id: `unread_${threadId}`});
      unreadAt = Infinity;
    }
    const id = unique(`msg_${msg.threadId}_${msg.msgId || msg.cliMsgId || timestampMs}`);
    rows.push({kind: 'message', id, msg, albumPhotos});
    passed += mergedCount;
  }
  return rows;
}

type QuotedIds = Pick<LiveChatMessage, 'quoteMsgId' | 'quoteCliMsgId'>;

export function extractQuotedTargetIds({quoteMsgId, quoteCliMsgId, rawContent}: LiveChatMessage): QuotedIds {
  // The message's own fields come first; the raw quote only fills in what they lack. An id found
  // in neither is left out of the result.
  const quote = isRecord(rawContent) && isRecord(rawContent.quote) ? rawContent.quote : {};
  const msgId = quoteMsgId || readId(quote.globalMsgId ?? quote.msgId);
  const cliMsgId = quoteCliMsgId || readId(quote.cliMsgId);
  return {...(msgId && {quoteMsgId: msgId}), ...(cliMsgId && {quoteCliMsgId: cliMsgId})};
}

const readId = (value: unknown) => (['string', 'number'].includes(typeof value) ? String(value).trim() : '');

/** Where the quoted message stands in the rows, newest first; -1: none of them shows it. */
export function findQuotedRowIndex(quoting: LiveChatMessage, rows: readonly ChatListItem[]): number {
  // Headings become undefined instead of being filtered out, so the index found is still one into
  // the rows.
  const messages = rows.map(row => (row.kind === 'message' ? row : undefined));
  return findQuoted(quoting, messages);
}

interface Quotable {
  msg: LiveChatMessage;
  albumPhotos?: readonly {msgId?: string}[];
}

/** By its ids. By its words only where they cannot tell: drivers post the same ones all day. */
export function findQuoted(quoting: LiveChatMessage, candidates: readonly (Quotable | undefined)[]): number {
  const {quoteMsgId, quoteCliMsgId} = extractQuotedTargetIds(quoting);
  const preview = foldSearchText(quoting.quotePreview ?? '');
  // When the quoted id is known and a candidate has a messenger id that did not match it, that is
  // a different message, however alike the words are.
  const isAnother = ({msgId}: LiveChatMessage) => Boolean(quoteMsgId) && isMessengerId(msgId);
  const tests: ((quoted: Quotable) => boolean)[] = [
    ({msg, albumPhotos = []}) =>
      Boolean(quoteMsgId) && (msg.msgId === quoteMsgId || albumPhotos.some(({msgId}) => msgId === quoteMsgId)),
    ({msg}) => Boolean(quoteCliMsgId) && msg.cliMsgId === quoteCliMsgId && !isAnother(msg),
    ({msg}) => {
      // A single letter would match almost anything.
      if (preview.length < 2 || isAnother(msg)) return false;
      if (msg.threadId !== quoting.threadId || msg.msgId === quoting.msgId) return false;
      const words = foldSearchText(wordsOf(msg));
      // Either text may be the longer one, so each is looked for in the other. Empty words are
      // barred because every string contains the empty one.
      return (
        msg.timestampMs <= quoting.timestampMs && words !== '' && (words.includes(preview) || preview.includes(words))
      );
    },
  ];
  // Each test runs over all candidates before the next, weaker one starts, so an old message with
  // the right id beats a recent one with the same words.
  for (const test of tests) {
    const index = candidates.findIndex(quoted => quoted && test(quoted));
    if (index >= 0) return index;
  }
  return -1;
}
