/*
 * Holds two judgements to examples: the reason why a post is no open offer, and whether it offers
 * an empty car. The first table normalizes each post and passes the typed form along, since
 * accents can decide. The second gives text without accents and nothing else.
 */
import {expect, test} from 'vitest';
import {detectEmptyCarPost, detectNoiseOrTaken} from './noise';
import {normalizeRideText} from './ride-text';

// "đủ khách" is a full car and "du khách" a tourist. Without accents the words around decide: "xe
// 16c du khach roi" is taken, "don doan du khach" is not.
test.each([
  ['Cuốc 7h đã nhận rồi ae ơi', 'ALREADY_TAKEN'],
  ['Cuốc 7h đã nhận chưa em?', null],
  ['NB - HN 250k có ai nhận ko', null],
  ['Xe Tuấn đủ khách', 'ALREADY_TAKEN'],
  ['xe 16c du khach roi', 'ALREADY_TAKEN'],
  ['Đón đoàn du khách Nội Bài 7h', null],
  ['don doan du khach noi bai 7h', null],
  ['Khách báo hủy', 'CANCELLED'],
  ['Tuyển tài xế bằng B2', 'SPAM_OR_CHATTER'],
  ['ae vào san cho ngay, nhớ báo ktlyg', 'SPAM_OR_CHATTER'],
  ['Tải app https://play.google.com/store/apps/x', 'SPAM_OR_CHATTER'],
  ['Bán Xpander 2021, 520tr', 'SPAM_OR_CHATTER'],
  ['Đón 120 Triệu Việt Vương', null],
  ['Cầu Tân Đệ có csgt', 'TRAFFIC_OR_ALERT'],
  ['công an kiểm tra ở Đông Anh', 'TRAFFIC_OR_ALERT'],
  ['đón khách làm việc ở công an tỉnh về HN 900k', null],
  ['Còn trống 2 ghế HP lên HN', 'EMPTY_CAR_POST'],
  ['toi', null],
  ['', null],
])('of %j the words say %j', (post, reason) =>
  expect(detectNoiseOrTaken(normalizeRideText(post), post)).toEqual({isNoise: reason !== null, reason}),
);

// "trong" is empty in "xe trong ngay mai" but within in "bao xe trong ngay".
test.each([
  ['xe 7 cho trong tu my dinh', true],
  ['xe quay dau ve hp', true],
  ['xe trong ngay mai ve hp', true],
  ['can xe trong di hp', false],
  ['toi chay khong ve hp', true],
  ['ai co cuoc hu em', true],
  ['bac nao co khach', true],
  ['hn - hp can khach ghep', true],
  ['don o can khach san', false],
  ['em co khach hn - hp, ai nhan alo em', false],
  ['ai co xe 7 cho hn - hp', false],
  ['bao xe trong ngay di ninh binh', false],
])('%j offers an empty car: %j', (text, isOne) => expect(detectEmptyCarPost(text)).toBe(isOne));
