/*
 * Measures the ride pipeline from an incoming message to its verdict, the search for a repost
 * among cards, and the memory kept after many messages. Recorded offers become source messages
 * with blank keys and times, which the runs fill in as they need. The controller gets a stubbed
 * messenger and fixed settings, so neither network nor speech takes part. One pipeline serves all
 * runs over the offers; the memory runs start their own.
 */
import {groups, messages, people} from '../peers/messenger/group-messages.json';
import {processIncomingTripMessage} from '../src/core/filters/evaluate-message';
import {getDefaultLocationDictionary} from '../src/core/places/location-dictionary';
import type {RideSourceMessage} from '../src/core/ride-source';
import {parseTripSegment} from '../src/core/text/parse-trip-segment';
import {RidePipelineController} from '../src/pipeline/ride-pipeline-controller';
import {reconcileIncomingCard} from '../src/ride/card-reconciliation';
import type {ReconcilableCard} from '../src/ride/ride-card';
import type {GroupRule} from '../src/store/group-rules';
import {filters} from './filters.bench';
import type {Comparison} from './harness';

/**
 * Groups and people share one map; should an id occur in both, the person's name wins, as it comes
 * later.
 */
const nameOf = new Map([...groups, ...people].map(({id, name}) => [id, name]));
export const offers = messages
  .filter(({kind}) => kind === 'offer')
  .map(
    ({group, from, text}): RideSourceMessage => ({
      id: '',
      dedupeKey: '',
      sourceKind: 'zalo-web',
      groupId: group,
      groupName: nameOf.get(group) ?? '',
      senderId: from,
      senderName: nameOf.get(from) ?? '',
      text,
      receivedAtMs: 0,
      sentAtMs: 0,
    }),
  );

function startPipeline() {
  // The muted names are those of the rules with a word added, such as "Xe ghép số 0 cũ", so they
  // resemble the rules' names without equalling them.
  const rules = Array.from({length: 100}, (_, i): GroupRule => ({groupName: `Xe ghép số ${i}`, mode: 'NORMAL'}));
  const mutedNames = rules.map(({groupName}) => `${groupName} cũ`);
  return new RidePipelineController(
    {
      start: async () => {},
      stop: async () => {},
      onMessage: () => () => {},
      sendReply: async () => ({outcome: 'FAILED', latencyMs: 0}),
    },
    {
      getFilters: () => filters,
      getBlockedSenderIds: () => [],
      isTtsEnabled: () => true,
      getTtsSettings: () => ({rate: 1, gainDb: 0}),
      tts: {speak: () => true},
      getGroupRules: () => rules,
      getBlockedGroupNames: () => mutedNames,
      onMessageEvaluated: () => {},
      onMatchedCard: () => {},
    },
  );
}

const pipeline = startPipeline();
/**
 * Counts the runs over the shared pipeline, so that neither keys nor times come twice.
 */
let count = 0;

/** Each time long after the last, or they would be repeats. */
function handleOffers() {
  // An hour per run: the first is at 3 600 000 ms, the second at 7 200 000.
  const receivedAtMs = ++count * 3_600_000;
  for (const [i, offer] of offers.entries()) {
    // Nothing waits for the promise, so the run ends without what the call leaves for later.
    void pipeline.handleMessage({...offer, dedupeKey: `${count}|${i}`, receivedAtMs});
  }
}

/** Their numbers are equally long, as the last ones stay in memory. */
function handleDifferent(messageCount: number) {
  const listening = startPipeline();
  // For 5000 messages i runs from 10 000 to 14 999, for 20 000 up to 29 999: five digits either
  // way. The offers are taken in turn, and the number makes key, group name and text new.
  for (let i = 10_000; i < 10_000 + messageCount; i++) {
    const offer = offers[i % offers.length];
    const name = `${offer?.groupName} ${i}`;
    if (offer) void listening.handleMessage({...offer, dedupeKey: name, groupName: name, text: `${offer.text} ${i}`});
  }
  // Handed back so that the caller can hold on to the pipeline and what it remembers.
  return listening;
}

/** Cards of rides that are known by their words alone. */
const makeCard = (i: number): ReconcilableCard => ({
  id: `card_${i}`,
  message: {
    groupId: '1',
    groupName: 'Xe ghép',
    senderId: '2',
    senderName: 'Lan Điều Xe',
    text: `Cần xe ${i} chỗ, ai đi ib em nhé`,
    receivedAtMs: 0,
  },
  match: {segment: parseTripSegment(`Cần xe ${i} chỗ`, getDefaultLocationDictionary())},
});
const cards = Array.from({length: 500}, (_, i) => makeCard(i));
/**
 * Number 500, while the cards end at 499: its text equals none of theirs.
 */
const newCard = makeCard(500);

export default [
  {
    what: 'handle all offers, with 50 filters and 100 group rules',
    run: handleOffers,
    against: 'only judge them',
    other: () => offers.map(offer => processIncomingTripMessage(offer, filters)),
    atMost: 2,
  },
  {
    what: 'look for a repost among 500 cards without places',
    // A shallow copy, so setting a field on the incoming card leaves newCard as it was for the
    // next run.
    run: () => reconcileIncomingCard(cards, {...newCard}, 0, 500),
    against: 'JSON.stringify of them',
    other: () => JSON.stringify(cards),
    atMost: 0.035, // The list is full: each card is asked twice, whether it has the ride and whether it may make room.
  },
  {
    what: 'memory after 20 000 different messages',
    run: () => handleDifferent(20_000),
    against: 'after 5000',
    other: () => handleDifferent(5000),
    atMost: 1.2,
    heap: true,
  },
] satisfies Comparison[];
