/*
 * Plays posters who repeat, change and close rides, and checks after each step what the app makes
 * of their messages. The first test keeps its own list of open rides as the truth and compares it
 * with the pending cards. The second has the driver accept a ride, then sends him messages about
 * other rides before those about his own. Both draw from a seeded chance, so a seed repeats its
 * run.
 */
import {expect, test} from 'vitest';
import {matchesOf} from '../../src/app/rides';
import {pass, startTestApp} from '../../src/app/testing/start-test-app';
import {buildVisualRouteFilter} from '../../src/core/filters/build-visual-route-filter';
import {isClosed} from '../../src/ride/ride-state';
import {createChance} from '../chance';

const MINUTE_MS = 60_000;
/**
 * Keys are the destination ids the filters use, values the names that posters write. The first
 * test uses it to turn a matched id back into a name.
 */
const WANTED = {cau_giay: 'Cầu Giấy', ha_dong: 'Hà Đông', long_bien: 'Long Biên', thanh_xuan: 'Thanh Xuân'};
/**
 * No filter covers these: they must not be shown to the driver, nor disturb a ride he has.
 */
const OTHERS = ['Gia Lâm', 'Mỹ Đình', 'Hoàng Mai', 'Đông Anh'];
const filters = Object.keys(WANTED).map(destId => buildVisualRouteFilter({id: destId, originId: 'noi_bai', destId}));

interface Offer {
  place: string;
  hour: number;
  fare: number;
}

/** How posters say that one ride of their list is gone. */
const GONE: ((ride: Offer) => string)[] = [
  ({place}) => `${place} có xe rồi ạ`,
  ({place}) => `cuốc ${place} xong rồi nhé`,
  ({place}) => `Khách ${place} huỷ rồi ạ`,
  ({place}) => `Nội Bài - ${place} có lái rồi`,
  ({place, hour}) => `${hour}h ${place} xong`,
  ({place, hour}) => `Nội Bài về ${place} ${hour}h hết nhé`,
];
const writeLine = ({place, hour, fare}: Offer) => `${hour}h Nội Bài - ${place} ${fare}k`;

/** SEED=100 EVENINGS=500 plays others. */
const {SEED = 1, EVENINGS = 30} = process.env;
const seeds = Array.from({length: Number(EVENINGS)}, (_, index) => Number(SEED) + index);

test.each(seeds)(
  'whatever a poster does with his list, the driver sees the rides for him that are open (%i)',
  async seed => {
    const {below, oneOf} = createChance(seed);
    const t = startTestApp({filters});
    await pass();
    const places = [...Object.values(WANTED), ...OTHERS];
    let [open, postedAtMs]: [Offer[], number] = [[], 0];
    const says = (text: string) => t.zalo.receives({text, msgId: `${Date.now()}`});
    const add = () => {
      // The place leaves the pool, so a list never has two rides to one place and naming it is
      // enough to say which is gone. Once the pool is empty, nothing is added.
      const [place] = places.splice(below(places.length), 1);
      if (place) open.push({place, hour: 10 + below(11), fare: 200 + 10 * below(20)});
    };
    function post(write = writeLine) {
      postedAtMs = Date.now();
      says(open.map(write).join('\n'));
    }
    const steps: ((ride: Offer) => void)[] = [
      () => post(),
      () => {
        add();
        post();
      },
      ride => {
        // Changes the object that stands in `open`, so the expected fare rises with the posted
        // one.
        ride.fare += 30;
        post();
      },
      ride => {
        says(oneOf(GONE)(ride));
        open = open.filter(one => one !== ride);
      },
      ride => {
        // The closed ride is still written once, marked "xong", and only then leaves the expected
        // list.
        post(one => (one === ride ? `${writeLine(one)} xong` : writeLine(one)));
        open = open.filter(one => one !== ride);
      },
    ];

    for (const _ of [1, 2, 3]) add();
    post();
    // Stops at one open ride, so the list never runs empty.
    for (let count = 0; count < 9 && open.length > 1; count++) {
      await pass((1 + below(3)) * MINUTE_MS);
      const ride = oneOf(open);
      // A check at six minutes or less still lets a step through, then a second and up to three
      // minutes follow. The list is thus repeated after little more than nine minutes at most.
      const isDue = Date.now() - postedAtMs > 6 * MINUTE_MS; // Ten minutes later they would be the next rides.
      if (isDue) post();
      else oneOf(steps)(ride);
      await pass(1000);
      const cards = t.app.rides.state.getState().cards;
      const offered = cards.filter(card => t.app.rides.statusOf(card.id) === 'PENDING' && !isClosed(card));
      // Back into the shape of an Offer: minute 780 becomes hour 13, and 250000 becomes 250.
      const shown = offered.flatMap(matchesOf).map(({segment: {destId, departureMinute, priceVnd}}) => ({
        place: WANTED[destId as keyof typeof WANTED],
        hour: (departureMinute ?? 0) / 60,
        fare: (priceVnd ?? 0) / 1000,
      }));
      const wanted = open.filter(({place}) => !OTHERS.includes(place));
      // arrayContaining alone would let surplus rides pass.
      expect(shown).toHaveLength(wanted.length);
      expect(shown).toEqual(expect.arrayContaining(wanted));
    }
  },
);

/** How they tell that a customer needs no car, or needs it an hour later. */
const OFF: ((ride: Offer) => string)[] = [
  ({place}) => `Khách ${place} huỷ rồi ạ`,
  ({place, hour}) => `Khách ${place} ${hour}h huỷ rồi nhé`,
  ({place}) => `khách đi ${place} không đi nữa ạ`,
  ({place, hour}) => `${hour}h ${place} khách báo huỷ`,
  ({place}) => `Nội Bài - ${place} khách huỷ nhé`,
];
/**
 * Two name the new hour and one only the delay: from 14h each of them leads to 15h.
 */
const LATER: ((ride: Offer) => string)[] = [
  ({place, hour}) => `khách ${place} lùi sang ${hour + 1}h nhé`,
  ({place, hour}) => `khách ${hour}h ${place} đổi sang ${hour + 1}h ạ`,
  ({place}) => `khách ${place} delay 1 tiếng nhé`,
];

test.each(seeds)('a driver keeps his ride until its poster speaks of that customer (%i)', async seed => {
  const {below, oneOf} = createChance(seed);
  const t = startTestApp({filters});
  await pass();
  /** To the driver himself. */
  async function says(text: string) {
    const mentions = [{uid: 'driver', pos: 0, len: 4, type: 0 as const}];
    // In half the cases false, which spreads to nothing and leaves a group message.
    const inPrivate = below(2) === 1 && {text, mentions: [], threadType: 'USER' as const, threadId: '777'};
    t.zalo.receives({text: `@Bạn ${text}`, mentions, isMentioningSelf: true, msgId: `${Date.now()}`, ...inPrivate});
    await pass(1000);
  }
  const hour = 12 + below(8);
  const own = {place: oneOf(Object.values(WANTED)), hour, fare: 300};
  // Often at the driver's own hour, so the hour alone cannot tell whose customer is meant.
  const others = OTHERS.map(place => ({place, hour: oneOf([hour, 12 + below(8)]), fare: 250}));
  t.zalo.receives({text: [own, ...others].map(writeLine).join('\n'), msgId: 'list'});
  await pass(1000);
  for (const card of t.app.rides.state.getState().cards) await t.app.rides.handleAcceptCard(card);
  const listHours = () => t.app.rides.activeAcceptedRides().map(({match}) => (match.segment.departureMinute ?? 0) / 60);
  for (const other of others) {
    await pass(below(5) * MINUTE_MS);
    await says(oneOf([...GONE, ...OFF, ...LATER])(other));
    // Talk of other customers must leave his ride in place and at its hour.
    expect(listHours()).toEqual([hour]);
  }
  await says(oneOf(LATER)(own));
  expect(listHours()).toEqual([hour + 1]);
  // `own` still holds the old hour, so the message is written with the one the ride was moved to.
  await says(oneOf(OFF)({...own, hour: hour + 1}));
  expect(listHours()).toEqual([]);
});
