import {isWeakDisplayName} from '../../store/chat-message';

/** A name that says nothing of its thread: a stand-in, or only digits. */
export const isWeakThreadName = (name: string | undefined, threadId: string): boolean =>
  isWeakDisplayName(name ?? '', threadId) || /^(?:\d+|Bạn|Nhóm Zalo|Khách Zalo)$/.test(name?.trim() ?? '');

/** Cuts a name that nobody would listen to, nor want in his answer. */
export const shortenName = (name: string): string =>
  name.length > MAX_NAME ? [...name.slice(0, 2 * MAX_NAME)].slice(0, MAX_NAME).join('').trim() : name;

const MAX_NAME = 60;

/** The first good name; else "Nhóm Zalo" for a group, "Khách Zalo" for a person. */
export const resolveSafeDisplayName = (
  candidates: readonly (string | undefined)[],
  threadId: string,
  fallback: string,
): string => candidates.find(name => !isWeakThreadName(name, threadId))?.trim() ?? fallback;
