import {lastOnly, remember} from '../../../base/remember';
import {type Replacements, replaceTyped} from '../spelling/typed-accents';
import {anyOf, typedWord, wholeWord} from '../words';
import {extractShortKPassengerCount} from './passengers';
import {detectVePassengerToken} from './tickets-and-seats';
import {DIMENSION, HIRED_SIZE, MEASURE, NO, SIZED_BX} from './vehicle-words';

/** The whole car is hired. */
export function detectCharter(text: string, rawText?: string): boolean {
  const offered = removeNegatedCharter(replaceTyped(text, rawText, NEWS));
  return HIRE.test(offered) || hasBareBxCharter(offered);
}

/** A "bx" without a size that means "bao xe" (hire), not "bến xe" (bus station). */
export const hasBareBxCharter = (text: string): boolean => BARE_BX.test(text);

/** The passengers share the car with others. */
export function detectSharedSeat(text: string, rawText?: string): boolean {
  const offered = removeNegatedCharter(replaceTyped(text, rawText, NEWS).replace(REFUSED_SHARING, ' '));
  if (SHARED.test(offered)) return true;
  if (detectCharter(offered)) return false;
  const passengers = extractShortKPassengerCount(offered);
  return passengers === 1 || passengers === 2 || FEW_SEATS.test(offered) || detectVePassengerToken(offered, rawText);
}

/** Each refused hire ("ko bao xe") becomes one space. */
export const removeNegatedCharter = remember(lastOnly<string, string>(), text => text.replace(REFUSED_HIRE, ' '));

const REFUSED_HIRE = new RegExp(
  `\\b${NO} +(?:(?:bao +xe|bx)(?: *${HIRED_SIZE})?|x[456]|bao +tron|tron +goi|nguyen +xe)\\b`,
  'g',
);
const REFUSED_SHARING = new RegExp(`\\b${NO} +ghep\\b`, 'g');

/** To hire is "bao". "Báo 4 chỗ" tells the others, and Gia Bảo has a car. */
const NEWS: Replacements = [[typedWord('b[áả]o', 'giu'), 'tin', 'bao']];

/** "Bao 800k", "bao 5c". Two seats are no car, and Lao Bảo is a town. */
const BAO = 'bao(?<!(?:lao|vinh) bao)(?= (?:[1-9]\\d0k?|(?:[4579]|16) ?c(?:ho)?)\\b| \\d ?tr)';
const HIRE = wholeWord(
  ...[`bao xe${HIRED_SIZE}?`, 'bao tron', 'tron goi', 'nguyen xe', BAO],
  SIZED_BX,
  `x[456](?<!(?:${DIMENSION}|\\b(?:${NO}|ghep|hop|thung|kien)\\s+)x\\d)(?!${MEASURE})`,
);

const BEFORE_STATION = 'don tra tai o cong gan truoc sau tu ve den toi ra vao sang qua xuong len di cach'.split(' ');
const STATION = [
  ...['my dinh', 'giap bat', 'nuoc ngam', 'yen nghia', 'gia lam', 'son tay', 'thai binh', 'tien hai', 'niem nghia'],
  ...['cau rao', 'vinh niem', 'thuong ly', 'lac long', 'mien dong', 'mien tay', 'an suong', 'nga tu ga', 'cho lon'],
  ...['bai chay', 'ha long', 'quang ninh', 'hai phong', 'nam dinh', 'ninh binh', 'hai duong', 'bac ninh', 'bac giang'],
  ...['thai nguyen', 'lang son', 'lao cai', 'vinh', 'thanh hoa', 'hung yen', 'phu ly', 'viet tri', 'phu tho'],
  ...['hoa binh', 'da nang', 'can tho', 'trung tam', 'khach', 'tinh', 'cu', 'moi', 'phia nam', 'phia bac'],
  ...['phia dong', 'phia tay', 'huyen', 'thi tran'],
];
const BARE_BX = new RegExp(`\\bbx\\b(?<!\\b${anyOf(BEFORE_STATION)} +bx)(?! *(?:${HIRED_SIZE}|${anyOf(STATION)})\\b)`);

const SHARED = wholeWord(
  ...['ghep', 'tien chuyen', 'di chung', 'share xe', 'chia xe', 'ke xe', 'me bong con', 'tang bo'],
);
const FEW_SEATS = /\b1 +ghe\b|\b[1-4](?<![.,].) *eg\b/;
