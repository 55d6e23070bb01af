/*
 * Small rules without state of their own, which tell how a message or ride is to be treated: how
 * urgently it is spoken, whether it calls the driver, which seat limits his car sets and by what
 * key a ride is known again. The results depend on the arguments and constants alone, so callers
 * must pass in current settings.
 */
import {finite} from '../base/guards';
import type {FilterEvaluationContext, FilterMatch} from '../core/filters/judge-offer';
import {foldWords, stripVietnameseDiacritics} from '../core/text/ride-text';
import type {TripSegment} from '../core/text/trip-segment';
import {DEFAULT_URGENT_PRICE_VND} from '../store/display-settings';
import type {DriverProfile} from '../store/driver-settings';

/** An urgent ride interrupts what is being spoken. */
type RideTtsPriority = 'URGENT' | 'ROUTINE';

export function classifyRideTtsPriority(ride: {
  isMention?: boolean | undefined;
  isVipGroup?: boolean | undefined;
  priceVnd?: number | null | undefined;
  urgentPriceVnd?: number | null | undefined;
}): RideTtsPriority {
  const urgentPrice = finite(ride.urgentPriceVnd) ?? 0;
  // A ride without a price counts as 0 and is never dear by itself. With a limit of 400,000 a ride
  // for 499,000 is urgent; with none set, the default decides.
  const isDear = (finite(ride.priceVnd) ?? 0) >= (urgentPrice > 0 ? urgentPrice : DEFAULT_URGENT_PRICE_VND);
  return ride.isMention || ride.isVipGroup || isDear ? 'URGENT' : 'ROUTINE';
}

/** Aliases match inside words too. */
export function detectDriverMention(text: string, aliases: readonly string[] = []): boolean {
  // A blank alias must go: every text includes the empty string, so each message would seem to
  // name the driver.
  const names = aliases.map(alias => stripVietnameseDiacritics(alias).trim()).filter(name => name !== '');
  return holdsAny(text, ['nhac den ban', ...EVERYBODY, ...names]);
}

export const hasAtAllMentionText = (text: string): boolean => holdsAny(text, EVERYBODY);

const EVERYBODY = ['@all', '@moi nguoi'];

/**
 * Folds only the text. The phrases must come without accents and in lower case, or they never
 * match.
 */
function holdsAny(text: string, foldedPhrases: readonly string[]): boolean {
  const folded = stripVietnameseDiacritics(text);
  return foldedPhrases.some(phrase => folded.includes(phrase));
}

/** Rides for four and for five passengers suit the same cars. */
export function resolveDriverSeatConstraints(
  profile: Pick<DriverProfile, 'vehicleSeats'> | null | undefined,
): Pick<FilterEvaluationContext, 'allowedVehicleSeats' | 'maxVehicleSeats'> {
  const seats = profile?.vehicleSeats ?? 0;
  // Without a known seat count no limit is set, so the car rules out no ride.
  if (seats <= 0) return {};
  return seats === 4 || seats === 5 ? {allowedVehicleSeats: [4, 5], maxVehicleSeats: 5} : {maxVehicleSeats: seats};
}

/** The same for every post of one ride, in whatever words and group; never empty. */
export function buildRideActionFingerprint(
  segment: Pick<
    TripSegment,
    'originId' | 'destId' | 'departureMinute' | 'isImmediate' | 'priceVnd' | 'phoneNumbers' | 'normalizedText'
  >,
  match: Pick<FilterMatch, 'matchedFreeTextOrigin' | 'matchedFreeTextDest'>,
  text: string,
): string {
  const origin = (segment.originId || match.matchedFreeTextOrigin || '').trim().toLowerCase();
  const dest = (segment.destId || match.matchedFreeTextDest || '').trim().toLowerCase();
  // Midnight is minute 0 and must stay a time, hence ?? and not ||.
  const time = segment.departureMinute ?? (segment.isImmediate ? 'now' : '');
  const price = segment.priceVnd ?? '';
  const digits = segment.phoneNumbers[0]?.replace(/\D/g, '') ?? '';
  // Fewer than nine digits are not taken for a phone number, and only the first number counts.
  const phone = digits.length >= 9 ? `ph:${digits}|` : '';
  // Where folding leaves nothing, as with "👍", the raw text stands in.
  const words = `txt:${foldWords(segment.normalizedText || text).slice(0, 80) || text.trim().slice(0, 80)}`;
  if (!origin && !dest) return phone + words;
  // An hour or a price replaces the words, so that rewording keeps the key. A route alone would
  // join different rides, so there the words stay.
  return `${phone}route:${origin}->${dest}|${time === '' && price === '' ? words : `t:${time}|p:${price}`}`;
}
