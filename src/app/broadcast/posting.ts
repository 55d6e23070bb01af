import {attemptAsync} from '../../base/attempt';
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import {resolveSafeDisplayName} from '../base/names';
import type {ZaloClient} from '../outside';
import {awaitEcho, HOPELESS} from '../zalo';
import type {BroadcastDeps} from './broadcast-tools';
import type {GroupTalk} from './group-talk';

type ForwardRequest = Omit<Parameters<ZaloClient['forwardMessage']>[0], 'threadType'>;

/** What one request has done. */
export interface Delivery {
  reached: readonly {threadId: string; ids: readonly (string | undefined)[]}[];
  leftAtMs: number;
  /** For the driver; also when only some groups have the text. */
  error?: string | undefined;
  /** Whatever is tried next fails as well. */
  isFinal: boolean;
}

/** The phone's clock and the messenger's may differ by so much. The round before was longer ago. */
export const CLOCKS_APART_MS = 10_000;

export type Posting = ReturnType<typeof createPosting>;

/** Puts a ride into groups. */
export function createPosting({life, groups, zalo, chat, talk}: BroadcastDeps & {talk: GroupTalk}) {
  /** For each request what waits until it is known what has become of it. */
  const onItsWay = new Set<(() => void)[]>();
  /** Counts the drivers and accounts for whom it asks. */
  let requester = 0;

  /** Null: nobody is signed in, or the app has ended or belongs to somebody else meanwhile. */
  async function ask<T>(send: (client: ZaloClient) => Promise<T>): Promise<T | null> {
    const [client, own] = [zalo.signedInClient(), requester];
    if (!client) return null;
    const answer = await attemptAsync(() => send(client), null);
    return life.over || requester !== own ? null : answer;
  }

  /** One request. `record` notes what it has done before an answer is judged that came meanwhile. */
  async function handleForwardZaloMessage(request: ForwardRequest, record: (delivery: Delivery) => void) {
    const {message} = request;
    const leftAtMs = zalo.client()?.getClockOffset().serverNowMs() ?? Date.now();
    const error = zalo.signedInClient() ? FAILED : 'Hãy kết nối Zalo trước để bắn cuốc sang nhóm khác.';
    const waiting: (() => void)[] = [];
    onItsWay.add(waiting);
    const told = await ask(client => client.forwardMessage({...request, threadType: 'GROUP'}));
    for (const {threadId, msgId, clientId: cliMsgId} of told?.success ?? []) {
      const known = groups.knownGroups().find(({groupId}) => groupId === threadId);
      const groupName = resolveSafeDisplayName([known?.groupName], threadId, 'Nhóm Zalo');
      const sent = {msgId, cliMsgId};
      chat.addOwn({threadId, threadType: 'GROUP', groupName, text: message, sent, idPrefix: `fwd_${threadId}_`});
    }
    if (told && told.fail.length > 0) await awaitEcho();
    onItsWay.delete(waiting);
    const outcome = told && readAnswer(told, findArrived(told, message, leftAtMs));
    const delivery: Delivery = {reached: [], isFinal: false, error, leftAtMs, ...outcome};
    if (!life.over) record(delivery);
    for (const act of waiting) act();
    return delivery;
  }

  /** On a poor line only the confirmation may have got lost: then the posts come back with all that is written. */
  const findArrived = ({fail}: ForwardAnswer, message: string, leftAtMs: number) =>
    fail.flatMap(({threadId}) => {
      const said = talk.listBetween(threadId, leftAtMs - CLOCKS_APART_MS, Infinity);
      const post = said.find(({isSelf, text}) => isSelf && text === message);
      return post ? {threadId, ids: post.ids} : [];
    });

  return {
    ask,
    handleForwardZaloMessage,
    /**
     * At once, or when it is known what has become of the request that is on its way. Also when it goes to other groups:
     * it may begin the broadcast of a ride that this group has already.
     */
    whenSettled(act: () => void) {
      const waiting = [...onItsWay].at(-1);
      if (waiting) waiting.push(act);
      else act();
    },
    /** What is on its way is nothing to the next driver or account. */
    forgetRequests() {
      requester++;
    },
  };
}

type ForwardAnswer = Awaited<ReturnType<ZaloClient['forwardMessage']>>;

function readAnswer({success, fail, errorKind, error, userMessageVi}: ForwardAnswer, arrived: Delivery['reached']) {
  const reached = [...success.map(({threadId, msgId, clientId}) => ({threadId, ids: [msgId, clientId]})), ...arrived];
  const isFinal = errorKind !== undefined && HOPELESS.has(errorKind);
  const failed = fail.length - arrived.length;
  if (failed === 0 && reached.length > 0) return {reached, isFinal, error: undefined};
  const reason =
    reached.length > 0
      ? `✓ Đã gửi ${reached.length}/${reached.length + failed} nhóm (${failed} nhóm lỗi)`
      : toDriverFriendlyErrorVi(userMessageVi || error, 'Chưa gửi được sang nhóm đã chọn.', 'zalo');
  return {reached, isFinal, error: reason};
}

const FAILED = 'Không bắn cuốc được lúc này, vui lòng thử lại.';
