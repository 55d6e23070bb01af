/*
 * Settles the id and the name of a conversation and hands them to the navigation as a chat
 * sub-view. Both ways in trim the id, look for a showable name with a fixed fallback, and end in
 * one shared helper.
 */
import {canWriteTo} from '../../store/blocked-senders';
import type {Base} from '../base';
import {resolveSafeDisplayName} from '../base/names';
import type {Nav} from '../nav';

/** Shows one conversation in the messenger's tab, with the text that the driver may want to send. */
export function createOpening({outside: {toast}, nav}: Base & {nav: Nav}) {
  const openThread = (scope: 'GROUP' | 'USER', threadId: string, threadName: string, draftText: string) =>
    nav.openSubView({view: 'CHAT', threadId, threadName, scope, ...(draftText && {draftText})});

  return {
    openGroupThread(threadId: string, threadName = '', draftText = '') {
      const id = threadId.trim();
      // A blank id is dropped without a word; the direct chat below gives a warning instead.
      if (id) openThread('GROUP', id, resolveSafeDisplayName([threadName], id, 'Nhóm Zalo'), draftText);
    },
    openDirectChat(senderId: string, senderName = '', draftText = '') {
      const id = senderId.trim();
      if (!canWriteTo(id)) {
        toast('Chưa có tài khoản Zalo của người này để nhắn riêng.', 'warning');
        return;
      }
      openThread('USER', id, resolveSafeDisplayName([senderName], id, 'Khách Zalo'), draftText);
    },
  };
}
