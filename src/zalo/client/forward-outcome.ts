import {getZaloErrorMessageVi, type ZaloErrorCode} from '../wire/errors';
import {asList, asRecord, asString, firstNonEmptyString, parseOptionalNumber, readMessageId} from '../wire/raw-values';
import {FIELD} from '../wire/wire-names';

export interface ForwardOutcome {
  success: {threadId: string; msgId?: string | undefined; clientId?: string | undefined}[];
  fail: {threadId: string; clientId?: string | undefined; errorCode?: number | undefined; error: string}[];
}

export interface JudgedForward extends ForwardOutcome {
  /** Every thread got the text. */
  ok: boolean;
  errorKind?: ZaloErrorCode;
  error?: string;
  userMessageVi?: string;
}

type Failure = Required<Pick<JudgedForward, 'errorKind' | 'error' | 'userMessageVi'>>;

/** Nobody knows whether the groups have it. */
export const UNCONFIRMED: Failure = {
  errorKind: 'UNKNOWN',
  error: 'The messenger did not say who got the forward',
  userMessageVi: 'Zalo chưa xác nhận tin đã gửi. Vui lòng xem lại các nhóm trước khi gửi lại.',
};

export function judgeForward({success, fail}: ForwardOutcome, total: number, last?: Failure): JudgedForward {
  if (success.length > 0 && fail.length === 0) return {ok: true, success, fail};
  const {errorKind, error, userMessageVi} = last ?? describe(fail);
  if (success.length === 0) return {ok: false, success, fail, errorKind, error, userMessageVi};
  const partial = `Đã gửi ${success.length}/${total} nhóm (${fail.length} nhóm thất bại)`;
  return {ok: false, success, fail, errorKind, error: `${partial} (${error})`, userMessageVi: partial};
}

function describe(fail: ForwardOutcome['fail']): Failure {
  if (fail.every(({error}) => error === UNCONFIRMED.error)) return UNCONFIRMED;
  const error = fail.map(({threadId, error}) => `${threadId}: ${error}`).join('; ');
  return {errorKind: 'UNKNOWN', error, userMessageVi: getZaloErrorMessageVi('UNKNOWN')};
}

/** The threads stand under the client ids of their entries. An answer without lists means that all got the text. */
export function readForwardAnswer(answer: unknown, threadIds: ReadonlyMap<string, string>): ForwardOutcome {
  const {[FIELD.successList]: sent, [FIELD.failList]: refused} = asRecord(answer) ?? {};
  if (!Array.isArray(sent) && !Array.isArray(refused)) {
    return {success: Array.from(threadIds, ([clientId, threadId]) => ({threadId, clientId})), fail: []};
  }
  const read = <T>(list: unknown, readRest: (entry: Record<string, unknown>) => T) =>
    asList(list).flatMap(value => {
      const entry = asRecord(value);
      if (!entry) return [];
      const clientId = asString(entry[FIELD.clientId]);
      const named = asString(entry[FIELD.groupId] ?? entry[FIELD.thirdThread] ?? entry[FIELD.fourthThread]);
      return {threadId: threadIds.get(clientId) ?? named, clientId: clientId || undefined, ...readRest(entry)};
    });
  const success = read(sent, entry => ({msgId: readMessageId(entry)}));
  const fail: ForwardOutcome['fail'] = read(refused, entry => ({
    errorCode: parseOptionalNumber(entry[FIELD.errorCode]),
    error: firstNonEmptyString(entry[FIELD.errorMessage], entry[FIELD.secondErrorMessage]) ?? 'Refused',
  }));
  if (success.length + fail.length < threadIds.size) {
    const named = new Set([...success, ...fail].map(({threadId}) => threadId));
    const leftOut = Array.from(threadIds, ([clientId, threadId]) => ({threadId, clientId, error: UNCONFIRMED.error}));
    fail.push(...leftOut.filter(({threadId}) => !named.has(threadId)));
  }
  return {success, fail};
}
