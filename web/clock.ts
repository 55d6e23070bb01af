import {readPace, scene} from './scene';

export const pace = readPace();

const [RealDate, later, every] = [Date, window.setTimeout, window.setInterval];
const openedAt = RealDate.now();

/** When the phone was switched on, by its own time. */
export const startedAtMs = readStart();

export const now = () => Math.round(startedAtMs + (RealDate.now() - openedAt) * pace);

window.Date = class extends RealDate {
  constructor(...parts: []) {
    if (parts.length > 0) super(...parts);
    else super(now());
  }
  static override now = now;
} as DateConstructor;

type Timer = (call: TimerHandler, ms?: number, ...rest: unknown[]) => number;
const fast =
  (run: Timer): Timer =>
  (call, ms = 0, ...rest) =>
    run(call, ms / pace, ...rest);
window.setTimeout = fast(later) as typeof later;
window.setInterval = fast(every) as typeof every;

function readStart(): number {
  const [hour, minute] = (scene().get('at') ?? '').split(':').map(Number);
  return hour === undefined || minute === undefined ? openedAt : new RealDate(openedAt).setHours(hour, minute, 0, 0);
}
