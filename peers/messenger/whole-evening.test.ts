import {expect, onTestFinished, test, vi} from 'vitest';
import type {App} from '../../src/app/compose';
import {startTestApp} from '../../src/app/testing/start-test-app';
import {formatMinuteHHMM} from '../../src/base/figures';
import {wrapMinute} from '../../src/base/minute-of-day';
import {buildVisualRouteFilter} from '../../src/core/filters/build-visual-route-filter';
import {ZALO_PACKAGE} from '../../src/device/notification-source';
import type {RideCard} from '../../src/ride/ride-card';
import {isCancelled, isClosed} from '../../src/ride/ride-state';
import type {RideRecord} from '../../src/store/ride-record';
import {ZaloDirectClient} from '../../src/zalo/client/direct-client';
import {FIELD, OPERATION} from '../../src/zalo/wire/wire-names';
import {type Chance, createChance} from '../chance';
import {type Clock, createClock} from '../clock';
import {DRIVER, type Message} from './chats';
import type {Fault} from './faults';
import {groups, people} from './group-messages.json';
import {createMessenger, type Messenger} from './messenger';

/**
 * The same evenings each time: a run fails by what has changed, never by chance. For others:
 * SEED=100 EVENINGS=200 npx vitest run --project unit peers/messenger/whole-evening.test.ts
 */
const {SEED = 1, EVENINGS = 6} = process.env;
const seeds = Array.from({length: Number(EVENINGS)}, (_, index) => Number(SEED) + index);

/** After half an hour the same words mean another customer. A minute less, as the app may hear of them late. */
const SAME_RIDE_MS = 29 * 60_000;

/** Some drivers set their clock ahead, lest they come late. */
const PHONE_AHEAD_MS = 10 * 60_000;

const FAULTS: Fault[] = [
  ['socket', {close: 1006}],
  ['socket', {close: 1006}, 3],
  ['socket', 'silent'],
  ['socket', 'only pongs'],
  ['socket', 'broken frames'],
  ['socket', {keyAfterMs: 8000}],
  [OPERATION.sendQuote, {lost: true}],
  [OPERATION.sendQuote, {delayMs: 20_000}],
  [OPERATION.sendQuote, {status: 500}],
  [OPERATION.sendQuote, {gateway: 504}],
  [OPERATION.sendQuote, {sealedCode: 114}],
  [OPERATION.login, {status: 502}, 2],
];

test.each(seeds)('no ride is lost, answered twice or offered when it is gone (evening %i)', async seed => {
  const chance = createChance(seed);
  const hour = chance.below(24);
  vi.useFakeTimers({now: new Date(2026, 2, 2, hour)});
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Network request failed')));
  vi.spyOn(Math, 'random').mockImplementation(createChance(seed + 1).next);
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  const clock = createClock();
  const phoneAheadMs = chance.oneOf([0, PHONE_AHEAD_MS]);
  clock.follow({now: Date.now() - phoneAheadMs});
  const messenger = createMessenger(clock);
  const posters = createPosters(messenger, clock, chance, hour);
  const driver = createDriver(messenger, phoneAheadMs, chance);
  const {begin, postAgain, postEverywhere, claim, ...changes} = posters.acts;
  const fail = () => messenger.fail(...chance.oneOf(FAULTS));
  const acts = [
    ...Array<() => void>(8).fill(begin),
    ...Array<() => void>(2).fill(postAgain),
    ...Array<() => void>(2).fill(postEverywhere),
    ...Array<() => void>(3).fill(fail),
    ...Array<() => void>(2).fill(claim),
    ...Object.values(changes),
    driver.takeRide,
    driver.dismissRide,
  ];
  for (let step = 1; step <= 130; step++) {
    await vi.advanceTimersByTimeAsync(chance.below(chance.below(4) === 0 ? 1500 : 30_000));
    if (step % 45 === 0) await driver.restart();
    else {
      posters.hear(driver.answered());
      chance.oneOf(acts)();
    }
  }
  messenger.mend(); // Or the phone may still be without a line when it is judged by what it has heard.
  await vi.advanceTimersByTimeAsync(5 * 60_000);

  const history = driver.rideHistory();
  const accepted = history.filter(({replyOutcome}) => replyOutcome?.endsWith('REPLY_SENT'));
  const hours = accepted.flatMap(({departureMinute}) => departureMinute ?? []);
  // A cancelled ride leaves its hour to the next.
  const promises = accepted.flatMap(({departureMinute: minute, sentAcceptAtMs: atMs, ...ride}) =>
    minute === null || driver.taken.has(ride.text) || isCancelled(ride)
      ? []
      : {minute, atMs: atMs ?? ride.receivedAtMs},
  );
  /** So does one of which its poster has said nothing for so long: she has another driver. */
  const isKept = ({minute, atMs}: (typeof promises)[number], nowMs: number) => {
    const now = new Date(atMs);
    // An hour that has passed lately is that of a customer who waits, and none of tomorrow.
    const isSoon = wrapMinute(minute - now.getHours() * 60 - now.getMinutes() + 90) <= 150;
    return nowMs - atMs <= (isSoon ? 5 : 30) * 60_000;
  };
  const isNear = (minute: number, taken: number) => wrapMinute(minute - taken + 30) <= 90;
  /** "8h30" means the evening once that is near, and "12h" at night midnight. */
  const listMeant = (minute: number) => (minute < 13 * 60 ? [minute, minute + 12 * 60] : [minute]);
  const linesOf = ({postIds}: Ride) => history.filter(line => listPostIds(line).some(id => postIds.has(id)));
  const isLost = (ride: Ride) => {
    const lines = linesOf(ride);
    // A line of a list tells of one ride, and after a restart so does its card.
    if (ride.number !== undefined && lines.every(({priceVnd}) => priceVnd !== ride.priceVnd)) return false;
    const isFree = !ride.hours.flatMap(listMeant).some(minute => hours.some(hour => isNear(minute, hour)));
    const isShown = lines.some(line => !isClosed(line) || line.status === 'DISMISSED'); // The driver may not want it.
    return isFree && (ride.state === 'open' ? !isShown : ride.state === 'taken' && lines.length === 0);
  };
  const cardsOf = (ride: Ride) => {
    const {postIds, number, priceVnd} = ride;
    const {sentAcceptAtMs = Infinity} = linesOf(ride).find(({status}) => status === 'ACCEPTED') ?? {};
    return driver
      .openCards()
      .filter(card => listPostIds(card).some(id => postIds.has(id)))
      .filter(card => !posters.isForNext(ride, listPostIds(card), sentAcceptAtMs - phoneAheadMs))
      .flatMap(({match, alternateMatches = []}) => [match, ...alternateMatches])
      .filter(({segment}) => number === undefined || segment.priceVnd === priceVnd);
  };
  const offers = driver.answered().flatMap(id => posters.offerOf.get(id) ?? []);
  type Offer = (typeof offers)[number];
  const isSameRide = (one: Offer, other: Offer) =>
    one.ride === other.ride && one.round === other.round && Math.abs(one.postedAtMs - other.postedAtMs) <= SAME_RIDE_MS;
  /** A post that the driver has dismissed may pass for one of the next customer, who was called off. */
  const isCalledOff = (line: RideRecord) => isCancelled(line) && line.status !== 'DISMISSED';
  const isHis = (ride: Ride) => linesOf(ride).some(({status}) => status === 'ACCEPTED');
  const tell = (rides: Ride[]) => rides.map(({text}) => text);
  expect({
    forgotten: tell(offers.map(({ride}) => ride).filter(ride => !isHis(ride))),
    lost: tell(posters.rides.filter(isLost)),
    stillOffered: tell(posters.rides.filter(ride => ride.state !== 'open' && cardsOf(ride).length > 0)),
    answeredTwice: tell(
      offers.filter((one, index) => offers.slice(0, index).some(other => isSameRide(one, other))).map(({ride}) => ride),
    ),
    promisedTwice: promises.filter(one =>
      promises.some(
        other =>
          other !== one &&
          other.atMs <= one.atMs &&
          isKept(other, one.atMs) &&
          wrapMinute(one.minute - other.minute + 30) <= 60,
      ),
    ),
    calledOffUnheard: tell(
      posters.rides.filter(ride => posters.calledOffHis(ride) && !linesOf(ride).some(isCancelled)),
    ),
    calledOffByMistake: tell(posters.rides.filter(ride => !ride.isCancelled && linesOf(ride).some(isCalledOff))),
    quotesOtherTerms: driver.openCards().flatMap(({match: {segment}, zaloQuoteRef}) => {
      const quoted = posters.offerOf.get(zaloQuoteRef?.msgId ?? '');
      if (!quoted || quoted.ride.number !== undefined) return [];
      // A notification may have told of a later post, which pays more.
      const isSame = [quoted, quoted.ride].some(({priceVnd}) => priceVnd === segment.priceVnd);
      return isSame ? [] : [`${segment.priceVnd}, not ${quoted.priceVnd}: ${segment.rawSegment}`];
    }),
  }).toEqual({
    forgotten: [],
    lost: [],
    stillOffered: [],
    answeredTwice: [],
    promisedTwice: [],
    calledOffUnheard: [],
    calledOffByMistake: [],
    quotesOtherTerms: [],
  });
});

/** The ids of the messages that the app knows for the ride. */
const listPostIds = ({id, posts = []}: Pick<RideRecord, 'id' | 'posts'>) =>
  [id, ...posts.map(post => post.id)].map(one => one.split('_').at(-1) ?? '');

interface Ride {
  poster: string;
  place: string;
  /** What tells one customer from the others. */
  customer: string;
  phone: string | false;
  priceVnd: number;
  departureMinute: number | null;
  /** All that were told. */
  hours: number[];
  /** As first written. */
  text: string;
  /** In a list. */
  number?: number;
  /** Those of this round. */
  posts: Message[];
  postIds: Set<string>;
  state: 'open' | 'taken' | 'called off' | 'driven';
  isCancelled?: true;
  /** When its poster read that the driver takes it. */
  givenAtMs?: number | undefined;
  /** Counts up when the poster takes a post back, or calls the ride off: the next one may be answered anew. */
  round: number;
}

const watched = groups.slice(0, 3).map(({id}) => id);
const PLACES = ['Cầu Giấy', 'Mỹ Đình', 'Hoàng Mai', 'Long Biên', 'Vân Canh', 'Vân Đình', 'Hà Đông'];
const WISHES = ['mang hai vali', 'có trẻ nhỏ', 'xe sạch sẽ', 'bay về muộn', 'đợi cổng ra'];
const CUSTOMERS = 'An Chi Dung Giang Hạnh Khoa Linh Nga Oanh Phúc Quyên Uyên Yến Khánh Loan Ngân Thảo'.split(' ');

/** People who look for drivers in three groups, and change their minds. */
function createPosters({chats, post}: Messenger, clock: Clock, chance: Chance, hour: number) {
  const rides: Ride[] = [];
  /** By the id of its post. */
  const offerOf = new Map<string, {ride: Ride; round: number; priceVnd: number; postedAtMs: number}>();
  const groupsOf = (id: string) => watched.filter(group => chats.rooms.get(group)?.members.has(id));
  // A second ride of one poster on one road might be a repost of the first.
  const roads = people.flatMap(poster =>
    groupsOf(poster.id).length > 0 ? PLACES.map(place => ({poster, place})) : [],
  );

  function note(message: Message, ride: Ride) {
    ride.state = 'open';
    ride.posts.push(message);
    ride.postIds.add(message.id);
    const {round, priceVnd} = ride;
    offerOf.set(message.id, {ride, round, priceVnd, postedAtMs: message.sentAtMs});
  }
  /** Every second time in other words. */
  function offer(ride: Ride, group = chance.oneOf(groupsOf(ride.poster))) {
    const text = ride.posts.length % 2 === 0 ? write(ride) : reword(ride);
    note(post({from: ride.poster, to: group, text}), ride);
  }
  const remove = (posts: Message[]) => {
    for (const message of posts) if (!message.isRecalled) chats.recall(message, message.from);
  };
  function close(ride: Ride, state: Ride['state']) {
    ride.posts = [];
    ride.state = state;
  }
  function endRound(ride: Ride) {
    ride.round++;
    ride.givenAtMs = undefined;
  }
  function callOff(ride: Ride) {
    remove(ride.posts);
    endRound(ride);
    close(ride, 'called off');
  }
  const answer = (from: string, {id, to}: Message, text: string) => post({from, to, text, quote: id});
  const findAnswer = (postIds: ReadonlySet<string>) =>
    chats.messages.findLast(
      ({from, quote}) => from === DRIVER.id && postIds.has(String(quote?.[FIELD.globalMessageId])),
    );
  const answerOfDriver = ({postIds}: Ride) => findAnswer(postIds);

  /** The driver had the ride. Ten minutes after he has taken it the same road means another customer. */
  function calledOffHis(ride: Ride, minutes = 9, ownAtMs = answerOfDriver(ride)?.sentAtMs) {
    const cancel = chats.messages.findLast(
      ({from, quote, content}) =>
        from === ride.poster && content === 'khách huỷ nhé' && ride.postIds.has(String(quote?.[FIELD.globalMessageId])),
    );
    const post = chats.messages.find(({id}) => id === String(cancel?.quote?.[FIELD.globalMessageId]));
    return ownAtMs && cancel && post && ownAtMs < cancel.sentAtMs && post.sentAtMs < ownAtMs + minutes * 60_000;
  }

  const onOpenRide =
    (act: (ride: Ride, latest: Message) => void, minAgeMs = 0) =>
    () => {
      const isOld = ({posts}: Ride) => (posts.at(-1)?.sentAtMs ?? 0) <= clock.now() - minAgeMs;
      const ride = chance.oneOf(rides.filter(one => one.state === 'open' && one.number === undefined && isOld(one)));
      const latest = ride?.posts.at(-1);
      if (latest) act(ride, latest);
    };
  /** People answer the post that they have read. */
  const pickPost = ({posts}: Ride) => {
    const sinceMs = (posts.at(-1)?.sentAtMs ?? 0) - 10 * 60_000;
    return chance.oneOf(posts.filter(({sentAtMs}) => sentAtMs > sinceMs));
  };
  const pickTaker = ({poster}: Ride, {to}: Message) =>
    chance.oneOf([...(chats.rooms.get(to)?.members ?? [])].filter(id => id !== poster && id !== DRIVER.id));

  /** Customers of one flight leave at one hour, the others when a driver has come. */
  function meet({poster, place}: (typeof roads)[number], flight?: number): Ride {
    const departureMinute =
      flight === undefined ? null : wrapMinute((hour + 2 + flight * 2) * 60 + chance.below(3) * 15);
    const ride: Ride = {
      poster: poster.id,
      place,
      customer: `khách ${CUSTOMERS[Math.floor(rides.length / WISHES.length)]} ${WISHES[rides.length % WISHES.length]}`,
      phone: chance.below(3) > 0 && (poster.phone ?? false),
      priceVnd: (300 + rides.length) * 1000,
      departureMinute,
      hours: departureMinute === null ? [] : [departureMinute],
      text: '',
      posts: [],
      postIds: new Set(),
      state: 'open',
      round: 1,
    };
    ride.text = write(ride);
    rides.push(ride);
    return ride;
  }
  const takeRoad = (index = chance.below(roads.length)) => roads.splice(index, 1)[0];
  function begin(flight?: number) {
    const road = takeRoad();
    if (road) offer(meet(road, flight));
  }

  const acts = {
    begin: () => begin(),
    /** Many look for a driver at once. */
    land() {
      const flight = chance.below(10);
      for (let count = 0; count < 3; count++) begin(flight);
    },
    /** One post for three customers. */
    postList() {
      const road = takeRoad();
      if (!road) return;
      const isHis = ({poster}: typeof road) => poster === road.poster;
      const others = [takeRoad(roads.findIndex(isHis)), takeRoad(roads.findIndex(isHis))];
      const list = [road, ...others].flatMap(one => (one && isHis(one) ? [meet(one, chance.below(10))] : []));
      const text = list.map((ride, index) => `${index + 1}. ${write(ride)}`).join('\n');
      const message = post({from: road.poster.id, to: chance.oneOf(groupsOf(road.poster.id)), text});
      for (const [index, ride] of list.entries()) {
        ride.number = index + 1;
        note(message, ride);
      }
    },
    claimInList() {
      const ride = chance.oneOf(rides.filter(({state, number}) => state === 'open' && number !== undefined));
      const [message] = ride?.posts ?? [];
      if (!ride || !message) return;
      answer(pickTaker(ride, message), message, `em nhận số ${ride.number}`);
      close(ride, 'taken');
    },
    postAgain: onOpenRide(ride => offer(ride)),
    postMuchLater: onOpenRide(ride => offer(ride), 10 * 60_000),
    postEverywhere: onOpenRide(ride => {
      for (const group of groupsOf(ride.poster)) offer(ride, group);
    }),
    /** By a quarter of an hour at most: half an hour from what the driver has agreed on begins another ride. */
    correct: onOpenRide((ride, latest) => {
      ride.priceVnd += (chance.below(9) - 4) * 10_000;
      if (ride.departureMinute !== null) {
        ride.departureMinute = wrapMinute((ride.hours[0] ?? 0) + chance.below(2) * 15);
        ride.hours.push(ride.departureMinute);
      }
      offer(ride, latest.to);
    }),
    /** In the words of the last one, whom the driver has. */
    nextCustomer() {
      const isGone = ({state, hours, number, givenAtMs = Infinity}: Ride) =>
        state === 'driven' && hours.length === 0 && number === undefined && givenAtMs < clock.now() - 11 * 60_000;
      const last = chance.oneOf(rides.filter(isGone));
      if (!last) return;
      endRound(last); // There is one at a time.
      const ride: Ride = {...last, posts: [], postIds: new Set(), state: 'open', round: 1};
      rides.push(ride);
      offer(ride);
    },
    replacePost: onOpenRide((ride, latest) => {
      const old = ride.posts;
      ride.posts = [];
      ride.round++;
      offer(ride, latest.to);
      remove(old);
    }),
    callOff: onOpenRide(callOff),
    deleteAndPost: onOpenRide((ride, latest) => {
      callOff(ride);
      offer(ride, latest.to);
    }),
    cancel: onOpenRide(ride => {
      answer(ride.poster, pickPost(ride), 'khách huỷ nhé');
      ride.isCancelled = true;
      endRound(ride);
      close(ride, 'called off');
    }),
    claim: onOpenRide(ride => {
      const post = pickPost(ride);
      answer(pickTaker(ride, post), post, chance.oneOf(['ok', 'em nhận ạ', 'nhận']));
      close(ride, 'taken');
    }),
    reopen() {
      const isOver = ({state, number, givenAtMs}: Ride) =>
        ['taken', 'called off'].includes(state) && number === undefined && givenAtMs === undefined;
      const ride = chance.oneOf(rides.filter(isOver));
      if (ride) offer(ride);
    },
  };
  return {
    rides,
    offerOf,
    acts,
    /** Whoever has found a driver goes on for some minutes at most. The post of a list does not tell for which ride. */
    hear(answered: string[]) {
      for (const id of answered) {
        const {ride, round} = offerOf.get(id) ?? {};
        if (ride && ride.number === undefined && round === ride.round)
          ride.givenAtMs ??= findAnswer(new Set([id]))?.sentAtMs ?? clock.now();
      }
      for (const ride of rides)
        if (ride.state === 'open' && (ride.givenAtMs ?? Infinity) < clock.now() - 8 * 60_000) close(ride, 'driven');
    },
    calledOffHis,
    /**
     * The driver's ride is off, and these posts came much later. Nobody can know that they were for the same customer, and
     * not for the next, who still waits.
     */
    isForNext(ride: Ride, postIds: string[], takenAtMs = Infinity) {
      const ownAtMs = answerOfDriver(ride)?.sentAtMs ?? takenAtMs; // Not every answer quotes a post.
      const sinceMs = ownAtMs + 9 * 60_000;
      const posts = postIds.flatMap(id => offerOf.get(id) ?? []);
      return calledOffHis(ride, 10, ownAtMs) && posts.every(({postedAtMs}) => postedAtMs >= sinceMs);
    },
  };
}

const writeHour = (minute: number) => formatMinuteHHMM(minute).replace(/^0/, '').replace(':', 'h');

function write({place, priceVnd, departureMinute, phone, customer}: Ride): string {
  const hour = departureMinute !== null && `đón ${writeHour(departureMinute)}`;
  return [`Nội Bài về ${place} ${priceVnd / 1000}k`, hour, phone, customer].filter(Boolean).join(' ');
}

/** Every other time without a phone number. */
function reword({place, priceVnd, departureMinute, customer, posts, phone: number}: Ride): string {
  const phone = posts.length % 4 === 1 && number;
  const hour = departureMinute !== null && `lúc ${writeHour(departureMinute)}`;
  return ['Em cần xe đón', customer, 'từ sân bay Nội Bài về', `${place},`, hour, `giá ${priceVnd / 1000}k`, phone]
    .filter(Boolean)
    .join(' ');
}

/** Takes every ride home from the airport. His phone shows the messenger's notifications, too. */
function createDriver(messenger: Messenger, phoneAheadMs: number, chance: Chance) {
  const {chats} = messenger;
  const session = chats.signIn();
  const answeredByNotification: string[] = [];
  const start = (memory?: ReturnType<typeof startTestApp>['memory']) =>
    startTestApp({
      memory,
      filters: [{...buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'}), autoAccept: true}],
      watched,
      delayMs: 1000,
      prepare({outside}) {
        outside.zaloClient = () =>
          new ZaloDirectClient(session, messenger.transport(), {selfListen: true, rateLimit: {jitterRangeMs: [0, 0]}});
        const sendReply = (id: string) => {
          answeredByNotification.push(id);
          return 'DIRECT_REPLY_SENT';
        };
        outside.nativeAdapter = {...outside.nativeAdapter, sendReply};
      },
    });
  let phone: ReturnType<typeof start> | undefined = start();

  chats.listen(news => {
    if (news.kind !== 'message' || news.message.from === DRIVER.id || news.message.recalls) return;
    const {id, from, to, content} = news.message;
    const groupName = chats.rooms.get(to)?.name ?? '';
    const notify = () =>
      phone?.phone.notifies({
        packageName: ZALO_PACKAGE,
        groupId: `nls_${groupName}`,
        groupName,
        senderName: chats.accounts.get(from)?.name ?? '',
        text: String(content),
        receivedAtMs: Date.now(),
        postTimeMs: Date.now(),
        canDirectReply: true,
        dedupeKey: id,
      });
    setTimeout(notify, chance.below(2000));
  });

  const rideHistory = () => phone?.app.saved.getState().rideHistory ?? [];

  /** What the driver has taken himself. */
  const taken = new Set<string>();
  const hasAnswered = (offer: string) =>
    chats.messages.some(({from, quote}) => {
      const quoted = chats.messages.find(({id}) => id === quote?.[FIELD.globalMessageId]);
      return from === DRIVER.id && quoted?.content === offer;
    });
  const pendingCards = () => {
    const {rides} = phone?.app ?? {};
    const isPending = ({id}: RideCard) => (rides?.cardStatuses().get(id) ?? 'PENDING') === 'PENDING';
    return rides?.state.getState().cards.filter(isPending) ?? [];
  };
  const onOpenCard = (act: (rides: App['rides'], card: RideCard) => void) => () => {
    const card = chance.oneOf(pendingCards().filter(({message}) => !hasAnswered(message.text)));
    if (phone && card) act(phone.app.rides, card);
  };

  return {
    rideHistory,
    openCards: () => pendingCards().filter(card => card.zaloQuoteRef && !isClosed(card)),
    taken,
    /** With a double tap, and at times a slip of the thumb after it. */
    takeRide: onOpenCard((rides, card) => {
      taken.add(card.message.text);
      for (let tap = 0; tap < 2; tap++) void rides.handleAcceptCard(card);
      if (chance.below(4) === 0) rides.handleDismissCard(card.id);
    }),
    dismissRide: onOpenCard((rides, card) => rides.handleDismissCard(card.id)),
    /** The ids of the offers. Where the driver has tapped himself, the app may try a second way. */
    answered() {
      const quoted = chats.messages.flatMap(({from, quote}) =>
        from === DRIVER.id && quote ? String(quote[FIELD.globalMessageId]) : [],
      );
      const latestPost = (ride: RideRecord) => {
        const ids = new Set(listPostIds(ride));
        const untilMs = (ride.sentAcceptAtMs ?? 0) - phoneAheadMs;
        return chats.messages.findLast(({id, sentAtMs}) => ids.has(id) && sentAtMs <= untilMs)?.id;
      };
      const onPage = rideHistory().flatMap(ride =>
        ride.replyMethod === 'ZALO_WEBVIEW' && !taken.has(ride.text) ? (latestPost(ride) ?? []) : [],
      );
      const isTaken = (offer: string) => taken.has(String(chats.messages.find(({id}) => id === offer)?.content));
      return [...quoted, ...answeredByNotification.filter(id => !isTaken(id)), ...onPage];
    },
    async restart() {
      await vi.advanceTimersByTimeAsync(3500); // An offer is written down when its answer has gone out.
      const {memory, stop} = phone ?? start();
      stop();
      phone = undefined;
      await vi.advanceTimersByTimeAsync(chance.below(2 * 60_000));
      phone = start(memory);
    },
  };
}
