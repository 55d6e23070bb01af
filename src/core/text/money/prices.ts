import {lastFew, remember} from '../../../base/remember';
import {stripPhoneNumbers} from '../people-and-cars/phone-numbers';
import type {LocationHit} from '../places/location-hits';
import {anyOf, beginsWith, endsWithSpaced, notAfter, notBefore, textBefore} from '../words';
import {blankCommissions} from './commission';
import {extractFareTokensFromCleaned, type FareToken} from './fare-tokens';
import {THOUSAND} from './price-forms';

export interface PriceExtraction {
  /** In dong. */
  priceVnd: number | null;
  /** Every fare of the offer, in text order. */
  allPricesVnd: number[];
}

/** The fares of a ride form, and the one that the offer pays: that of the whole car, else the one stated most surely. */
export function extractAllPricesVnd(text: string, locationHits?: readonly LocationHit[]): PriceExtraction {
  const searched = stripPhoneNumbers(text);
  const blank = (fees: RegExp) => searched.replace(fees, fee => ' '.repeat(fee.length));
  const texts = new Set([searched, blank(FEES), blank(FEES_AND_TRANSFERS)]); // Mostly they are the same.
  return [...texts]
    .map(one => readFares(one, locationHits))
    .reduce((best, fare) => ((fare.priceVnd ?? 0) >= (best.priceVnd ?? 0) ? fare : best)); // "Khách ck 800k, phụ thu 50k"
}

/** "250 phí 30k", "900 ck 100": what the driver hands on to the poster. Of "khách ck 300, phí 30k" the first is the fare. */
const amountsOf = (words: string) =>
  new RegExp(`\\b(?:${words})(?: [a-z]+){0,2} *[:=-]? *\\d{1,3}(?: *${THOUSAND})?\\b(?! *%|[.,]\\d)`, 'g');
const FEE = `${notAfter('cuoc|bao|phu', 'phi')}${notBefore('truong')}`;
const FEES = amountsOf(FEE);
const FEES_AND_TRANSFERS = amountsOf(`${FEE}|ck`);

function readFares(text: string, locationHits?: readonly LocationHit[]): PriceExtraction {
  const {blanked, locKept} = blankCommissions(text, locationHits);
  const fares = findFares(blanked, locationHits);
  if (fares.length || blanked === locKept) return choosePrice(blanked, fares);
  return choosePrice(locKept, findFares(locKept, locationHits));
}

export const extractPriceVnd = (text: string) => readPrices(text).priceVnd;

/** The splitter asks for the fare of one line again and again. */
const readPrices = remember(lastFew<string, PriceExtraction>(), text => extractAllPricesVnd(text));

/** How well a ride pays for its length. */
export function classifyPricePerKmTier(pricePerKmVnd: number | null): 'LOW' | 'MEDIUM' | 'HIGH' | null {
  if (pricePerKmVnd === null || !Number.isFinite(pricePerKmVnd) || pricePerKmVnd < 0) return null;
  if (pricePerKmVnd < 7000) return 'LOW';
  return pricePerKmVnd < 10_000 ? 'MEDIUM' : 'HIGH';
}

const findFares = (text: string, locationHits?: readonly LocationHit[]) =>
  extractFareTokensFromCleaned(text, locationHits && (() => locationHits)).sort((a, b) => a.start - b.start);

function choosePrice(text: string, fares: FareToken[]): PriceExtraction {
  const isRaised = ({end}: FareToken, i: number) => RAISED.test(text.slice(end, fares[i + 1]?.start ?? end));
  const isWhole = (fare: FareToken, i: number) =>
    !PART_BEFORE.test(textBefore(text, fare.start, 16)) && !isRaised(fare, i);
  const wholes = fares.length > 1 ? fares.filter(isWhole) : fares;
  const surest = Math.min(...wholes.map(({tier}) => tier));
  const price =
    fares.find(({start}, i) => CHARTER_BEFORE.test(text.slice(Math.max(start - 32, fares[i - 1]?.end ?? 0), start))) ??
    fares.find(({end}, i) =>
      CHARTER_AFTER.test(text.slice(end, Math.min(end + 20, fares[i + 1]?.start ?? end + 20))),
    ) ??
    wholes.find(({tier}) => tier === surest) ??
    fares[0];
  return {priceVnd: price?.value ?? null, allPricesVnd: fares.map(({value}) => value)};
}

/** "Cọc 200k", "phụ thu 50k": beside another amount no fare. */
const PART_BEFORE = endsWithSpaced('(?:coc|bu|phu thu)(?: truoc)? *:?');
/** Stands between the old fare and the new one: "200k lên 230k". */
const RAISED = /^ *(?:len|(?:tang|nang)(?: len)?) *$/;
const WHOLE_CAR = ['bao tron', 'bao chuyen', 'tron goi', 'nguyen xe', 'ca xe'];
const CHARTER_AFTER = beginsWith('bao xe', ...WHOLE_CAR);
const CHARTER_BEFORE = new RegExp(
  `\\b${anyOf(['(?:bao xe|bx)(?:\\s*(?:[345679]|16))?', 'bao', 'x[456]', ...WHOLE_CAR])}\\b` +
    '(?: *\\b(?:\\d{1,2} *(?:cho|c)|limo|limousine|gia)\\b)* *[:=-]? *$',
);
