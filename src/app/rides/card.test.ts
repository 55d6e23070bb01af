import {expect, test} from 'vitest';
import {pick} from '../../base/pick';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import type {RideSourceMessage} from '../../core/ride-source';
import {AIRPORT_RIDE, startPipeline} from '../../pipeline/fixture';
import type {RideCard} from '../../ride/ride-card';
import {sanitizePersistedRideRecord} from '../../store/ride-record';
import {createRideRecord, hydrateCardFromRecord} from './card';

test('all that a message tells is still there after a restart', async () => {
  // The id names it once more, and the answer goes out without a quote.
  const message = {
    id: 'zws_7301840029175530861_5120037640091',
    dedupeKey: 'zws_7301840029175530861_5120037640091',
    sourceKind: 'zalo-web',
    groupId: '7301840029175530861',
    groupName: 'Xe Nội Bài',
    senderId: '5120037640091200101',
    senderName: 'Lan Điều Xe',
    text: AIRPORT_RIDE,
    receivedAtMs: 1_772_412_000_000,
    sentAtMs: 1_772_412_000_000,
    isMention: true,
    hasVoiceAudio: true,
    voiceAudioUrl: 'https://media.example/note.m4a',
    voiceDurationMs: 4200,
    photoUrl: 'https://media.example/photo.jpg',
    photoThumbUrl: 'https://media.example/thumb.jpg',
  } satisfies Required<Omit<RideSourceMessage, 'canDirectReply' | 'quoteMsgId' | 'canonicalGroupIds'>>;
  const {handle, cards} = startPipeline();
  await handle(AIRPORT_RIDE, message);

  const [card] = cards;
  const stored = card && sanitizePersistedRideRecord(JSON.parse(JSON.stringify(createRideRecord(card))));
  expect(stored && hydrateCardFromRecord(stored).message).toEqual(message);
});

test.each([
  ['Nội Bài về Trung Kính 350k chiều mai', {destId: 'cau_giay', destSpot: 'Trung Kính'}],
  ['Nội Bài đi sân bay Vinh 1tr9 2 khách đi luôn', {destId: 'nghe_an', isImmediate: true, passengerCount: 2}],
  ['Nội Bài đi sân bay Đồng Hới 4tr', {destId: 'quang_binh'}],
])('where a ride goes, when and with whom is the same after a restart: %s', async (text, told) => {
  const {handle, cards} = startPipeline({getFilters: () => [buildVisualRouteFilter({id: 'any', originId: 'noi_bai'})]});
  await handle(text);
  const [card] = cards;
  const stored = card && sanitizePersistedRideRecord(JSON.parse(JSON.stringify(createRideRecord(card))));
  const tell = ({match}: Pick<RideCard, 'match'>) =>
    pick(match.segment, ['originId', 'destId', 'destSpot', 'departurePart', 'isImmediate', 'passengerCount']);
  expect(card && tell(card)).toMatchObject(told);
  expect(stored && tell(hydrateCardFromRecord(stored))).toEqual(card && tell(card));
});
