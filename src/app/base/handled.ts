import {pruneMap} from '../../base/newest-last';
import type {ZaloRealtimeMessage} from '../../zalo';

export const idOf = ({msgId, cliMsgId}: Pick<ZaloRealtimeMessage, 'msgId' | 'cliMsgId'>) => msgId || cliMsgId;

export type IsFirst = ReturnType<typeof createIsFirst>;

const MAX_HANDLED = 600;

/** True when a message comes for the first time: it may come live and out of the history, in any order. */
export function createIsFirst() {
  const handledIds = new Set<string>();

  return (message: ZaloRealtimeMessage): boolean => {
    const id = idOf(message);
    if (handledIds.has(id)) return false;
    if (id) handledIds.add(id);
    pruneMap(handledIds, MAX_HANDLED);
    return true;
  };
}
