import {isWeakDisplayName} from '../../store/chat-message';

/** A name that says nothing of its thread: a stand-in, or only digits. */
export const isWeakThreadName = (name: string | undefined, threadId: string): boolean =>
  isWeakDisplayName(name ?? '', threadId) || /^(?:\d+|Bạn|Nhóm Zalo|Khách Zalo)$/.test(name?.trim() ?? '');

/** The first good name; else "Nhóm Zalo" for a group, "Khách Zalo" for a person. */
export const resolveSafeDisplayName = (
  candidates: readonly (string | undefined)[],
  threadId: string,
  fallback: string,
): string => candidates.find(name => !isWeakThreadName(name, threadId))?.trim() ?? fallback;
