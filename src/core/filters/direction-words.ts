import {anyOf, beginsWith, endsWithSpaced} from '../text/words';

/** The place named after the cue is where the ride goes. */
export const CUE_TO = 'to';
/** The place named after the cue is where the ride starts. */
export const CUE_FROM = 'from';
/** "di": the words around it tell the direction. */
export const CUE_GO = 'go';
export const CUE_NONE = 'none';

/** What a word tells about the direction of a ride, and where it tells nothing. */
export interface CueRule {
  role: typeof CUE_TO | typeof CUE_FROM | typeof CUE_GO;
  notAfter: ReadonlySet<string>;
  /** Tried on the next two words. */
  notBefore: RegExp | undefined;
  /** Tried on the text before the word. */
  notBehind?: RegExp;
  /** Behind this word the two are a cue, whatever follows. */
  pairedWith?: string;
  onlyPaired?: true;
}

const words = (list: string) => list.split(' ').filter(word => word !== '');

const cue = (role: CueRule['role'], notAfter = '', notBefore = '', ...phrases: string[]): CueRule => ({
  role,
  notAfter: new Set(words(notAfter)),
  notBefore: notBefore === '' ? undefined : beginsWith(...words(notBefore), ...phrases),
});

/** Behind a number: "tu 3 cho" names no place. */
const UNIT = anyOf(words('h g gio p k tr cu lit xi km cho c ghe ngay phut trieu nghin ngan vnd nguoi tieng'));
const TIME = '\\d+(?:[hg]\\d*)? luc tam chu nay mai khoang';
const CLOCK_TIME = '\\d{1,2} *[hg:] *\\d{0,2}';

/** Without accents many words look alike: "đón" and "đơn", "từ" and "tư", "về" and "vé", "tới", "tối" and "tôi". */
export const CUE_RULES: ReadonlyMap<string, CueRule> = new Map([
  ['->', cue(CUE_TO)],
  ['-', cue(CUE_TO)],
  ['don', {...cue(CUE_FROM, 'len huy chot', 'vi le khach hang gian dep'), pairedWith: 'diem'}],
  ['phat', {...cue(CUE_FROM), pairedWith: 'xuat', onlyPaired: true}],
  [
    'tu',
    cue(
      CUE_FROM,
      'vo',
      'do lai van toi dem gio nay luc sang chieu truoc choi \\d+(?:h|g|k|tr|km|c|p)\\d*',
      `\\d+ ${UNIT}`,
    ),
  ],
  ['tra', {...cue(CUE_TO, 'uong dieu', 'loi phi gia gop sau tien khach cuoc'), pairedWith: 'diem'}],
  ['ve', cue(CUE_TO, 'bao mua dat ban phi so tien', 'tau bot', 'may bay', 'cau pha')],
  ['ra', cue(CUE_TO, 'xay tao tim bo chia', 'vao doi sao vien')],
  [
    'toi',
    {
      ...cue(CUE_TO, 'cua cho voi', `thu qua hom can di co luon ${TIME}`),
      notBehind: endsWithSpaced(CLOCK_TIME, 'buoi', 'chieu', 'hom', 'dem'),
    },
  ],
  ['den', cue(CUE_TO, 'cho mac ao', 'do \\d+(?:h|g|k|tr)\\d*', `\\d+ ${UNIT}`)],
  ['len', cue(CUE_TO, '', 'xe don gia lich duong')],
  ['xuong', cue(CUE_TO, 'vua moi dap giam', 'xe')],
  ['vao', cue(CUE_TO, '', 'luc tam toi dem khoang ngay sang chieu \\d+[hg]\\d*')],
  [
    'sang',
    {
      ...cue(CUE_TO, '', `som thu hom ${TIME}`),
      notBehind: endsWithSpaced(CLOCK_TIME, 'buoi', 'tu', 'hom', 'qua', 'mai', 'nay'),
    },
  ],
  [
    'di',
    cue(
      CUE_GO,
      'ko k khong chua',
      'gap lai som du dc nua ko k dau ngay luon khong chua cung chung duoc roi nhanh muon tiep vang kem',
      'khu hoi',
      '(?:2|hai|1|mot) chieu',
    ),
  ],
]);

/** Joined by a hyphen they are one word, not two places. */
export const HYPHENATED_WORDS: ReadonlySet<string> = new Set([
  'wi fi',
  'in box',
  'co op',
  'check in',
  'check out',
  'pick up',
  'drop off',
  'non stop',
  'on line',
  'ship cod',
]);

/** Words of a ride post that name no place. */
export const FILLER_WORDS: ReadonlySet<string> = new Set(
  words(
    'can tim co xe keo don bao di gap hom nay mai toi dem luc tam em e anh a chi c bac ad ai ae moi cho ghe nho hoi ' +
      'nhe nha ko k dc gia phi thu net ib alo lh he sdt dt ban gui mot hai ba bon nam o tai tu tra ve ra vao len den ' +
      'khu som sau lai dau het con va hay la thi ma voi cua cac do 4c 5c 7c 16c goi ke ' +
      'xuat phat diem sang xuong khoang chieu ngay khong luon tien khach ' +
      'huy chot hang truoc chia cung chung duoc roi nhanh muon tiep ' +
      'nguoi tieng cuoc ghep chuyen nhan lay chay them dang giup nao nhieu oi ok xin free',
  ),
);
