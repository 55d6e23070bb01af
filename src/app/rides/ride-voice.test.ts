import {expect, test, vi} from 'vitest';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

const MS_PER_LETTER = 80;

/** Has the offers posted, each at its second, and gives those that the driver hears to their fares, in that order. */
async function hearOffers(offers: readonly {atS: number; fareK: number}[]) {
  const {app, zalo, phone} = startTestApp({filters: [noiBaiToCauGiay]});
  await pass(100);
  const startMs = Date.now();
  let said: {text: string; startMs: number; endMs: number}[] = [];
  vi.spyOn(phone.outside.ttsAdapter, 'speak').mockImplementation((text, _rate, _gainDb, queueMode) => {
    const now = Date.now();
    if (queueMode !== 1) said = said.filter(({endMs}) => endMs <= now);
    const beginMs = Math.max(now, said.at(-1)?.endMs ?? 0);
    const one = {text, startMs: beginMs, endMs: beginMs + text.length * MS_PER_LETTER};
    said.push(one);
    setTimeout(() => said.includes(one) && phone.hasSpoken(), one.endMs - now);
    return true;
  });
  for (let second = 0; second < 120; second++) {
    for (const {fareK} of offers.filter(({atS}) => Math.floor(atS) === second)) {
      const text = `Nội Bài về Cầu Giấy ${fareK}k đón 14h 09${12345000 + fareK}`;
      zalo.receives({msgId: `${fareK}`, senderId: `7${fareK}`, text});
    }
    await pass(1000);
  }
  expect(app.rides.state.getState().cards).toHaveLength(offers.length);
  return said.map(({text, startMs: beginMs}) => {
    const fareK = Number(/giá (\d+) nghìn/.exec(text)?.[1]);
    const atS = offers.find(offer => offer.fareK === fareK)?.atS ?? Number.NaN;
    return {fareK, lateS: Math.round((beginMs - startMs) / 1000 - atS)};
  });
}

test('where more rides come than can be said, the driver hears the latest soon, and none that is long gone', async () => {
  const heard = await hearOffers(Array.from({length: 30}, (_, ride) => ({atS: ride * 2, fareK: 301 + ride})));
  expect(heard.find(({fareK}) => fareK === 330)?.lateS).toBeLessThan(8);
  expect(heard.length).toBeGreaterThan(8);
  expect(heard.filter(({lateS}) => lateS > 20)).toEqual([]);
});

test('of eight dear rides in ten seconds the driver hears five to their fares, the latest soon', async () => {
  const heard = await hearOffers(Array.from({length: 8}, (_, ride) => ({atS: ride * 1.25, fareK: 501 + ride})));
  expect(heard[0]).toEqual({fareK: 501, lateS: 0});
  expect(heard.find(({fareK}) => fareK === 508)?.lateS).toBeLessThan(8);
  expect(heard).toHaveLength(5);
});

test('a dear ride cuts off any other, and those that have waited are read behind it', async () => {
  const fares = [301, 302, 501, 303, 502];
  const heard = await hearOffers(fares.map((fareK, atS) => ({fareK, atS})));
  expect(heard.map(({fareK}) => fareK)).toEqual([501, 502, 303, 302]);
});
