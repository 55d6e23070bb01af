/*
 * Runs whole messages through the controller and checks what reaches the driver and the group: the
 * card, the spoken sentence, the log entry and the answer. Each test gets its own pipeline from
 * startPipeline, with its hooks replaced where the case needs it, and reads the arrays that fill
 * as messages pass. Text goes in through handle. Where the same message must come twice, or the
 * subscription matters, the tests use handleMessage or the source's handlers instead. The log gets
 * an entry even when no card is made, so its outcome shows at which step a message ended.
 */
import {expect, onTestFinished, test, vi} from 'vitest';
import {messages} from '../../peers/messenger/group-messages.json';
import type {RideSourceMessage} from '../core/ride-source';
import type {MatchedCard} from '../ride/ride-card';
import {AIRPORT_RIDE, airportFilter, makeMessage, roadToHaiPhong, startPipeline} from './fixture';
import type {RidePipelineHooks} from './pipeline-hooks';
import {RidePipelineController} from './ride-pipeline-controller';

vi.setSystemTime(new Date(2027, 0, 4, 7)); // An offer of "8h30" leaves in the morning.

test('an offer as typed becomes a card, a sentence, a line of the log and an answer', async () => {
  vi.setSystemTime(new Date(2026, 2, 2, 7)); // Later in the day "8h30" is in the evening.
  onTestFinished(() => void vi.useRealTimers());
  const {pipeline, cards, audits, spoken, replies} = startPipeline();
  const receivedAtMs = new Date(2026, 0, 5, 8).getTime(); // In the afternoon "8h30" would be the evening's.
  const files = {photoUrl: 'photo', voiceAudioUrl: 'voice'};
  const message = makeMessage(AIRPORT_RIDE, {receivedAtMs, quoteMsgId: 'q1', ...files});
  // The blank photo of the options leaves the card without one, though the message has 'photo'.
  // The options name no voice file, so the card takes the message's 'voice', and 900.4 ms becomes
  // 900.
  const card = await pipeline.handleMessage(message, {photoUrl: ' ', voiceDurationMs: 900.4});

  const {id, dedupeKey, groupId, groupName, senderId, senderName} = message;
  expect(replies).toEqual([{messageId: id, dedupeKey, groupId, replyText: 'Nhận ạ', quoteMsgId: 'q1'}]);
  expect(spoken).toEqual([
    'Cuốc từ Sân bay Nội Bài đi Cầu Giấy, lúc 8 giờ 30 phút sáng, giá 280 nghìn, đơn giá 11 nghìn một cây',
  ]);
  // The clock stands in March and the message came in January. A timestamp equal to receivedAtMs
  // therefore shows that a run takes its time from the message.
  expect(audits).toEqual([
    {
      id,
      timestampMs: message.receivedAtMs,
      groupId,
      groupName,
      senderId,
      senderName,
      rawText: AIRPORT_RIDE,
      outcome: 'MATCHED',
      summaryVi: 'Khớp tuyến "Sân bay".',
      matchedFilterName: 'Sân bay',
      filterVerdicts: [{filterId: 'airport', filterName: 'Sân bay', passed: true, reasonVi: 'Khớp điều kiện tuyến'}],
    },
  ]);
  // toEqual passes over fields that are undefined, so optional ones that the card leaves unset
  // need no line here. The match is compared only in the three fields named.
  expect(card).toEqual<MatchedCard>({
    id,
    message,
    match: expect.objectContaining({filterId: 'airport', autoAccept: true, replyText: 'Nhận ạ'}),
    replyResult: {outcome: 'DIRECT_REPLY_SENT', latencyMs: 12},
    spokenText: spoken[0] ?? null,
    isVoiceNote: false,
    senderBlocked: false,
    replyMethod: 'LAYER_A_DIRECT',
    replyLatencyMs: 12,
    phoneNumbers: [],
    seatCount: null,
    isParcelOrDelivery: false,
    voiceUrl: 'voice',
    voiceDurationMs: 900,
  });
  expect(cards).toEqual([card]);
});

const noon = new Date(2026, 0, 5, 12).getTime();
/**
 * Blocked in two ways below. On the list of ids, the sender is refused by the filters and there is
 * no card. By isSenderBlocked, the ride still matches and gets a card marked senderBlocked, but it
 * is neither spoken nor answered.
 */
const lan = '5120037640091200101';

// In the FLOOR_PRICE row the ride pays 280,000, less than 299,500, so evaluateRide drops its
// match. The sentence rounds the floor to 300 thousand, but the comparison uses the exact number.
test.each<[outcome: string, summaryVi: string, text: string, hooks?: Partial<RidePipelineHooks>]>([
  ['UNWATCHED_GROUP', 'Nhóm chưa được tích chọn theo dõi.', AIRPORT_RIDE, {getWatchedGroupIds: () => []}],
  ['BLOCKED_GROUP', 'Nhóm đang nằm trong danh sách chặn.', AIRPORT_RIDE, {getBlockedGroupNames: () => ['nội bài']}],
  [
    'MUTED_GROUP',
    'Nhóm đang ở chế độ tắt thông báo.',
    AIRPORT_RIDE,
    {getGroupRules: () => [{groupName: 'xe nội bài', mode: 'MUTED'}]},
  ],
  [
    'CORRIDOR_SKIPPED',
    'Điểm đón Sân bay Nội Bài lệch khỏi tuyến 22 km (giới hạn 10 km)',
    'Nội Bài về Cầu Giấy 280k',
    {getLiveCorridor: () => roadToHaiPhong},
  ],
  [
    'FLOOR_PRICE',
    'Giá cuốc thấp hơn mức sàn của nhóm (300 nghìn).',
    AIRPORT_RIDE,
    {getGroupMinPriceVnd: () => 299_500},
  ],
  ['NOISE', 'Tin trò chuyện hoặc cuốc đã có người nhận.', `${AIRPORT_RIDE}, khách huỷ`],
  ['BLOCKED_SENDER', 'Người gửi đang nằm trong danh sách chặn.', AIRPORT_RIDE, {getBlockedSenderIds: () => [lan]}],
  [
    'BLOCKED_SENDER',
    'Khớp tuyến "Sân bay" nhưng người gửi đang bị chặn.',
    AIRPORT_RIDE,
    {isSenderBlocked: id => id === lan},
  ],
  ['REJECTED', 'Chưa có tuyến canh me nào đang bật.', AIRPORT_RIDE, {getFilters: () => []}],
  ['REJECTED', 'Không khớp tuyến nào: Không khớp điểm đón hoặc điểm đến.', 'Bắc Ninh đi Thái Nguyên 400k'],
  ['REJECTED', 'Không khớp tuyến nào: Không khớp tuyến canh me nào.', ''],
  ['MATCHED', 'Khớp tuyến "Sân bay".', AIRPORT_RIDE],
])('%s: %s', async (outcome, summaryVi, text, hooks) => {
  const {handle, audits, cards, spoken, replies} = startPipeline(hooks);
  await handle(text);
  expect(audits.map(entry => [entry.outcome, entry.summaryVi])).toEqual([[outcome, summaryVi]]);
  // The check is case-sensitive: "Khớp" opens the summary of a match, while the refusals that
  // begin with "Không khớp" do not pass. Two rows are matches, and only the one without a blocked
  // sender is spoken and answered.
  const isMatch = summaryVi.startsWith('Khớp');
  expect(cards.map(card => card.senderBlocked)).toEqual(isMatch ? [outcome === 'BLOCKED_SENDER'] : []);
  expect([spoken.length, replies.length]).toEqual(outcome === 'MATCHED' ? [1, 1] : [0, 0]);
});

test('the driver reads of every filter once what it said', async () => {
  const filters = [
    {...airportFilter, id: 'dear', minPriceVnd: 500_000},
    airportFilter,
    {...airportFilter, id: 'second', destIds: ['hai_phong']},
  ];
  // Two offers and three filters give three verdicts, the passed one first and not in the order of
  // the list. "dear" fails by its own minimum of 500,000, which is judged before the group's
  // floor. "airport" wants the offer of 280,000 and loses it only afterwards, to the floor of
  // 300,000.
  const {handle, audits} = startPipeline({getFilters: () => filters, getGroupMinPriceVnd: () => 300_000});
  await handle('1. Nội Bài về Cầu Giấy 280k\n2. Nội Bài về Hải Phòng 800k');
  expect(audits[0]?.filterVerdicts.map(({filterId, passed, reasonVi}) => [filterId, passed, reasonVi])).toEqual([
    ['second', true, 'Khớp điều kiện tuyến'],
    ['airport', false, 'Giá thấp hơn giá sàn của nhóm (300 nghìn)'],
    ['dear', false, 'Giá thấp hơn mức tối thiểu của tuyến'],
  ]);
});

test('a repeat is known, but not one of a message that a gate stopped', async () => {
  let muted = ['xe nội bài'];
  // The hook reads the variable at each message, so emptying the list opens the gate for the same
  // pipeline. The deduplicator is asked only when no gate is closed; otherwise the second delivery
  // would already count as a repeat.
  const {pipeline, audits} = startPipeline({getBlockedGroupNames: () => muted});
  const message = makeMessage(AIRPORT_RIDE);
  await pipeline.handleMessage(message);
  muted = [];
  await pipeline.handleMessage(message);
  await pipeline.handleMessage(message);
  expect(audits.map(({outcome}) => outcome)).toEqual(['BLOCKED_GROUP', 'MATCHED', 'DEDUPED']);
});

test.each<[string, Partial<RideSourceMessage>, watched: string]>([
  ['its id', {}, ' 7301840029175530861'],
  ['its name', {}, 'XE NỘI BÀI '],
  ['another of its ids', {groupId: 'nls_7'}, '7301840029175530861'],
  ['its channel', {sourceKind: 'internal-dispatch'}, ''],
  ['being a trial', {groupId: 'sim-group'}, ''],
])('a group is watched by %s', async (_, message, watched) => {
  // The rule spells the group's name without accents and carries the id that the third row
  // watches, while that row's message comes under 'nls_7'. In the last two rows the watched list
  // holds just a blank entry, yet the message must pass.
  const {handle, cards} = startPipeline({
    getWatchedGroupIds: () => [watched],
    getGroupRules: () => [{groupName: 'Xe noi bai', groupId: '7301840029175530861', mode: 'NORMAL'}],
  });
  await handle(AIRPORT_RIDE, message);
  expect(cards).toHaveLength(1);
});

test('a group that a channel knows by an id of its own is judged by the real one', async () => {
  // The filter knows the group only by the alias 'zw_9'. openToGroup gives it a copy with the real
  // id added, and the last check makes sure that the driver's own filter was not changed. The card
  // and the answer carry the real id, while the log keeps 'nls_7' as received.
  const filter = {...airportFilter, enabledGroupIds: ['zw_9']};
  const {handle, cards, audits, replies} = startPipeline({
    getFilters: () => [filter],
    resolveGroupAliases: () => ['zw_9', '7301840029175530861'],
    getGroupAutoAccept: (_, groupId) => groupId === '7301840029175530861',
  });
  await handle(AIRPORT_RIDE, {groupId: 'nls_7'});
  expect(cards[0]?.message.groupId).toBe('7301840029175530861');
  expect(replies[0]?.groupId).toBe('7301840029175530861');
  expect(audits[0]?.groupId).toBe('nls_7');
  expect(filter.enabledGroupIds).toEqual(['zw_9']);
});

test.each([
  ['its line', '7301840029175530861'],
  ['its web page, which tells no id', ''],
])('a filter for a group that was known by name only gets its rides as the messenger writes it: %s', async (...row) => {
  const [, groupId] = row;
  // The emoji and the double space do not matter when names are compared, but the "2" of the other
  // group does. Without an id, the copy of the filter gets the name as the message writes it.
  const {handle, cards} = startPipeline({getFilters: () => [{...airportFilter, enabledGroupIds: ['Xe Nội Bài']}]});
  await handle(AIRPORT_RIDE, {groupId, groupName: '🚗 Xe  Nội Bài'});
  await handle('Nội Bài về Hoàng Mai 300k', {groupId, groupName: 'Xe Nội Bài 2'});
  expect(cards.map(({message}) => message.groupName)).toEqual(['🚗 Xe  Nội Bài']);
});

test('the other rides of a message come along, one for each', async () => {
  // The filter "any" has no ends, so it can want all three offers, yet each offer comes back once.
  // The two from Nội Bài stay with "airport", and "any" keeps only the one from Bắc Ninh. The
  // template is filled in for each ride by itself.
  const filters = [airportFilter, {...airportFilter, id: 'any', originIds: [], destIds: []}];
  const {handle} = startPipeline({getFilters: () => filters, getGroupReplyTemplate: () => 'Nhận {diem_den}'});
  const card = await handle(
    '1. Nội Bài về Cầu Giấy 280k\n2. Bắc Ninh về Hà Nội 300k\n3. Nội Bài về Hoàng Mai 400k lúc 9h',
  );
  const rides = [card?.match, ...(card?.alternateMatches ?? [])];
  expect(rides.map(ride => `${ride?.filterId}: ${ride?.replyText}`)).toEqual([
    'airport: Nhận Hoàng Mai / Giáp Bát',
    'airport: Nhận Cầu Giấy',
    'any: Nhận Hà Nội',
  ]);
});

test('a ride is spoken once in 15 seconds, and anew after a stop', async () => {
  const {pipeline, handle, spoken} = startPipeline();
  // Each post comes from another group, because a known repeat would return before any speech. The
  // first ride is silent until second 15: 14 is still below that, 15 is not. The second speech
  // would hold until 30, so the one at 16 is heard only because stop clears the map.
  const at = (seconds: number) => ({
    receivedAtMs: noon + seconds * 1000,
    groupName: `Nhóm ${seconds}`,
    groupId: `${seconds}`,
  });
  await handle(AIRPORT_RIDE, at(0));
  await handle(AIRPORT_RIDE, at(14));
  expect(spoken).toHaveLength(1);
  await handle(AIRPORT_RIDE, at(15));
  expect(spoken).toHaveLength(2);
  await pipeline.stop();
  await handle(AIRPORT_RIDE, at(16));
  expect(spoken).toHaveLength(3);
});

test('the app is asked whether a ride is worth speaking, but not about old messages', async () => {
  const shouldSpeakForMatch = vi.fn(() => false);
  const {handle, spoken} = startPipeline({shouldSpeakForMatch, isTtsEnabled: () => false});
  await handle(AIRPORT_RIDE);
  expect(shouldSpeakForMatch).toHaveBeenCalledTimes(1);
  // A silent message still gets its card, but the hook is not asked: its count stays at 1.
  const card = await handle(`${AIRPORT_RIDE} 2 khách`, {}, {silent: true});
  expect(card).toMatchObject({silent: true, spokenText: null});
  expect(shouldSpeakForMatch).toHaveBeenCalledTimes(1);
  expect(spoken).toEqual([]);
});

// A price equal to the urgent limit is enough: 280,000 against 280,000. An app with
// shouldSpeakForMatch is taken to chime by itself, unless onMatchedCardHandlesChime is false.
test.each<[string, Partial<RidePipelineHooks>, heard: string[]]>([
  ['an ordinary ride', {}, ['speak 1']],
  ['one that pays well', {getUrgentPriceVnd: () => 280_000}, ['chime', 'speak 0']],
  ['one for the driver by name', {getDriverMentionAliases: () => ['CẦU GIẤY']}, ['chime', 'speak 0']],
  ['one of a VIP group', {getPreferredGroupNames: () => ['nội bài']}, ['chime', 'speak 0']],
  ['the same where the app chimes', {getUrgentPriceVnd: () => 1, shouldSpeakForMatch: () => true}, ['speak 0']],
  [
    'or says that it does not',
    {getUrgentPriceVnd: () => 1, shouldSpeakForMatch: () => true, onMatchedCardHandlesChime: false},
    ['chime', 'speak 0'],
  ],
])('%s is heard right', async (_, hooks, expected) => {
  const heard: string[] = [];
  const tts = {
    speak: (_text: string, _rate: number, _gainDb: number, mode: number) => heard.push(`speak ${mode}`),
    playAlertChime: () => heard.push('chime'),
  };
  await startPipeline({...hooks, tts}).handle(AIRPORT_RIDE);
  expect(heard).toEqual(expected);
});

test.each<[name: string, post: string, isCalled: boolean]>([
  ['Minh', 'MINH ơi, Nội Bài về Cầu Giấy 300k', true],
  ['Minh', 'Nội Bài về Cầu Giấy 300k, khách nữ đi 1 mình', false],
  ['Hà', 'Nội Bài về Cầu Giấy 300k, có nhà xe', false],
  ['Giấy', 'Nội Bài về Cầu Giấy 300k', false],
  ['Giấy', 'Nội Bài về Cầu Giấy 300k, Giấy nhận nhé', true],
  ['Hoà', 'Hòa chạy nhé: Nội Bài về Cầu Giấy 300k', true],
  ['tuan vios', 'Cho Tuấn Vios: Nội Bài về Cầu Giấy 300k', true],
  ['Minh', '@all Nội Bài về Cầu Giấy 300k', true],
])('whether %s is called in "%s"', async (name, post, isCalled) => {
  const card = await startPipeline({getDriverMentionAliases: () => [name]}).handle(post);
  const isTold = card?.match.reasons.includes('Tin nhắc đến bạn');
  expect([card?.message.isMention ?? false, isTold ?? false]).toEqual([isCalled, isCalled]);
});

test('what the app made of the card comes back with it, if that is sound', async () => {
  const outcome = {targetCardId: 'old', mergedIntoExisting: true, alreadyAccepted: false, shouldSpeakTts: false};
  const onMatchedCard = vi
    .fn()
    .mockReturnValueOnce(outcome)
    .mockReturnValueOnce({...outcome, targetCardId: 5});
  // The second outcome has a number as its targetCardId and is left out. The first is added to a
  // copy, so the card that the hook was given stays as it was.
  const {handle} = startPipeline({onMatchedCard});
  expect(await handle(AIRPORT_RIDE)).toMatchObject({reconcileOutcome: outcome});
  expect(await handle(`${AIRPORT_RIDE} 2 khách`)).not.toHaveProperty('reconcileOutcome');
  expect(onMatchedCard.mock.calls[0]?.[0]).not.toHaveProperty('reconcileOutcome');
});

test.each<[string, Partial<RidePipelineHooks>]>([
  ['the log', {onMessageEvaluated: fail}],
  ['the voice', {tts: {speak: fail}}],
  ['the list of accepted rides', {isAlreadyAcceptedRide: fail}],
])('a failure of %s costs neither the card nor the next message', async (_, hooks) => {
  const {pipeline, handlers, handle, cards, replies} = startPipeline(hooks);
  // The error still reaches the caller, but offer builds and hands over the card in its finally
  // block. The handler made by start swallows the error, so the second message, which meets the
  // same broken hook, gets its card too.
  await expect(handle(AIRPORT_RIDE)).rejects.toThrow('broken');
  expect(cards).toMatchObject([{id: expect.any(String), replyResult: null}]);
  await pipeline.start();
  for (const deliver of handlers) deliver(makeMessage('Nội Bài về Hoàng Mai 300k'));
  await vi.waitFor(() => expect(cards).toHaveLength(2));
  // Each of the three failures comes before the answer is sent: the log first, then the voice,
  // then the claim.
  expect(replies).toEqual([]);
});

/**
 * Returning never lets it stand in for a hook of any return type.
 */
function fail(): never {
  throw new Error('broken');
}

test('the six hooks that every app has are enough', async () => {
  const {source, hooks, cards, spoken, replies} = startPipeline();
  const {getFilters, getBlockedSenderIds, isTtsEnabled, getTtsSettings, tts, onMatchedCard} = hooks;
  const six = {getFilters, getBlockedSenderIds, isTtsEnabled, getTtsSettings, tts, onMatchedCard};
  const pipeline = new RidePipelineController(source, six);
  // Every other hook is optional, on the way to a card as well as on the way to null.
  await pipeline.handleMessage(makeMessage(AIRPORT_RIDE));
  expect(await pipeline.handleMessage(makeMessage('Bắc Ninh đi Thái Nguyên 400k'))).toBeNull();
  expect([cards.length, spoken.length, replies.length]).toEqual([1, 1, 1]);
});

test('the source has one handler while the pipeline runs, and none after', async () => {
  const {pipeline, handlers} = startPipeline();
  await pipeline.start();
  // Each start makes a new handler function, so the set would hold two if the earlier one were not
  // unsubscribed first.
  await pipeline.start();
  expect(handlers.size).toBe(1);
  await pipeline.stop();
  expect(handlers.size).toBe(0);
});

test('nothing that strangers write stops the pipeline', async () => {
  const {handle, audits} = startPipeline({
    // Such names exist on every plain object, so a lookup by group or sender must not find them
    // there. "$&" has a meaning in replacement strings and must come out as typed.
    getGroupRules: () => [{groupName: 'constructor', mode: 'NORMAL', replyTemplateId: 'sys_message_code'}],
    getGlobalReplyConfig: () => ({baseReplyText: '$& ok', templateId: 'sys_poster_name', customTemplates: []}),
    getLiveCorridor: () => roadToHaiPhong,
  });
  const strangers = {groupName: 'constructor', senderId: 'constructor', senderName: '__proto__'};
  const texts = [...messages.map(({text}) => text), '', ' ', 'constructor', '__proto__ -> 👍'];
  for (const [i, text] of texts.entries()) await handle(text, {...strangers, groupId: `${i}`});
  expect(audits).toHaveLength(texts.length);

  // Long runs of one character make a backtracking pattern take time that grows much faster than
  // the text; here that would show as a test that does not end in time.
  const card = await handle(`HN - HP 600k #${' '.repeat(400_000)}`, {senderName: '('.repeat(400_000)});
  expect(card?.match.replyText).toBe('$& ok');
});
