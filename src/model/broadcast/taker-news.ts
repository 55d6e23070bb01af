import {withoutUndefined} from '../../base/without-undefined';
import {readRides} from '../../core/text/read-offers';
import {nameRideEnds, sayRide} from '../../ride/ride-ends';
import {type BroadcastSession, hasSeveralCustomers, isExactBroadcastOkReply, type Taker} from './broadcast-session';
import {takes} from './claim-words';

// How the driver hears of those who want his ride.

/** What the driver hears of a taker, what he has to do, and the words that he reads. */
export function describeCall({ride, isUnclear, claimer: {text}}: Taker) {
  const isOk = isExactBroadcastOkReply(text);
  if (!isUnclear && !hasSeveralCustomers(ride) && takes(text))
    return [`nhận cuốc${sayPost(ride)}`, 'bạn giao', isOk ? undefined : text] as const;
  return isOk ? (['chưa rõ nhận cuốc nào', 'bạn hỏi lại'] as const) : describeWords(text);
}

export const describeWords = (text: string) =>
  [`nhắn “${text.replace(/^(.{60}).+/s, '$1…')}”`, 'bạn trả lời', text] as const;

/** What the taker of a ride is to hear of it from the driver. */
export const describeNews = ({ride, given}: Taker, news = 'đã bị huỷ') =>
  [`chưa biết cuốc${sayPost(ride, given?.offers[0])} ${news}`, 'bạn báo'] as const;

/** For a sentence about the ride, as the driver may have several out. */
export function sayPost({originalText, startedAtMs: receivedAtMs}: BroadcastSession, text = originalText): string {
  const [ride] = readRides(text, receivedAtMs);
  if (!ride) return '';
  const {origin, dest} = nameRideEnds({segment: ride, filterId: '', filterName: ''});
  return sayRide(withoutUndefined({...ride, text, receivedAtMs, originName: origin, destName: dest}));
}
