import {formatMinuteHHMM} from '../base/figures';
import type {FilterMatch} from '../core/filters/judge-offer';
import {namePlace} from '../core/filters/labels';
import {findNamedRides} from '../core/named-ride';
import {findSpot} from '../core/places/more-names';
import type {TripSegment} from '../core/text/trip-segment';
import {detectGroupClaimMessage} from './short-talk';
import {extractRawPhraseForAlias} from './spoken-places';
import {formatSpokenDayVi} from './spoken-times';

/**
 * Below a list of rides the poster cannot know which one a mere "ok" takes: "ok 21h", or "ok Hà Đông" where two leave at
 * that hour, or "ok chủ nhật". Each phone in the group is to read it as an answer, as far as the driver's own words allow
 * that.
 */
export function sayWhichRide(answer: string, {segment, segmentIndex}: FilterMatch, rides: readonly TripSegment[]) {
  const open = rides.filter(({isNoiseOrTaken}, index) => index === segmentIndex || !isNoiseOrTaken);
  if (open.length < 2) return answer;
  const day = formatSpokenDayVi(segment.departureDayMs) || 'hôm nay';
  const others = open.filter(ride => ride !== rides[segmentIndex]);
  /** Of a way there and back, "ok Hà Nội" may be either ride. */
  const listNames = (besides: readonly TripSegment[]) => {
    const shared = besides.flatMap(namePlaces);
    return [...writeHour(segment), ...namePlaces(segment).filter(name => !shared.includes(name))];
  };
  const ofDay = others.filter(({departureDayMs}) => departureDayMs === segment.departureDayMs);
  const names = [...listNames(others), day, ...listNames(ofDay).map(name => `${name} ${day}`)];
  const answers = names.map(name => `${answer} ${name}`);
  const isClear = (text: string) => {
    const named = findNamedRides(text, open);
    return named.length === 1 && named[0] === rides[segmentIndex];
  };
  if (isClear(answer)) return answer; // By a template of the driver's.
  return answers.find(text => detectGroupClaimMessage(text) && isClear(text)) ?? answers.find(isClear) ?? answer;
}

/**
 * By the poster's names, where each phone knows them: it reads the answer without the ride. The poster's other words come last,
 * as "Linh Đàm" and "Times City" are both Hoàng Mai.
 */
const namePlaces = ({originId, destId, originSpot = '', destSpot = '', rawSegment, locationHits}: TripSegment) =>
  [
    findSpot(destSpot)?.name ?? sayPlace(destId),
    findSpot(originSpot)?.name ?? sayPlace(originId),
    ...locationHits.map(({matchedAlias}) => extractRawPhraseForAlias(rawSegment, matchedAlias)),
  ].filter(name => typeof name === 'string');

/** Nobody writes "Hoàng Mai / Giáp Bát". */
const sayPlace = (id: string | null) => namePlace(id)?.split(' / ')[0];

const writeHour = ({departureMinute: minute}: TripSegment) =>
  minute === null ? [] : [formatMinuteHHMM(minute).replace(/^0/, '').replace(':', 'h').replace('h00', 'h')];
