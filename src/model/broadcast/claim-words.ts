import {findDescribedRides} from '../../core/named-ride';
import {readOffers, readWords} from '../../core/text/read-offers';
import {foldTalk} from '../../core/text/talk';
import {takesRide} from '../../ride/ride-talk';
import {type BroadcastSession, isExactBroadcastOkReply} from './broadcast-session';

// What words alone tell of a ride that the driver passes on, whoever says them.

/** Whether somebody takes a ride in whatever words, as "dạ ok anh". */
export const takes = (text: string): boolean => isExactBroadcastOkReply(text) || takesRide(text.replace(POLITE, ''));
const POLITE = /^\s*(?:dạ|da|vâng|vang)[\s.,]+/i;

/** "Ok a", "dạ ok bác": with nothing behind it that takes a ride or names one, it may answer whatever was said last. */
export const saysMereYes = (text: string): boolean =>
  takes(text) && !takesRide(text.replace(YES, '')) && !namesWay(readWords(text));
const YES = /^(?:[\s.,!(]*(?:dạ|da|vâng|vang|[o0]k(?:e|ay|ie?)?)(?![\p{L}\d]))+/iu;

/** "Ok chị", "dạ vâng ạ": there is nothing in it to read. */
export const saysOnlyOk = (text: string): boolean => YES.test(text) && !foldTalk(text.replace(YES, '')).includes(' ');

type Way = Pick<ReturnType<typeof readWords>, 'originId' | 'destId' | 'departureMinute'>;
const namesWay = ({originId, destId, departureMinute}: Way) => (originId ?? destId ?? departureMinute) !== null;

/** "350k em" offers no ride. */
export const offersRide = (text: string): boolean => readOffers(text).some(namesWay);

/** "Em nhận cuốc Linh Đàm" */
export const namesRide = (text: string, {originalText}: BroadcastSession): boolean =>
  namesWay(readWords(text)) && findDescribedRides(text, readOffers(originalText), Date.now()).length > 0;

/** Most words name none at all. */
export const namesOther = (text: string, ride: BroadcastSession): boolean =>
  namesWay(readWords(text)) && !namesRide(text, ride);
