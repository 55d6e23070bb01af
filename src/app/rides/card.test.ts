import {expect, test} from 'vitest';
import type {RideSourceMessage} from '../../core/ride-source';
import {AIRPORT_RIDE, startPipeline} from '../../pipeline/fixture';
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

test('a place that the poster named keeps its name and its town, and a ride its part of the day', async () => {
  const {handle, cards} = startPipeline();
  await handle('Nội Bài về Trung Kính 350k chiều mai');
  const [card] = cards;
  const stored = card && sanitizePersistedRideRecord(JSON.parse(JSON.stringify(createRideRecord(card))));
  const {departurePart} = card?.match.segment ?? {};
  expect(departurePart).toBeDefined();
  const place = {originId: 'noi_bai', destId: 'cau_giay', destSpot: 'Trung Kính'};
  expect(stored && hydrateCardFromRecord(stored).match.segment).toMatchObject({...place, departurePart});
});
