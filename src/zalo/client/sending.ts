import {MAPS_SEARCH_URL} from '../../base/maps-link';
import {monotonicNowMs, msSince} from '../../base/monotonic-time';
import {withoutUndefined} from '../../base/without-undefined';
import {isValidGpsCoord} from '../../core/geo/geo-math';
import type {ZaloQuoteTarget} from '../messages/incoming-message';
import {
  buildDeleteMessagePayload,
  buildForwardMessagePayload,
  buildReactionPayload,
  buildSendMessagePayload,
  buildUndoMessagePayload,
  type ZaloDeleteRequest,
  type ZaloForwardRequest,
  type ZaloReactionRequest,
  type ZaloSendRequest,
  type ZaloServiceCallPayload,
  type ZaloUndoRequest,
} from '../messages/outgoing-payloads';
import type {ZaloLocationInfo} from '../messages/places-and-contacts';
import {chooseReaction} from '../messages/reactions';
import {getZaloErrorMessageVi, messageOf, ZaloDirectError, type ZaloErrorCode} from '../wire/errors';
import {distinctIds, firstNonEmptyString, readMessageId} from '../wire/raw-values';
import {OPERATION, PATH, SERVICE, type ThreadType} from '../wire/wire-names';
import {formatActionFailure, isRefusal, TELLING_CODES, type ZaloActionResult} from './api-calls';
import type {ClientContext} from './client-context';
import {type ForwardOutcome, type JudgedForward, judgeForward, readForwardAnswer, UNCONFIRMED} from './forward-outcome';

export type ZaloSendResult =
  | {ok: true; msgId?: string | undefined; cliMsgId: string; latencyMs: number; appliedJitterMs: number}
  | ZaloSendFailure;

interface ZaloSendFailure {
  ok: false;
  errorKind: ZaloErrorCode;
  /** The messenger's own number of the error. */
  errorCode?: number | undefined;
  error: string;
  userMessageVi: string;
  latencyMs: number;
  appliedJitterMs?: number;
  /** Nobody has told what became of it: the message may stand in the chat all the same. */
  mayHaveArrived?: true;
  /** Refused by the app itself: nothing went out. */
  rateLimited?: true;
  retryAfterMs?: number;
}

interface ZaloForwardResult extends JudgedForward {
  /** The text went to each thread by itself. */
  usedFallback: boolean;
  latencyMs: number;
}

export interface ZaloLocationRequest {
  threadId: string;
  isGroup?: boolean | undefined;
  threadType?: ThreadType | undefined;
  lat: number;
  lng: number;
  title?: string | undefined;
  address?: string | undefined;
  quote?: ZaloQuoteTarget | undefined;
  ttl?: number | undefined;
}

interface SentLocation {
  msgId?: string | undefined;
  cliMsgId: string;
  location: ZaloLocationInfo;
  text: string;
}

/** A send that is counted already, so that those started together see each other. */
interface CountedSend {
  jitterMs: number;
  takeBack(): void;
}

/** What the driver, or the app for him, says in a chat. Nothing here throws: every failure is a result. */
export class Sending {
  private readonly context: ClientContext;

  constructor(context: ClientContext) {
    this.context = context;
  }

  async sendMessage(request: ZaloSendRequest): Promise<ZaloSendResult> {
    const {api, credentials, delayFn} = this.context;
    const startMs = monotonicNowMs();
    const build = () =>
      buildSendMessagePayload(request, {imei: credentials.imei, clientId: this.context.nextClientId()});
    let appliedJitterMs = 0;
    let counted: CountedSend | undefined;
    let hasLeft = false;
    try {
      this.context.requireLoginInfo();
      let message = build();
      counted = this.countSend(request.isAutoAccept);
      if (counted.jitterMs > 0) {
        appliedJitterMs = counted.jitterMs;
        await delayFn(appliedJitterMs);
        message = build();
      }
      const {threadType} = request;
      const answer = await api.postForm({
        label: message.pathSuffix,
        url: `${api.getServiceBaseUrl(SERVICE.messages[threadType])}${PATH.thread[threadType]}/${message.pathSuffix}`,
        query: {nretry: 0},
        payload: message.payload,
        onSending: () => {
          hasLeft = true;
        },
      });
      const latencyMs = msSince(startMs);
      return {ok: true, msgId: readMessageId(answer), cliMsgId: String(message.clientId), latencyMs, appliedJitterMs};
    } catch (error) {
      if (!hasLeft) counted?.takeBack();
      const failure = asDirectError(error);
      const {code, errorCode, retryAfterMs, message, userMessageVi} = failure;
      const errorKind = TELLING_CODES.has(code) ? code : 'UNKNOWN';
      return {
        ok: false,
        errorKind,
        error: message,
        userMessageVi: errorKind === code ? userMessageVi : getZaloErrorMessageVi(errorKind),
        latencyMs: msSince(startMs),
        ...(hasLeft && !isRefused(failure) ? {mayHaveArrived: true} : {}),
        ...(retryAfterMs === undefined ? {errorCode, appliedJitterMs} : {rateLimited: true, retryAfterMs}),
      };
    }
  }

  /** Throws when the account would send faster than the messenger tolerates. */
  countSend(isAutoAccept = false): CountedSend {
    const {autoRateLimitGuard, manualRateLimitGuard, rateLimitEnabled} = this.context;
    if (!rateLimitEnabled) return {jitterMs: 0, takeBack() {}};
    const guard = isAutoAccept ? autoRateLimitGuard : manualRateLimitGuard;
    const {allowed, reason = 'RATE_LIMITED', waitMs, jitterMs} = guard.canSendNow();
    if (!allowed) {
      throw new ZaloDirectError('RATE_LIMITED', `${reason} (retry in ${waitMs}ms)`, {retryAfterMs: waitMs});
    }
    const token = guard.recordSent();
    return {jitterMs, takeBack: () => guard.rollbackSent(token)};
  }

  async forwardMessage(request: ZaloForwardRequest): Promise<ZaloForwardResult> {
    const startMs = monotonicNowMs();
    const timed = (result: Omit<ZaloForwardResult, 'latencyMs'>) => ({...result, latencyMs: msSince(startMs)});
    try {
      const {serviceMap} = this.context.requireLoginInfo();
      const timestamp = this.context.clockOffset.serverNowMs();
      const forward = buildForwardMessagePayload(request, {imei: this.context.credentials.imei, timestamp});
      const [fileService] = serviceMap.get(SERVICE.file) ?? [];
      const judged = fileService && (await this.forwardAtOnce(fileService, forward));
      if (judged) return timed({...judged, usedFallback: false});
      const targets = [...forward.targetClientIds.values()];
      return timed({...(await this.forwardOneByOne(request, targets)), usedFallback: true});
    } catch (error) {
      const {code, errorCode, message, userMessageVi} = asDirectError(error);
      const targets = code === 'INVALID_INPUT' ? [] : distinctIds(request.threadIds);
      const fail = targets.map(threadId => ({threadId, errorCode, error: message}));
      return timed({ok: false, usedFallback: false, success: [], fail, errorKind: code, error: message, userMessageVi});
    }
  }

  /** One request for all threads. Undefined: none of them got the text, and each may be tried by itself. */
  private async forwardAtOnce(
    fileService: string,
    {path, payload, targetClientIds}: ReturnType<typeof buildForwardMessagePayload>,
  ): Promise<JudgedForward | undefined> {
    const counted = this.countSend();
    let hasLeft = false;
    try {
      const answer = await this.context.api.postForm({
        label: OPERATION.forward,
        url: fileService + path,
        query: {nretry: 0},
        payload,
        onSending: () => {
          hasLeft = true;
        },
      });
      return judgeForward(readForwardAnswer(answer, targetClientIds), targetClientIds.size);
    } catch (thrown) {
      const failure = asDirectError(thrown);
      const {code, message} = failure;
      const isUnsent = !hasLeft || isRefused(failure);
      if (isUnsent) counted.takeBack();
      if (ENDED.has(code) || code === 'RATE_LIMITED') throw thrown;
      if (isUnsent) return undefined;
      // The groups may have it already, and a second copy is worse than a look into them.
      throw new ZaloDirectError('UNKNOWN', message, UNCONFIRMED);
    }
  }

  private async forwardOneByOne({threadType, message, ttl}: ZaloForwardRequest, targets: readonly string[]) {
    const outcome: ForwardOutcome = {success: [], fail: []};
    let failure: ZaloSendFailure | undefined;
    for (const threadId of targets) {
      const result =
        failure && ENDED.has(failure.errorKind)
          ? failure
          : await this.sendMessage({threadId, threadType, message, ttl});
      if (result.ok) {
        outcome.success.push({threadId, msgId: result.msgId, clientId: result.cliMsgId});
      } else {
        failure = result;
        outcome.fail.push({threadId, errorCode: result.errorCode, error: result.error});
      }
    }
    return judgeForward(outcome, targets.length, failure);
  }

  /** Sends the place as a text that every phone can open. */
  async sendLocationMessage(request: ZaloLocationRequest): Promise<ZaloActionResult<SentLocation>> {
    const startMs = monotonicNowMs();
    const {isGroup, threadType = isGroup ? 'GROUP' : 'USER', lat, lng, quote, ttl} = request;
    const threadId = firstNonEmptyString(request.threadId);
    if (!threadId) return formatActionFailure(new ZaloDirectError('INVALID_INPUT', 'No thread'), '', startMs);
    if (!isValidGpsCoord(lat, lng)) {
      const userMessageVi = 'Chưa có vị trí chính xác. Vui lòng bật GPS rồi thử lại.';
      const error = new ZaloDirectError('INVALID_INPUT', `Invalid location coordinates (${lat}, ${lng})`, {
        userMessageVi,
      });
      return formatActionFailure(error, '', startMs);
    }
    const [title, address] = [firstNonEmptyString(request.title), firstNonEmptyString(request.address)];
    const lines = [
      title ? `📍 Vị trí hiện tại: ${title}` : '📍 Vị trí hiện tại của tôi',
      address !== title && address,
      `${MAPS_SEARCH_URL}${lat.toFixed(6)},${lng.toFixed(6)}`,
    ];
    const text = lines.filter(Boolean).join('\n');
    const sent = await this.sendMessage({threadId, threadType, message: text, quote, ttl});
    const {latencyMs} = sent;
    if (sent.ok) {
      const {msgId, cliMsgId} = sent;
      return {ok: true, msgId, cliMsgId, location: withoutUndefined({lat, lng, title, address}), text, latencyMs};
    }
    const {errorKind, errorCode, error, userMessageVi} = sent;
    return {ok: false, errorCode: errorKind, apiErrorCode: errorCode, error, userMessageVi, latencyMs};
  }

  undoMessage(request: ZaloUndoRequest): Promise<ZaloActionResult> {
    return this.act(OPERATION.recall, 'Chưa thu hồi được tin nhắn. Vui lòng thử lại.', {nretry: 0}, context =>
      buildUndoMessagePayload(request, context),
    );
  }

  deleteMessage(request: ZaloDeleteRequest): Promise<ZaloActionResult> {
    return this.act(OPERATION.delete, 'Chưa xóa được tin nhắn. Vui lòng thử lại.', {nretry: 0}, context =>
      buildDeleteMessagePayload(request, {...context, ownUid: this.context.ownUid}),
    );
  }

  async sendReaction(request: ZaloReactionRequest): Promise<ZaloActionResult<ReturnType<typeof chooseReaction>>> {
    const result = await this.act(OPERATION.reaction, 'Chưa thả được cảm xúc. Vui lòng thử lại.', {}, context =>
      buildReactionPayload(request, context),
    );
    return result.ok ? {...result, ...chooseReaction(request)} : result;
  }

  /** Does something to a message that stands in the chat. */
  private async act(
    label: string,
    failureTextVi: string,
    query: {nretry?: number},
    build: (context: {imei: string; clientId: number}) => ZaloServiceCallPayload,
  ): Promise<ZaloActionResult> {
    const {api, clockOffset, credentials} = this.context;
    const startMs = monotonicNowMs();
    try {
      this.context.requireLoginInfo();
      const {serviceKey, fallbackServiceKey, path, payload} = build({
        imei: credentials.imei,
        clientId: clockOffset.serverNowMs(),
      });
      await api.postForm({label, url: api.getServiceBaseUrl(serviceKey, fallbackServiceKey) + path, query, payload});
      return {ok: true, latencyMs: msSince(startMs)};
    } catch (error) {
      return formatActionFailure(error, failureTextVi, startMs);
    }
  }
}

/** The session is over: whatever is tried next fails as well. */
const ENDED: ReadonlySet<ZaloErrorCode> = new Set(['QR_EXPIRED', 'DUPLICATE_CONNECTION', 'DISPOSED']);

/** The messenger has said that it did nothing. */
const isRefused = ({errorCode, httpStatus = 0}: ZaloDirectError) => errorCode !== undefined || isRefusal(httpStatus);

const asDirectError = (error: unknown) =>
  error instanceof ZaloDirectError ? error : new ZaloDirectError('UNKNOWN', messageOf(error));
