import {foldWords} from '../core/text/ride-text';
import {detectGroupRefusal} from './group-replies';
import {saysOnly} from './own-words';

// What a poster answers to a driver who has asked for his ride.

const DRIVER = '(?:em|e|anh|a|bac|chu|ban)';
const POLITE = `(?:ok|vay|the|thoi|${DRIVER}|chi|c|nhe|nha|nghen|luon|giup|ho|di)`;

/** "Em đi nhé" and "ưu tiên em" give him the ride as "ok" does. */
const CHOOSES = saysOnly(
  [
    `${DRIVER} (?:di|chay|nhan|lay|don)`,
    '(?:di|chay|nhan|lay) di',
    `(?:giao|chot|nhuong|uu tien|de) (?:cho )?${DRIVER}`,
    'duoc|dc',
  ],
  POLITE,
);
/** "@Tuấn ib chị", "ib chị số xe" */
const INVITES = /^(?:ib|inbox)\b/;

export const choosesDriver = (text: string): boolean => {
  const words = foldWords(text);
  return INVITES.test(words) || CHOOSES.test(words);
};

/** "Ok em, có xe rồi nhé cả nhà": he agrees with the driver, and then tells the others. */
export const agreesBeforeAll = (text: string): boolean => AGREES_BEFORE_ALL.test(foldWords(text));

const AGREES_BEFORE_ALL = new RegExp(
  `^(?:(?:ok|oke|okie|chot) ${DRIVER}|${DRIVER} (?:nhe|di|chay))\\b(?!.*\\b(?:sau|truoc|kia|khac)\\b)` +
    '.*\\b(?:ca nha|ae|anh em|moi nguoi|cac (?:anh|bac|ban))\\b',
);

/**
 * "Ok em, cuốc sau nhé" comforts a driver who comes too late, and "ok em" after his "có cuốc nữa báo em nhé" promises him
 * another ride: the one that he has asked for stays with whoever has it.
 */
export function comfortsDriver(text: string, asked: string): boolean {
  const wanted = foldWords(asked);
  return (
    detectGroupRefusal(text) || ANOTHER_RIDE.test(foldWords(text)) || ANOTHER_RIDE.test(wanted) || AGREES.test(wanted)
  );
}

const ANOTHER_RIDE = /\b(?:(?:cuoc|chuyen|keo) (?:khac|nua|sau)|(?:lan|hom|bua|dip) (?:khac|sau))\b/;
/** He has been told already: "vâng chị". */
const AGREES = /^(?:da|vang|tiec)(?: (?:a|ah|chi|c|anh|em|e|qua|the|nhi))*$/;
