import {ADDRESS_WORDS, outsidePlaceNames} from '../places/address-words';
import {anyOf, endsWith, findAll, textBefore, wholeWord} from '../words';
import {DIMENSION, HIRED_SIZE, MEASURE, NO} from './vehicle-words';

export type ExcludedVehicle = '7seat' | 'vf5' | 'vfe34' | 'i10';
export type FuelType = 'gas' | 'ev';

/** The car sizes that an offer accepts, in seats, ascending. */
export function extractAcceptedVehicleSeatCounts(text: string): number[] {
  const offered = text.replace(OTHER_NUMBERS, phrase => ' '.repeat(phrase.length));
  if (!SIZE_SIGN.test(offered)) return [];
  const isNumberOfHouse = (at: number) => HOUSE.test(textBefore(offered, at, 18));
  const sizes = new Set<number>();
  for (const {index, 0: list} of findAll(SIZE_LISTS, offered)) {
    if (!isNumberOfHouse(index)) for (const size of list.match(/\d+/g) ?? []) sizes.add(Number(size));
  }
  for (const {index, 1: size, 2: isSurelySeats} of findAll(SIZES, offered)) {
    if (isSurelySeats || !isNumberOfHouse(index)) sizes.add(Number(size));
  }
  for (const form of [SHORTHANDS, SHARED_CARS]) {
    for (const [, size = ''] of findAll(form, offered)) sizes.add(SEATS_OF.get(size) ?? Number(size.replace('x', '')));
  }
  if (!sizes.size && LIMOUSINE.test(offered)) return [9];
  if (!sizes.size && MINIBUS.test(offered)) return [16];
  return [...sizes].sort((a, b) => a - b);
}

/** The smallest car that an offer accepts, in seats. */
export const extractVehicleSeatCount = (text: string): number | null =>
  extractAcceptedVehicleSeatCounts(text)[0] ?? null;

/** The car models that an offer refuses. */
export function extractExcludedVehicles(text: string): ExcludedVehicle[] {
  if (!REFUSAL_SIGN.test(text)) return [];
  const refused = REFUSALS.filter(([phrase]) => phrase.test(text)).map(([, vehicle]) => vehicle);
  for (const [list] of findAll(REFUSED_LISTS, text)) {
    for (const [model] of findAll(MODELS, list)) {
      refused.push(...MODEL_NAMES.filter(([name]) => name.test(model)).map(([, vehicle]) => vehicle));
    }
  }
  return [...new Set(refused)];
}

export function extractFuelTypePreferences(text: string): {
  requiredFuelType: FuelType | null;
  excludedFuelType: FuelType | null;
} {
  if (!FUEL.test(text)) return {requiredFuelType: null, excludedFuelType: null};
  const wanted = text.replace(REFUSED_FUELS, ' ');
  return {
    requiredFuelType: PETROL_CAR.test(wanted) ? 'gas' : ELECTRIC_CAR.test(wanted) ? 'ev' : null,
    excludedFuelType: NO_ELECTRIC_CAR.test(text) ? 'ev' : NO_PETROL_CAR.test(text) ? 'gas' : null,
  };
}

export const detectTruckOrPickup = (text: string): boolean => TRUCK.test(text);

/** "Ko ", "k ", "kc7", "kvf5", "ki10" */
const REFUSAL_SIGN = /\bk(?:(?:o|hong)? |[cvi])/;
const NO_SEVEN_SEATS = [
  'kcx?\\s*7',
  `${NO} (?:cuoi )?x7`,
  `${NO} cuoi (?:xe\\s*)?7(?:\\s*(?:cho|c))?`,
  `${NO} (?:lay|di|chay|nhan) (?:xe\\s*)?7\\s*(?:cho|c)`,
];
const VF5 = 'vf(?:34)?5';
const VFE34 = 'vf(?:345|\\s*e?34)';
const REFUSALS: readonly (readonly [RegExp, ExcludedVehicle])[] = [
  [wholeWord(...NO_SEVEN_SEATS), '7seat'],
  [wholeWord(`k${VF5}`, `${NO} (?:xe )?${VF5}`), 'vf5'],
  [wholeWord('kvfe34', 'kvf345', `${NO} (?:xe )?${VFE34}`), 'vfe34'],
  [wholeWord('ki10', `${NO} (?:xe )?i10`), 'i10'],
];

const MODEL = `(?:x7|i10|${VF5}|${VFE34})\\b`;
const NO_MODELS = `${NO} (?:(?:cuoi|xe) )?(?:va )?${MODEL}(?:[\\s,/]+(?:va )?${MODEL})+`;
const REFUSED_LISTS = new RegExp(`\\b${anyOf([NO_MODELS])}`, 'g');
const MODELS = new RegExp(MODEL, 'g');
/** "vf345" is both. */
const MODEL_NAMES: readonly (readonly [RegExp, ExcludedVehicle])[] = [
  [/x7/, '7seat'],
  [new RegExp(VF5), 'vf5'],
  [new RegExp(VFE34), 'vfe34'],
  [/i10/, 'i10'],
];
/** A smaller car will do. */
const WISHES = ['uu tien (?:xe )?\\d+ *(?:cho|c)?', '\\d+ *(?:cho|c) (?:thi |la )?(?:uu tien|cang tot)'];
/** Refused cars and wishes, and the days and districts that look like the first of several sizes: "thu 7, 16 cho". */
const OTHER_NUMBERS = new RegExp(
  wholeWord(...NO_SEVEN_SEATS, ...WISHES, NO_MODELS, 'thu [2-7]', '(?:ngay|thang|quan|phuong) \\d+(?=\\s*,)'),
  'g',
);

/** "7c", "x7", "xe 7", "ghep 7", "limo", "solati": stands in each size that is told, in whatever way. */
const SIZE_SIGN = /[\dxeplr](?:(?<=\d) *c|(?<=[xep]) *\d|imo|ati|ansit)/;

const SIZE = '(?:4|5|7|9|11|16|24|29|35|45)';
const OR = '(?: *[-/,] *| +(?:hoac|hay|den|toi|or) +(?:xe +)?)';
const JOINED_SIZE = `\\b${SIZE}(?: *(?:cho(?: +ngoi)?|c))?${OR}`;
/** "4-7 cho". A list begins where no size is joined before it: else each of its sizes would be tried as a beginning. */
const SIZE_LISTS = new RegExp(`\\b(?!\\D)(?<!${JOINED_SIZE})(?:${JOINED_SIZE})+${SIZE} *(?:cho|c)\\b`, 'g');
const SIZES = new RegExp(`\\b(?!\\D)(${SIZE}) *(?:(cho +ngoi)|cho|c)\\b`, 'g');
/** Behind such a word "7 cho" is a market ("chợ"). */
const HOUSE = endsWith(outsidePlaceNames(...ADDRESS_WORDS));

/** "Xe 16", but not "xe 29 tết", "xe 16/1", "ko xe 16", and "khách đi xe 45 về tới Mỹ Đình". */
const BARE_SIZE = `(?:[4-7]|(?:16|29|35|45)(?<!\\b(?:di|xuong|lay|ben|${NO}) xe *..)(?![/.-]\\d| tet))\\b`;
/** "bx7", "xe 7", "x7" */
const SHORTHANDS = new RegExp(
  `\\b(?=[bx])(?<!${DIMENSION})(?:(?:bx|bao +xe) *(?=${HIRED_SIZE}\\b)|xe *(?=${BARE_SIZE})|(?=x${BARE_SIZE}))(x?\\d+)\\b(?!${MEASURE})`,
  'g',
);
const SHARED_CARS = /\bghep *(?:xe *)?(7|9|16)\b(?! *(?:[khgpm]\b|khach|nguoi|ghe|gio|ph|km|kg|tr|cu))/g;
/** Shorthands that count the seats otherwise: "x4" leaves out the driver's. */
const SEATS_OF = new Map([
  ['3', 4],
  ['6', 7],
  ['x4', 5],
  ['x6', 7],
]);
const LIMOUSINE = wholeWord('limousine', 'limo');
const MINIBUS = wholeWord('solati', '(?:xe|ford) transit'); // "Khách transit" changes planes.

const FUEL = wholeWord('xe (?:dien|xang)');
const NO_CAR = `${NO} (?:(?:lay|di|chay|nhan) )?xe`;
const NO_ELECTRIC_CAR = wholeWord(`${NO_CAR} dien`);
const NO_PETROL_CAR = wholeWord(`${NO_CAR} xang`);
const REFUSED_FUELS = new RegExp(`\\b${anyOf([`${NO_CAR} (?:dien|xang)`])}\\b`, 'g');
const ELECTRIC_CAR = wholeWord('xe dien');
const PETROL_CAR = wholeWord('xe xang');

const TRUCK = wholeWord('xe tai', 'ban tai');
