import {expect, test} from 'vitest';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

test('where more rides come than can be said, the driver hears the latest, and none that is long gone', async () => {
  const {app, zalo, phone} = startTestApp({filters: [noiBaiToCauGiay]});
  await pass(100);
  const heard: {ride: number; lateS: number}[] = [];
  for (let second = 0; second < 120; second++) {
    const ride = Math.floor(second / 2);
    if (second % 2 === 0 && ride < 30) {
      const text = `Nội Bài về Cầu Giấy ${301 + ride}k đón 14h 09${12345601 + ride}`;
      zalo.receives({msgId: `${ride}`, senderId: `${700 + ride}`, text});
    }
    await pass(1000);
    for (const text of phone.spoken.splice(0)) {
      const spoken = Number(/giá (\d+) nghìn/.exec(text)?.[1]) - 301;
      heard.push({ride: spoken, lateS: second - spoken * 2});
    }
  }
  expect(app.rides.state.getState().cards).toHaveLength(30);
  expect(heard.at(-1)?.ride).toBe(29);
  expect(heard.length).toBeGreaterThan(8);
  expect(heard.filter(({lateS}) => lateS > 20)).toEqual([]);
});
