/*
 * Runs the whole app on a test phone with a test messenger and compares its cost with that of a
 * lighter load or a shorter path. createDriver writes a state and chats to storage, watch starts
 * an app on them and lets it connect, and postOffers sends it a batch of offers; the drawing rows
 * render a tab to markup instead. What several runs can share is set up while the module loads, so
 * it stays out of the figures. The rows share the hour counter and the app in connected, and
 * postOffers swaps Date.now while a batch lasts.
 */
import {renderToStaticMarkup} from 'react-dom/server';
import {groups} from '../peers/messenger/group-messages.json';
import {createApp, startApp} from '../src/app/compose';
import {createTestMessenger} from '../src/app/testing/test-messenger';
import {createTestMemory, createTestPhone} from '../src/app/testing/test-phone';
import {MessengerTab} from '../src/app/ui/messenger-tab';
import {RidesTab} from '../src/app/ui/rides-tab';
import type {RideSourceMessage} from '../src/core/ride-source';
import type {AppState} from '../src/store/app-state';
import {storageKeys} from '../src/store/key-value';
import {DialogProvider} from '../src/ui/dialog';
import {filters} from './filters.bench';
import {fullChat, fullState} from './full-state';
import type {Comparison} from './harness';
import {offers} from './pipeline.bench';

/** The phone of a driver, and how he opens the app on it. */
function createDriver(state: Partial<AppState>, chat: readonly object[] = []) {
  // Storage is filled before open can be called, so the app meets it as if an earlier run had left
  // it. Each call of open composes a new app on the same phone.
  const memory = createTestMemory();
  memory.storage.set(storageKeys.appState, JSON.stringify(state));
  memory.storage.set(storageKeys.chatHistory, JSON.stringify(chat));
  const zalo = createTestMessenger();
  const phone = createTestPhone(memory, zalo.connect);
  return {phone, zalo, open: () => createApp(phone.outside)};
}

const watching = {...fullState, filters, selectedZaloGroupIds: groups.map(({id}) => id)};

async function watch(state: Partial<AppState> = watching) {
  const {phone, zalo, open} = createDriver(state);
  const app = open();
  startApp(app);
  await new Promise(setImmediate); // It connects.
  return {
    app,
    phone,
    // Renames the fields of an offer to those the messenger delivers, such as sentAtMs to
    // timestampMs; the rest, like text and senderId, passes through as it is.
    hear: ({id: msgId, groupId: threadId, sentAtMs: timestampMs, ...message}: RideSourceMessage) =>
      zalo.receives({...message, msgId, threadId, timestampMs}),
  };
}

let hours = 0;

/** Each time an hour after the last, or they would be repeats. */
function postOffers(take: (message: RideSourceMessage) => void) {
  const {now} = Date;
  // The counter rises first, so the first batch is stamped one hour ahead of the real clock and
  // the tenth ten hours. All apps share it, which keeps ids such as 1_0 and 2_0 apart.
  const sentAtMs = now() + ++hours * 3_600_000;
  // Whatever take does before it returns sees the offer as sent this very moment. Work that it
  // puts off runs on the real clock again.
  Date.now = () => sentAtMs;
  for (const [i, offer] of offers.entries()) {
    const id = `${hours}_${i}`;
    take({...offer, id, dedupeKey: id, sentAtMs, receivedAtMs: sentAtMs});
  }
  Date.now = now;
}

async function listen(messageCount: number) {
  const {app, phone, hear} = await watch();
  // Whole batches are sent, so the count is rounded up: with 30 offers in a batch, 5000 would
  // become 5010.
  for (let heard = 0; heard < messageCount; heard += offers.length) {
    postOffers(message => hear({...message, senderId: message.id, text: `${message.text} ${message.id}`}));
    await new Promise(setImmediate);
    Object.assign(phone, {spoken: [], chimes: []}); // They are kept for tests.
  }
  // The caller keeps the app, and with it all that it still holds, while the heap is measured.
  return app;
}

const [connected, alone] = [await watch(), await watch()];
const strict = await watch({
  ...watching,
  blockedSenders: Array.from({length: 3000}, (_, i) => ({
    blockedZaloId: `51200376400913${i}`,
    displayName: `Anh Ba ${i}`,
    createdAtMs: 0,
  })),
});

/**
 * Pending and received just now. Both drivers below get the same ten, so their first screens are
 * comparable; one has 490 more rides behind them.
 */
const firstCards = fullState.rideHistory
  .slice(0, 10)
  .map(ride => ({...ride, status: 'PENDING' as const, receivedAtMs: Date.now()}));
const afterMonths = createDriver(
  {...watching, rideHistory: [...firstCards, ...fullState.rideHistory.slice(10)]},
  fullChat,
);
const atFirst = createDriver({rideHistory: firstCards});

const draw = (app: ReturnType<typeof createApp>) =>
  renderToStaticMarkup(
    <DialogProvider>
      <RidesTab app={app} />
    </DialogProvider>,
  );

/** He looks through his groups. */
function openGroups(count: number) {
  const groupRules = Array.from({length: count}, (_, i) => ({
    groupId: `48211${i}`,
    groupName: `Xe ghép Hà Nội - Nội Bài ${i}`,
    mode: i % 4 ? ('NORMAL' as const) : ('VIP' as const),
  }));
  const app = createDriver({groupRules, selectedZaloGroupIds: groupRules.map(({groupId}) => groupId)}).open();
  app.chat.openGroups();
  return app;
}
const [manyGroups, fewGroups] = [openGroups(500), openGroups(50)];

const drawGroups = (app: ReturnType<typeof createApp>) =>
  renderToStaticMarkup(
    <DialogProvider>
      <MessengerTab app={app} />
    </DialogProvider>,
  );

export default [
  {
    what: 'hear all offers in the client, up to their cards',
    run: () => postOffers(connected.hear),
    against: "the app's pipeline alone",
    other: () => postOffers(message => void alone.app.rides.pipeline.handleMessage(message)),
    atMost: 1.5,
  },
  {
    what: 'hear all offers with 3000 blocked senders',
    run: () => postOffers(strict.hear),
    against: 'without any',
    other: () => postOffers(connected.hear),
    atMost: 1.2,
  },
  {
    what: 'draw the list of 500 groups',
    run: () => drawGroups(manyGroups),
    against: 'of 50',
    other: () => drawGroups(fewGroups),
    atMost: 1.5,
  },
  {
    what: 'open the app after months, up to the first cards',
    run: () => draw(afterMonths.open()),
    against: 'when it has only those',
    other: () => draw(atFirst.open()),
    atMost: 2,
  },
  {
    what: 'heap of the app after 20 000 messages',
    run: () => listen(20_000),
    against: 'after 5000',
    other: () => listen(5000),
    atMost: 1.2,
    heap: true,
  },
] satisfies Comparison[];
