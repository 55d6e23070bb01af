/*
 * Drives a simulated car to Nội Bài on a clock that only the test moves, while a listener in the
 * page notes the GPS fixes the app is given. The journey is then checked from both sides: what the
 * screen shows, and how far apart the noted fixes lie.
 */
import type {Locator} from 'playwright-core';
import {expect, test} from 'vitest';
import {computeHaversineMeters} from '../src/core/geo/nearby-zones';
import type {Fix} from '../web/drive';
import type {PhoneState} from '../web/panel-state';
import {DESK, phone} from './phone';

const open = phone();
/**
 * Months count from zero: this is 2 March 2026, 01:00 UTC, or 08:00 in Vietnam.
 */
const START = Date.UTC(2026, 2, 2, 1);

test('the car is at Nội Bài within half an hour of its own time, and the app hears of every second of its road', async () => {
  const page = await open('peer/zalo/chat', DESK); // Where no car drives yet.
  await page.clock.install({time: START});
  await page.clock.pauseAt(START + 1000);
  await page.goto(new URL('/?phone&drive=noi-bai&pace=120&at=12:00', page.url()).href);
  const fixes = await page.evaluateHandle(() => {
    const heard: Fix[] = [];
    addEventListener('phone', event => {
      const {fix, isGpsRunning} = (event as CustomEvent<PhoneState>).detail;
      // Compared by identity, so the same fix sent again with another change of state is noted
      // once.
      if (fix && isGpsRunning && fix !== heard.at(-1)) heard.push(fix);
    });
    return heard;
  });
  await page.frameLocator('iframe').getByRole('button', {name: 'startGps'}).click();
  const road = page.getByRole('region', {name: 'Đường đi'});
  /** A minute of the road at a time, so that the car passes nothing before the test has looked. */
  const driveUntil = (seen: Locator) =>
    expect
      .poll(async () => {
        await page.clock.runFor(500);
        return seen.count();
      })
      .toBeGreaterThan(0);
  await driveUntil(road.getByRole('listitem').filter({hasText: 'Biển giới hạn tốc độ 80'}));
  // Exact, because "0 km/h" is also a part of "80 km/h".
  await driveUntil(road.getByText('0 km/h', {exact: true}));
  expect(await page.getByRole('time').first().innerText()).toMatch(/^12:[012]\d/);

  // The handle points at the living array in the page, so it is read only now that the car stands
  // still.
  const [first, ...later] = await fixes.jsonValue();
  expect(later.length).toBeGreaterThan(300);
  expect(later.at(-1)).toMatchObject({lat: 21.215, lng: 105.803});
  let [before, longestM] = [first, 0];
  for (const fix of later) {
    if (before) longestM = Math.max(longestM, computeHaversineMeters(before.lat, before.lng, fix.lat, fix.lng));
    before = fix;
  }
  expect(longestM).toBeLessThan(50);
});
