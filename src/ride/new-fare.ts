import {readOffers} from '../core/text/read-offers';
import {foldWords} from '../core/text/ride-text';

/**
 * The offer as it holds once its poster has named another fare below it: "lên 250 luôn ai đi ib". Undefined: the
 * words say something else, or the post has several rides.
 */
export function withNewFare(offer: string, said: string): string | undefined {
  const fare = readFareAlone(said);
  const [ride, ...more] = readOffers(offer);
  if (!fare || more.length > 0) return undefined;
  const next = /k|tr/i.test(fare) ? fare : `${fare}k`;
  const texts = [...offer.matchAll(FARE)]
    .slice(0, 9) // Each is read anew.
    .map(({0: old, index}) => offer.slice(0, index) + next + offer.slice(index + old.length));
  return texts.find(text => {
    const [now] = readOffers(text);
    return now?.priceVnd && now.priceVnd !== ride?.priceVnd && now.departureMinute === ride?.departureMinute;
  });
}

/** "Giá 250k nhé ae" */
export function readFareAlone(said: string): string | undefined {
  const [fare, ...others] = said.match(FARE) ?? [];
  return fare && others.length === 0 && ONLY_FARE.test(foldWords(said.replace(fare, ' '))) ? fare : undefined;
}

const FARE = /\b(?:[1-9]\d{2,3}k?|\d{1,2}(?:[.,]\d)?tr\d*)\b/gi;
const ONLY_FARE =
  /^(?:(?:len|tang|gia|thanh|thoi|luon|het co|nhe|nha|a|ah|ae|anh|em|e|chi|c|bac|cac|ca|moi|nguoi|ai|xe|tai|nao|gan|di|chay|nhan|giup|duoc|dc|khong|ko|k|ib|inbox|nham|sua|lai)(?: |$))*$/;
