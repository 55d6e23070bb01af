import {expect, test} from 'vitest';
import {buildVisualRouteFilter} from './build-visual-route-filter';

test('two places make a whole filter', () => {
  expect(buildVisualRouteFilter({id: 'route_1', originId: 'noi_bai', destId: ' ha_noi '})).toEqual({
    id: 'route_1',
    name: 'Sân bay Nội Bài → Hà Nội',
    mode: 'visual',
    originIds: ['noi_bai'],
    destIds: ['ha_noi'],
    allowWaypoints: true,
    rejectKeywords: [],
    antiReverseEnabled: true,
    autoAccept: false,
    replyTemplate: 'Nhận ạ',
  });
});

test.each([
  [{originTerms: [' Phố cổ ', '']}, 'Phố cổ → mọi nơi'],
  [{destClusterIds: ['cluster-west-hn']}, 'mọi nơi → Tây Hà Nội'],
  [{originClusterIds: ['mine'], destId: 'nowhere'}, 'mine → nowhere'],
  [{}, 'Mọi cuốc xe'],
  [{name: '', destId: 'ha_noi'}, ''],
])('%o is named "%s"', (input, name) => {
  expect(buildVisualRouteFilter({id: 'route_1', ...input}).name).toBe(name);
});

test('what the driver chose stands against the defaults', () => {
  const chosen = {
    allowWaypoints: false,
    antiReverseEnabled: false,
    autoAccept: true,
    replyTemplate: '',
    minPriceVnd: 0,
  };
  expect(buildVisualRouteFilter({id: 'route_1', ...chosen})).toMatchObject(chosen);
});
