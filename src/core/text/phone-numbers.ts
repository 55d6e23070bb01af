import {mobileDigits, toDialled} from '../../base/mobile-number';

/** The mobile numbers of a ride form as 0 and nine digits, each once, in text order. */
export const extractPhoneNumbers = (text: string): string[] => [...new Set(text.match(PHONES)?.map(toDialled))];

/** Blanks the phone numbers, so that nobody reads a price or a time in them; every offset stays. */
export const stripPhoneNumbers = (text: string) => text.replace(PHONES, phone => ' '.repeat(phone.length));

const GAP = '(?: | *[-.] *)?';
const UNITS = 'k|tr|trieu|cu|lit|km|h|g|gio|d|vnd|dong';

/** Tells first whether a number may begin here: to look behind is dear at every letter. */
const PHONES = new RegExp(
  `(?=[+08])(?<!\\d)(?:(?:\\+|(?<![a-z]))84${GAP}|0)${mobileDigits(GAP)}(?!\\d|(?:${UNITS})\\b)`,
  'g',
);
