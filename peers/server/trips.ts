/*
 * Makes up rides and sends them to listeners as JSON frames. `join` gives each listener its own
 * chain of timers on the clock and keeps the function that ends it in `listeners`. `push`,
 * `suffer` and `reset` work through that same map, while `admits` draws on a count of refusals
 * that `suffer` raises.
 */
import {randomInt, randomUUID} from 'node:crypto';
import type {Clock} from '../clock';
import {JUNK_FRAMES, type SocketFault} from './faults';

/** A ride that somebody offers on the exchange. */
export interface Trip {
  id: string;
  createdAtMs: number;
  groupId: string;
  groupName: string;
  senderName: string;
  text: string;
}

/** A phone that listens. */
interface Listener {
  hear(frame: string): void;
  /** The line breaks. */
  drop(): void;
}

export type Exchange = ReturnType<typeof createExchange>;

/** The server's own exchange: whoever listens hears a new ride every half minute or so. */
export function createExchange(clock: Clock) {
  const listeners = new Map<Listener, () => void>();
  let refusals = 0;

  const makeTrip = (): Trip => {
    const now = clock.now();
    // `randomInt` leaves out its upper bound, so pickup is 20 to 90 minutes ahead. At 10:00 with
    // 65 minutes drawn, the text says 11h05.
    const pickup = new Date(now + randomInt(20, 91) * 60_000);
    const time = `${pickup.getHours()}h${String(pickup.getMinutes()).padStart(2, '0')}`;
    const phone = `0900000${randomInt(100, 1000)}`;
    return {
      id: randomUUID(),
      createdAtMs: now,
      groupId: 'san-pelmor',
      groupName: 'Sàn Bắn Cuốc Pelmor',
      senderName: pick(SENDERS),
      text: pick(OFFERS).replace('{giờ}', time).replace('{sđt}', phone),
    };
  };

  return {
    /** Gives a function that leaves. */
    join(listener: Listener): () => void {
      let cancel = () => {};
      const playOn = (ms: number) => {
        // Each timer sets the next, and `cancel` is overwritten every time, so `leave` stops the
        // one now waiting and not the first.
        cancel = clock.after(ms, () => {
          listener.hear(tell(makeTrip()));
          playOn(randomInt(20_000, 45_001));
        });
      };
      playOn(3000);
      const leave = () => {
        cancel();
        listeners.delete(listener);
      };
      listeners.set(listener, leave);
      return leave;
    },
    /** What is left out is made up. */
    push(trip: Partial<Trip> = {}): void {
      const frame = tell({...makeTrip(), ...trip});
      for (const listener of listeners.keys()) listener.hear(frame);
    },
    /** To be asked before each socket. */
    admits(): boolean {
      if (refusals === 0) return true;
      // After `suffer('refused', 2)` two sockets are turned away and the third gets in.
      refusals--;
      return false;
    },
    suffer(fault: SocketFault, times = 1): void {
      if (fault === 'refused') refusals += times;
      else
        for (const [listener, leave] of [...listeners]) {
          // Junk leaves the listener joined. Any other fault here ends its rides, but only
          // `dropped` tells it so; otherwise the line just falls silent.
          if (fault === 'junk') for (const frame of JUNK_FRAMES) listener.hear(frame);
          else leave();
          if (fault === 'dropped') listener.drop();
        }
    },
    /** Whoever listened may come back at once. */
    reset(): void {
      // Cleared before the drop, or a listener that comes straight back could still be refused.
      refusals = 0;
      // Relies on `this`, so `reset` must be called on the exchange itself, unlike `push`, which
      // can be handed on alone.
      this.suffer('dropped');
    },
  };
}

const tell = (trip: Trip) => JSON.stringify({event: 'trip.created', trip});
const pick = (texts: readonly string[]) => texts[randomInt(texts.length)] ?? '';

const SENDERS = ['Hùng Nội Bài', 'Lan Điều Xe', 'Tuấn Hải Phòng', 'Sàn Ghép 24h', 'Chị Thảo'];

const OFFERS = [
  'Nội Bài về Cầu Giấy 350k đón {giờ} {sđt}',
  'Cầu Giấy đi Nội Bài {giờ} 250k xe 5 chỗ lh {sđt}',
  'hn - hp 2k ghép 250/k {giờ} {sđt}',
  'Bao xe Hà Nội - Hải Phòng 1tr đón {giờ} tại Hoàn Kiếm {sđt}',
  'Hải Phòng về Hà Nội 1 khách {giờ} 300k ib',
  'Hải Dương đi Nội Bài 700k {giờ} xe 7 chỗ {sđt}',
  'Phố Nối - Long Biên 300k {giờ} đón tại cổng KCN',
  'Nội Bài về Đông Anh 200k {giờ} khách đã hạ cánh {sđt}',
  'thái bình lên hn 2 khách {giờ} 500k {sđt}',
  'Hà Nội về Nam Định 600k bao xe {giờ}',
  'Phủ Lý lên Nội Bài {giờ} 650k {sđt}',
  'Gia Lâm đi Hải Dương {giờ} 400k đủ khách',
];
