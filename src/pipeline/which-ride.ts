import {formatMinuteHHMM} from '../base/figures';
import type {FilterMatch} from '../core/filters/judge-offer';
import {namePlace} from '../core/filters/labels';
import {findSpot} from '../core/places/more-names';
import type {TripSegment} from '../core/text/trip-segment';
import {detectGroupClaimMessage} from './group-replies';
import {extractRawPhraseForAlias} from './spoken-places';
import {formatSpokenDayVi} from './spoken-times';

/**
 * Below a list of rides the poster cannot know which one a mere "ok" takes: "ok 21h", or "ok Hà Đông" where two leave at
 * that hour, or "ok chủ nhật". Each phone in the group is to read it as an answer, as far as the driver's own words allow
 * that.
 */
export function sayWhichRide(answer: string, {segment, segmentIndex}: FilterMatch, rides: readonly TripSegment[]) {
  const others = rides.filter(({isNoiseOrTaken}, index) => index !== segmentIndex && !isNoiseOrTaken);
  if (others.length === 0) return answer;
  const {departureMinute: minute, departureDayMs} = segment;
  const ofDay = others.filter(other => other.departureDayMs === departureDayMs);
  const day = formatSpokenDayVi(departureDayMs) || 'hôm nay';
  const onDay = ofDay.length > 0 ? listOwnNames(segment, ofDay).map(name => `${name} ${day}`) : [day];
  const names = [...listOwnNames(segment, others), ...(ofDay.length < others.length ? onDay : [])];
  const isSaid = [...names, ...(minute === null ? [] : [formatMinuteHHMM(minute)])].some(name => answer.includes(name));
  if (isSaid) return answer; // By a template of the driver's.
  const answers = names.map(name => `${answer} ${name}`);
  return answers.find(detectGroupClaimMessage) ?? answers[0] ?? answer;
}

/** What only this ride has: its hour, or one of its places. */
function listOwnNames(ride: TripSegment, others: readonly TripSegment[]) {
  const {departureMinute: minute} = ride;
  const hour = minute !== null && others.every(other => other.departureMinute !== minute) && writeHour(minute);
  const othersPlaces = others.flatMap(namePlaces);
  const places = namePlaces(ride).filter(name => !othersPlaces.includes(name));
  return [hour, ...places].filter(name => typeof name === 'string');
}

/**
 * By the poster's names, where each phone knows them: it reads the answer without the ride. His own words come last, as
 * "Linh Đàm" and "Times City" are both Hoàng Mai.
 */
const namePlaces = ({originId, destId, originSpot = '', destSpot = '', rawSegment, locationHits}: TripSegment) => [
  findSpot(destSpot)?.name ?? sayPlace(destId),
  findSpot(originSpot)?.name ?? sayPlace(originId),
  ...locationHits.map(({matchedAlias}) => extractRawPhraseForAlias(rawSegment, matchedAlias)),
];

/** Nobody writes "Hoàng Mai / Giáp Bát". */
const sayPlace = (id: string | null) => namePlace(id)?.split(' / ')[0];

const writeHour = (minute: number) => formatMinuteHHMM(minute).replace(/^0/, '').replace(':', 'h').replace('h00', 'h');
