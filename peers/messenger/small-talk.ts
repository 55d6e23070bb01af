import type {Chance} from '../chance';
import {DRIVER, type Message} from './chats';
import {messages as evening} from './group-messages.json';
import type {Messenger} from './messenger';
import {asides, claims, offers, replies} from './small-talk.json';

const KINDS: ReadonlySet<string> = new Set(['question', 'chatter', 'traffic', 'advert', 'empty-car', 'parcel']);
/** Nobody begins with "ok e". */
const REMARKS = evening.filter(({kind, text}) => KINDS.has(kind) && !/^ok\b/i.test(text)).map(({text}) => text);

/** What people say in a group beside the driver's ride: they give away others, ask and chat, and many an answer is "ok". */
export function startSmallTalk({post, read}: Messenger, chance: Chance, to: string, people: readonly string[]) {
  const wait = (from: number, until: number) =>
    new Promise(resolve => setTimeout(resolve, from * 1000 + chance.below((until - from) * 1000)));
  const isLikely = (share: number) => chance.next() < share;
  const sayOk = () => (isLikely(0.5) ? 'ok' : chance.oneOf(['ok a', 'ok em', 'dạ ok', 'ok bác']));
  /** At times the driver himself. */
  const somebody = (but?: string) => chance.oneOf([...people, DRIVER.id].filter(id => id !== but));

  /** What everybody may answer. */
  const asks = new Set<string>();
  const isAsk = ({id, text = ''}: {id: string; text?: string}) => asks.has(id) || text.includes('lấy SĐT');
  function ask(from: string, text: string): Message {
    const message = post({from, to, text});
    asks.add(message.id);
    return message;
  }
  /**
   * Where somebody has asked something else meanwhile, people quote what they mean, and half of them where anything else
   * was said. What comes while they type they do not see.
   */
  async function answer(from: string, id: string, text: string) {
    const since = read(to).slice(read(to).findIndex(message => message.id === id) + 1);
    const isQuoted = since.some(isAsk) || isLikely(since.length > 0 ? 0.5 : 0.2);
    await wait(0, 3);
    return {...post({from, to, text, ...(isQuoted && {quote: id})}), isQuoted};
  }
  const reply = (from: string, {id}: Message, text: string, quotes: number) =>
    post({from, to, text, ...(isLikely(quotes) && {quote: id})});

  async function giveRide() {
    const poster = somebody();
    const taker = somebody(poster);
    const offer = ask(poster, chance.oneOf(offers));
    await wait(3, 60);
    const claim = await answer(taker, offer.id, isLikely(0.3) ? sayOk() : chance.oneOf([...claims, ...asides]));
    await wait(3, 60);
    const given = reply(poster, claim, isLikely(0.2) ? sayOk() : chance.oneOf(replies), 0.5);
    await wait(3, 60);
    if (isLikely(0.6)) reply(taker, given, sayOk(), 0.2);
  }

  async function chat() {
    const first = somebody();
    const second = somebody(first);
    const remark = ask(first, chance.oneOf(REMARKS));
    await wait(3, 60);
    const said = await answer(second, remark.id, isLikely(0.5) ? sayOk() : chance.oneOf(REMARKS));
    await wait(3, 60);
    if (isLikely(0.4)) reply(first, said, sayOk(), 0.3);
  }

  /** Many say a mere "ok" to a remark for a minute or two, whatever was written meanwhile. */
  async function agree() {
    const first = somebody();
    ask(first, chance.oneOf(REMARKS));
    await wait(3, 120);
    post({from: somebody(first), to, text: sayOk()});
  }

  /** So many seconds pass at most until the next talk begins. */
  async function talk(pauseS: number) {
    for (;;) {
      await wait(5, pauseS);
      void chance.oneOf([giveRide, chat, agree])();
    }
  }
  return {talk, answer};
}
