import {expect, test} from 'vitest';
import type {ZaloForwardRequest} from '../messages/outgoing-payloads';
import {FIELD, PATH} from '../wire/wire-names';
import {logIn, type ServiceCall} from './test-service';

const answer = {threadId: 'g1', threadType: 'GROUP', message: 'E nhận'} as const;
const place = {threadId: 'g1', isGroup: true, lat: 10.5, lng: 106.7};

test("the app's own answers keep their distance, the driver's go out at once", async () => {
  const {context, calls} = logIn(() => ({[FIELD.messageId]: 51}), {rateLimit: {jitterRangeMs: [0, 0]}});
  const {sending} = context;
  const [first, second, byHand] = await Promise.all([
    sending.sendMessage({...answer, isAutoAccept: true}),
    sending.sendMessage({...answer, isAutoAccept: true}),
    sending.sendMessage(answer),
  ]);
  expect(first).toMatchObject({ok: true, msgId: '51', appliedJitterMs: 0});
  expect(second).toMatchObject({ok: false, errorKind: 'RATE_LIMITED', rateLimited: true});
  expect(byHand.ok).toBe(true);
  expect(calls).toHaveLength(2);
});

test('an answer that waits goes out with a new id, or not at all after a logout', async () => {
  let afterWait = () => {};
  const delayFn = async () => afterWait();
  const rateLimit = {jitterRangeMs: [400, 400], minIntervalMs: 0, maxPerMinute: 2, delayFn} as const;
  const {context, calls} = logIn(() => ({}), {rateLimit, nowFn: () => 1000});
  const request = {...answer, isAutoAccept: true};
  const sent = await context.sending.sendMessage(request);
  expect(sent).toMatchObject({ok: true, appliedJitterMs: 400, cliMsgId: '1001'});
  expect(calls[0]?.fields.clientId).toBe(1001);

  afterWait = () => {
    context.disposed = true;
  };
  expect(await context.sending.sendMessage(request)).toMatchObject({ok: false, errorKind: 'DISPOSED'});
  expect(calls).toHaveLength(1);
  expect(context.autoRateLimitGuard.canSendNow().allowed).toBe(true);
});

test('a refused text is told as refused, with a text for the driver', async () => {
  const refusal = {status: 200, bodyText: '{"error_code":114,"error_message":"muted"}'};
  const {context} = logIn(() => refusal);
  const {sending} = context;
  expect(await sending.sendMessage(answer)).toMatchObject({ok: false, errorCode: 114, error: 'muted'});
  const recall = await sending.undoMessage({threadId: 'g1', isGroup: true, msgId: '1', cliMsgId: '2'});
  expect(recall).toMatchObject({ok: false, errorCode: 'API_ERROR', apiErrorCode: 114});
  for (const result of [await sending.sendMessage(answer), recall]) {
    expect(result).toMatchObject({userMessageVi: expect.stringMatching(/[ạ-ỹ]/)});
  }
});

/** Groups that keep every text, and a forward that goes wrong as told. */
function setUpGroups(goWrong: (post: () => void, call: ServiceCall) => unknown, hasFileService = true) {
  const texts: unknown[] = [];
  const answerCall = (call: ServiceCall) => {
    const {fields, path} = call;
    if (path !== PATH.forward.GROUP) return void texts.push(fields[FIELD.groupId]);
    const entries = Array.isArray(fields.grids) ? fields.grids : [];
    return goWrong(() => void texts.push(...entries.map(({grid}) => grid)), call);
  };
  const {context, calls} = logIn(answerCall, {rateLimit: {manualMaxPerMinute: 2}});
  if (context.loginInfo && !hasFileService) context.loginInfo = {...context.loginInfo, serviceMap: new Map()};
  const forward: ZaloForwardRequest = {threadIds: ['g1', ' g1 ', '', 'g2'], threadType: 'GROUP', message: 'Cần xe'};
  return {context, calls, texts, send: () => context.sending.forwardMessage(forward)};
}

const cutOff = (post: () => void) => {
  post();
  throw new Error('Connection reset');
};
const lostByGateway = (post: () => void) => {
  post();
  return {status: 504};
};
const unreadable = (post: () => void) => {
  post();
  return {status: 200, bodyText: '<html>'};
};

test.each([
  ['is cut off after it was posted', cutOff],
  ['a gateway has lost', lostByGateway],
  ['cannot be read', unreadable],
])('a forward whose answer %s goes to no group a second time', async (_, goWrong) => {
  const {send, texts, context} = setUpGroups(goWrong);
  const result = await send();
  expect(texts).toEqual(['g1', 'g2']);
  expect(result).toMatchObject({ok: false, usedFallback: false, success: [], errorKind: 'UNKNOWN'});
  expect(result.userMessageVi).toMatch(/xem lại các nhóm/);
  expect(result.fail.map(({threadId}) => threadId)).toEqual(['g1', 'g2']);
  context.manualRateLimitGuard.recordSent();
  expect(context.manualRateLimitGuard.canSendNow().allowed).toBe(false);
});

test.each([
  ['is not understood', () => ({status: 404}), true],
  ['is refused', () => ({status: 200, bodyText: '{"error_code":7}'}), true],
  ['has no service', cutOff, false],
])('when the common request %s, each group gets its own text', async (_, goWrong, hasFileService) => {
  const {send, texts} = setUpGroups(goWrong, hasFileService);
  expect(await send()).toMatchObject({ok: true, usedFallback: true, success: [{threadId: 'g1'}, {threadId: 'g2'}]});
  expect(texts).toEqual(['g1', 'g2']);
});

test('a messenger that asks for patience is not asked again', async () => {
  const {send, calls} = setUpGroups(() => ({status: 429}));
  expect(await send()).toMatchObject({ok: false, usedFallback: false, errorKind: 'RATE_LIMITED'});
  expect(calls).toHaveLength(1);
  const {context} = logIn(() => ({status: 429}));
  expect(await context.sending.sendMessage(answer)).toMatchObject({ok: false, errorKind: 'RATE_LIMITED'});
});

test.each([
  [[{[FIELD.errorCode]: '9', [FIELD.errorMessage]: 'muted'}], {errorCode: 9, error: 'muted'}],
  [[], {error: expect.stringContaining('did not say')}],
])('the driver hears which part of a forward arrived: with the refusals %j', async (refusals, failure) => {
  const {send} = setUpGroups((_, {fields}) => {
    const [first, second] = Array.isArray(fields.grids) ? fields.grids : [];
    return {
      [FIELD.successList]: [{[FIELD.clientId]: first.clientId, [FIELD.messageId]: '12345678901234567890'}, null],
      [FIELD.failList]: refusals.map(refusal => ({[FIELD.clientId]: second.clientId, ...refusal})),
    };
  });
  expect(await send()).toMatchObject({
    ok: false,
    success: [{threadId: 'g1', msgId: '12345678901234567890'}],
    fail: [{threadId: 'g2', ...failure}],
    userMessageVi: 'Đã gửi 1/2 nhóm (1 nhóm thất bại)',
  });
});

test.each(['a gateway loses the answer', 'a new line takes over'])(
  'a driver whose text may be posted is sent to the chat first: %s',
  async what => {
    const {context} = logIn(() => {
      if (what === 'a gateway loses the answer') return {status: 504};
      context.disposed = true;
      return {};
    });
    const photo = {threadId: 'g1', isGroup: true, imageBase64: 'AAAA', width: 1, height: 1};
    for (const send of [() => context.sending.sendMessage(answer), () => context.uploads.sendPhotoMessage(photo)]) {
      context.disposed = false;
      expect(await send()).toMatchObject({ok: false, userMessageVi: expect.stringContaining('xem lại đoạn chat')});
    }
  },
);

const cut = () => {
  throw new Error('line cut');
};
test.each<[string, () => unknown, mayHaveArrived: boolean]>([
  ['a gateway loses the answer', () => ({status: 504}), true],
  ['the line is cut', cut, true],
  ['nothing stands at that address', () => ({status: 404}), false],
  ['the messenger refuses it', () => ({status: 200, bodyText: '{"error_code": 114}'}), false],
])('a message that fails may stand in the chat all the same: %s', async (_, goWrong, mayHaveArrived) => {
  const {context} = logIn(goWrong);
  const sent = await context.sending.sendMessage(answer);
  expect([sent.ok, 'mayHaveArrived' in sent]).toEqual([false, mayHaveArrived]);
});

test('after the session has ended no further group is tried', async () => {
  const {context, calls} = logIn(() => ({status: 401}));
  if (context.loginInfo) context.loginInfo = {...context.loginInfo, serviceMap: new Map()};
  const result = await context.sending.forwardMessage({...answer, threadIds: ['g1', 'g2', 'g3']});
  expect(result).toMatchObject({ok: false, errorKind: 'QR_EXPIRED', success: []});
  expect(result.fail).toHaveLength(3);
  expect(calls).toHaveLength(1);
});

test('a place is sent as a text with a map link', async () => {
  const {context, calls} = logIn(() => ({}));
  const sent = await context.sending.sendLocationMessage({...place, title: ' Bến xe ', address: 'Bến xe'});
  expect(sent).toMatchObject({ok: true, location: {lat: 10.5, lng: 106.7, title: 'Bến xe', address: 'Bến xe'}});
  const lines = String(calls[0]?.fields.message).split('\n');
  expect(lines).toEqual(['📍 Vị trí hiện tại: Bến xe', expect.stringMatching(/api=1&query=10\.500000,106\.700000$/)]);
  const nowhere = await context.sending.sendLocationMessage({...place, lat: 0, lng: 0});
  expect(nowhere).toMatchObject({ok: false, errorCode: 'INVALID_INPUT'});
  expect(calls).toHaveLength(1);
});
