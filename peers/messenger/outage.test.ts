/*
 * Stops an app, lets rides be posted and taken while it is away, then starts a second app on the
 * first one's memory and compares its open cards with the rides still free. Both apps use the same
 * messenger and session, so what was said in between can reach the second only from the messenger.
 * The outage is drawn from a seeded chance, so a failing seed can be played again.
 */
import {expect, test} from 'vitest';
import {pass, startTestApp} from '../../src/app/testing/start-test-app';
import {buildVisualRouteFilter} from '../../src/core/filters/build-visual-route-filter';
import {isClosed} from '../../src/ride/ride-state';
import {ZaloDirectClient} from '../../src/zalo/client/direct-client';
import {createChance} from '../chance';
import {createClock} from '../clock';
import {people} from './group-messages.json';
import {createMessenger} from './messenger';

const PLACES = ['Cầu Giấy', 'Mỹ Đình', 'Hoàng Mai', 'Long Biên', 'Hà Đông', 'Tây Hồ', 'Gia Lâm', 'Thanh Xuân'];
const {SEED = 1, OUTAGES = 4} = process.env;
const seeds = Array.from({length: Number(OUTAGES)}, (_, index) => Number(SEED) + index);

test.each(seeds)('after a long outage the driver sees the rides that are free, and no others (%i)', async seed => {
  const chance = createChance(seed);
  const messenger = createMessenger(createClock());
  const watched = messenger.addGroups(['Hội xe Một', 'Hội xe Hai']);
  const session = messenger.chats.signIn();
  const start = (memory?: ReturnType<typeof startTestApp>['memory']) =>
    startTestApp({
      memory,
      filters: [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})],
      watched,
      prepare({outside}) {
        outside.zaloClient = () => new ZaloDirectClient(session, messenger.transport(), {selfListen: true});
      },
    });
  const before = start();
  await pass(5000);
  before.stop();

  const post = (from: string, to = '', text = '', quote?: string) =>
    messenger.post({from, to, text, ...(quote && {quote})});
  // Fares run from 250k to 320k and places differ, so the text alone identifies a ride in the
  // final comparison.
  const rides = PLACES.map((place, index) => ({
    poster: people[index]?.id ?? '',
    text: `Nội Bài về ${place} ${250 + 10 * index}k`,
    posts: [] as ReturnType<typeof post>[],
    isTaken: false,
  }));
  for (let step = 0; step < 40; step++) {
    const ride = chance.oneOf(rides.filter(({isTaken}) => !isTaken));
    if (!ride) break;
    // A ride without a post has nothing to quote: oneOf then gives no post, and the ride is posted
    // instead.
    const answered = chance.below(5) === 0 && chance.oneOf(ride.posts);
    if (answered) post(people[19]?.id ?? '', answered.to, 'em nhận', answered.id);
    else ride.posts.push(post(ride.poster, chance.oneOf(watched), ride.text));
    ride.isTaken = Boolean(answered);
    for (let talk = 0; talk < 4; talk++) post(people[20]?.id ?? '', chance.oneOf(watched), 'đường tắc quá');
    await pass(chance.below(10_000));
  }

  const t = start(before.memory);
  await pass(60_000);
  const open = t.app.rides.state.getState().cards.filter(card => !isClosed(card));
  // A ride that was never drawn is not taken either, but no group has seen it.
  const free = rides.filter(({isTaken, posts}) => !isTaken && posts.length > 0).map(({text}) => text);
  // One ride may stand in several posts and in both groups, hence the Set.
  expect([...new Set(open.map(({message}) => message.text))].sort()).toEqual(free.sort());
});
