import {mobileDigits, toDialled} from '../../../base/mobile-number';
import {lastOnly, remember} from '../../../base/remember';

/** The mobile numbers of a ride form as 0 and nine digits, each once, in text order. */
export const extractPhoneNumbers = (text: string): string[] => [...new Set(text.match(PHONES)?.map(toDialled))];

/** Blanks the phone numbers, so that nobody reads a price or a time in them; every offset stays. */
export const stripPhoneNumbers = remember(lastOnly<string, string>(), text =>
  text.replace(PHONES, phone => ' '.repeat(phone.length)),
);

const GAP = '(?: | *[-.] *)?';
const UNITS = 'k|tr|trieu|cu|lit|km|h|g|gio|d|vnd|dong';

/** Looks behind only where a number may begin: that is dear at every letter. */
const PHONES = new RegExp(
  `[08+](?<!\\d.)(?:(?<=0)|(?:(?<=(?<![a-z])8)|(?<=\\+)8)4${GAP})${mobileDigits(GAP)}(?!\\d|(?:${UNITS})\\b)`,
  'g',
);
