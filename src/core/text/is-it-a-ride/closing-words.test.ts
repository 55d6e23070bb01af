/*
 * Runs whole posts through saysGone, which gets the normalized text to search and the raw post
 * beside it, because only the raw one still has the accents that tell "huỷ", cancelled, from the
 * name Huy.
 */
import {expect, test} from 'vitest';
import {normalizeRideText} from '../ride-text';
import {saysGone} from './gone';

// The closing words may stand at the end, at the start or in brackets. At the end they need a
// sign, a fare, an hour or a place before them: in "250k có xe" the fare is enough.
test.each([
  'NB - HN 250k xong rồi',
  'hn hp 250k chot r',
  'NB - Cầu Giấy chốt rồi, cảm ơn ae',
  'Cuốc NB về Hà Đông hết rồi ạ',
  'NB về Hà Đông 15h hết nhé',
  'NB - HN 7h 2 khách, cuốc này xong rồi nha mọi người',
  'NB - HN (hết) 250k',
  'NB - HN 250k - có xe',
  'NB - HN 250k có xe',
  'NB - HN 250k, em tìm được xe rồi',
  'NB - HN 250k, khách có người chở, em chốt xe rồi nhé',
  'NB - HN 250k huỷ',
  'NB - HN 250k ❌❌',
  'NB - HN 250k ok xong nhé ae',
  'Đã chốt 7h NB - HN 250k',
  'Xong cuốc NB - HN 250k',
  '✅ chốt rồi ạ: Mỹ Đình - Hạ Long 1tr',
  'out Thanh Xuân - NB 4h30 220k',
  '❌ Hết: Nội Bài về Cầu Giấy 20h',
  'NB - HN 20h em giao rồi',
  'NB - HN 250k, có lái rồi nhé',
  'NB - HN 250k, em giao xong',
  'NB - HN 250k xe đủ r nha',
])('closed: %s', post => expect(saysGone(normalizeRideText(post), post)).toBe(true));

// Near misses that must stay open: the same words said of a customer, a fare or a condition. After
// "giá", 800k no longer counts as the fare before a closing word, so "giá 800k chốt rồi" settles
// the price only, and a bare "chốt" closes nothing.
test.each([
  'HN - HP 900k, khách khám xong rồi',
  'HN - HP 900k khách chốt rồi',
  'HN - HP 19h 800k, giá chốt rồi',
  'HN - HP 19h, giá 800k chốt rồi',
  'HN - HP 800k chốt',
  'HN - HP 800k bao hết',
  'HN - HP 800k (trả hết)',
  'HN - HP 800k, ai có xe',
  'HN - HP 800k, Huy nhé',
  'HN - HP 800k, không huỷ',
  'HN - HP 800k không ghép ❌',
  'Xong việc, Hà Nội về HP 800k',
  'Đã chốt giá 800k HN - HP',
  'Hết đêm nay HN - HP 300k',
  'chốt rồi báo em HN - HP 300k',
  'HN - HP 7h xe đủ 7 chỗ 800k',
])('open: %s', post => expect(saysGone(normalizeRideText(post), post)).toBe(false));
