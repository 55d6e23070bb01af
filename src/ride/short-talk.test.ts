/*
 * Sorts short chat replies into cancel, confirm, claim or none and compares them with the kind
 * that each row expects for all its texts.
 */
import {expect, test} from 'vitest';
import {detectGroupCancelMessage, detectGroupClaimMessage, detectGroupConfirmMessage} from './short-talk';

/**
 * Confirm is asked before claim: "ok ib" passes both and would otherwise come out as 'claim'.
 * Cancel could stand anywhere, since the other two detectors reject cancellations themselves.
 */
const detect = (text: string) => {
  if (detectGroupCancelMessage(text)) return 'cancel';
  if (detectGroupConfirmMessage(text)) return 'confirm';
  return detectGroupClaimMessage(text) ? 'claim' : 'none';
};

test.each([
  ['claim', ['ok', 'Ok em', 'Nhận', '1', 'em nhận', 'chốt em', 'ok 7h', 'Oke 14h30 nhé', 'oke 5h rưỡi em nhận']],
  ['claim', ['ok bao xe', '@Anh Ba Taxi ok', '@Lan Điều Xe em chạy', '@Tuấn Huy ok', '@Ba huỷ em nhận']],
  ['confirm', ['ok ib', 'Ok inbox', 'okib', 'Đã chốt', 'chốt cho Tuấn nhé', '@Tuấn Nội Bài ok ib']],
  [
    'cancel',
    ['Hủy cuốc', 'Khách hủy', 'huỷ nhé', 'ok hủy', 'Huy', 'lịch huỷ ạ', '@all hủy cuốc', '@Mọi người khách huỷ'],
  ],
  ['cancel', ['@Tuấn Huy cuốc', '@Tuấn huỷ nhé']],
  [
    'none',
    ['ok 300k', 'ok 1tr2', 'ok 300.000', 'ok 7h 4 chỗ', 'ok bao xe 4 chỗ', 'Cần xe đi Nội Bài', 'nhận khách đi HN'],
  ],
  [
    'none',
    [
      'HN -> NB ok',
      'ok 0912345678',
      '@all ok',
      '@Tuấn Huy',
      '@Tin: ok',
      '@Lưu ý ok',
      '@Sân bay 7h ok',
      '',
      '@',
      'ok'.padEnd(53, ' em'),
    ],
  ],
  ['claim', ['ok e, xe chưa có khách', 'ok em, khách ra chưa']],
  ['none', [`@Lan ${'ok '.repeat(40)}`]],
])('a %s: %j', (kind, texts) => {
  expect(texts.map(text => [text, detect(text)])).toEqual(texts.map(text => [text, kind]));
});
