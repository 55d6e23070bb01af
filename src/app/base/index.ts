/*
 * Builds the services that features share. `life` and `saved` come first because others are built
 * on them. Nothing is started here: `saved` and `online` have a `start` of their own.
 */
import type {Outside} from '../outside';
import {createDevice} from './device';
import {createLife} from './life';
import {createOnline} from './online';
import {createSaved} from './saved';
import {createServer} from './server';

/** What every feature may use. */
export type Base = ReturnType<typeof createBase>;

export function createBase(outside: Outside) {
  const life = createLife();
  const saved = createSaved(outside, life);
  return {
    outside,
    life,
    saved,
    online: createOnline(outside, life),
    server: createServer(saved),
    device: createDevice(outside),
  };
}
