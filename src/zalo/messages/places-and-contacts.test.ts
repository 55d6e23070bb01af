import {expect, test} from 'vitest';
import {FIELD, MESSAGE_TYPE} from '../wire/wire-names';
import {
  extractContactCardMetadata,
  extractLocationMetadata,
  formatContactCardFallbackText,
  formatLocationFallbackText,
} from './places-and-contacts';

const nested = (fields: Record<string, unknown>) => ({[FIELD.nestedParameters]: fields});

test.each([
  [
    {lat: '10.7769', lon: '106.7009'},
    {lat: 10.7769, lng: 106.7009},
  ],
  [
    {lat: 1, lng: 2, ...nested({lat: 90, [FIELD.thirdLongitude]: -180})},
    {lat: 90, lng: -180},
  ],
  [{lat: 90.0001, lng: 0}, undefined],
  [{lat: 0, lng: 0}, undefined],
  [
    {lat: 0, lng: 106},
    {lat: 0, lng: 106},
  ],
  [{lat: 10}, undefined],
  ['10, 106', undefined],
])('%j is the place %j', (content, place) => {
  expect(extractLocationMetadata('chat.location.new', content)).toEqual(place);
});

test.each([
  [{}, '📍 Vị trí: 10.50000, 106.70001'],
  [{[FIELD.title]: 'Chợ Lớn', [FIELD.description]: 'Quận 5'}, '📍 Vị trí: Chợ Lớn - Quận 5'],
  [{[FIELD.name]: 'Chợ Lớn', [FIELD.firstAddress]: 'Chợ Lớn, Quận 5'}, '📍 Vị trí: Chợ Lớn'],
  [nested({[FIELD.secondAddress]: 'Quận 5'}), '📍 Vị trí: Quận 5'],
])('a place with %j reads %j', (fields, text) => {
  const place = extractLocationMetadata('chat.location.new', {lat: 10.5, lng: 106.700012, ...fields});
  expect(place && formatLocationFallbackText(place)).toBe(text);
});

test.each([
  [{[FIELD.description]: '0901 234 567'}, {name: '0901 234 567', phone: '0901 234 567'}, '0901 234 567'],
  [{[FIELD.description]: 'Anh Ba', tel: 'máy lẻ 12'}, {name: 'Anh Ba', phone: 'máy lẻ 12'}, 'Anh Ba (máy lẻ 12)'],
  [nested({uid: '51200376400912100012'}), {name: '51200376400912100012', uid: '51200376400912100012'}, undefined],
  [{uid: 512}, undefined, undefined],
])('the contact card %j is %j', (content, card, shown) => {
  const read = extractContactCardMetadata(MESSAGE_TYPE.contactCard, content);
  expect(read).toEqual(card);
  if (read && shown) expect(formatContactCardFallbackText(read)).toBe(`👤 Danh thiếp: ${shown}`);
});

test('a recommendation is a contact card only when it stands for a person', () => {
  const card = (content: unknown) => extractContactCardMetadata(MESSAGE_TYPE.mixedCard, content);
  const link = {[FIELD.title]: 'Giá xăng hôm nay', [FIELD.action]: 'open.link'};
  expect([card(link), card({...link, [FIELD.action]: 'open.USER'}), card({...link, tel: '0901234567'})]).toEqual([
    undefined,
    {name: 'Giá xăng hôm nay'},
    {name: 'Giá xăng hôm nay', phone: '0901234567'},
  ]);
});
