import {extractLocationHits, type LocationHit} from '../places/location-hits';
import {endsWithSpaced, findAll, textBefore} from '../words';
import {MILLION, THOUSAND} from './price-forms';

/** The first commission that the offer names, in dong. */
export function extractCommissionVnd(text: string, locationHits?: readonly LocationHit[]): number | null {
  const first = findCommissions(text, COMMISSION, locationHits).find(([, , , number]) => Number(number) > 0);
  return first ? Number(first[3]) * 1000 : null;
}

/**
 * The text with its commissions overwritten by spaces. In `locKept` those called "loc" still stand: such an amount can be
 * all that an offer says about money.
 */
export function blankCommissions(text: string, locationHits?: readonly LocationHit[]) {
  const commissions = findCommissions(text, WRITTEN_OUT_COMMISSION, locationHits);
  return {
    blanked: blank(text, commissions),
    locKept: blank(
      text,
      commissions.filter(([, word]) => word !== 'loc'),
    ),
  };
}

/** The "loc" at this offset ends a place name, as in "xuan loc", and is no commission. */
export const isLocPlaceNameBefore = (text: string, locStart: number) => LOC_PLACE.test(textBefore(text, locStart, 20));

const LOC_PLACE = endsWithSpaced(
  ...'my phu vinh hau can xuan an tan thach gia tam van hai hoang kim ngoc thanh binh son dien cau cho'.split(' '),
  ...['kcn', 'xa', 'huyen', 'phuong', 'tt', 'thi tran'],
);

/** Word, sign, number and unit. A share ("10%") and an amount in millions are no commission. */
const commission = (group: string, units: string) =>
  new RegExp(
    `\\b(loc|phe|cat(?: +phe)?|hoa +hong|hh)\\b *(?:([:=-]) *)?(\\d{1,3})${group}(?: *(${units}))?\\b` +
      `(?!(?:[.,]\\d+)? *(?:%|${MILLION}(?![a-z])))`,
    'g',
  );
const COMMISSION = commission('', THOUSAND);
const WRITTEN_OUT_COMMISSION = commission('(?:[.,]\\d{3})?', `${THOUSAND}|d|vnd`);

function findCommissions(text: string, form: RegExp, locationHits?: readonly LocationHit[]): RegExpExecArray[] {
  const phrases = findAll(form, text);
  if (!phrases.length) return phrases;
  const places = locationHits ?? extractLocationHits(text);
  let place = 0; // Phrases and places both stand in text order.
  return phrases.filter(({index, 1: word = '', 2: sign, 3: number, 4: unit}) => {
    while ((places[place]?.endIndex ?? text.length) <= index) place++;
    if ((places[place]?.startIndex ?? text.length) < index + word.length) return false;
    if (word === 'loc') return !isLocPlaceNameBefore(text, index);
    return word !== 'hh' || isCommissionOfHh(Number(number), sign, unit);
  });
}

/** "hh" also names a place and numbers its buildings. */
function isCommissionOfHh(number: number, sign: string | undefined, unit: string | undefined): boolean {
  if (sign === '-' && !unit) return false;
  return number >= 10 && (number < 150 || sign === ':' || sign === '=');
}

function blank(text: string, phrases: RegExpExecArray[]): string {
  let blanked = '';
  for (const {index, 0: phrase} of phrases) {
    blanked += text.slice(blanked.length, index) + ' '.repeat(phrase.length);
  }
  return blanked + text.slice(blanked.length);
}
