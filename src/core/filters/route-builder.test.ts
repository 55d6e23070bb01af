/*
 * Walks through the route builder as the driver would: two taps that save a filter, turning it
 * round, deleting a cluster, searching places, setting hours and the offer of a way back. Most
 * cases start from `home`, a filter from Hà Nội to Nội Bài, and use the default dictionary.
 */
import {expect, test} from 'vitest';
import {buildVisualRouteFilter} from './build-visual-route-filter';
import {
  buildDefaultCustomTimeWindow,
  buildReverseReturnSuggestion,
  createInitialRouteBuilderState,
  searchLocations,
  stripDeletedClusterFromFilter,
  swapRouteFilterDirection,
  tapOpenRouteBuilder,
  tapSelectDestChipAndSave,
  tapSelectOriginChip,
} from './route-builder';
import type {RouteFilter} from './route-filter';

const home = buildVisualRouteFilter({id: 'home', originId: 'ha_noi', destId: 'noi_bai'});

test('two taps save a filter, the newest first; the second alone saves none', () => {
  const open = tapOpenRouteBuilder(createInitialRouteBuilderState([home]));
  // `toBe` asks for the same object: without an origin the tap changes nothing, not even the
  // screen.
  expect(tapSelectDestChipAndSave(open, 'hai_phong')).toBe(open);

  const saved = tapSelectDestChipAndSave(tapSelectOriginChip(open, 'noi_bai'), 'hai_phong');
  expect(saved).toMatchObject({
    screen: 'FILTERS_LIST',
    selectedOriginId: 'noi_bai',
    savedFilters: [{originIds: ['noi_bai'], destIds: ['hai_phong'], autoAccept: false}, home],
  });
  // The 2 at the end is the one filter saved before plus one; the digits in front of it come from
  // the clock, so only their form is checked.
  expect(saved.savedFilters[0]?.id).toMatch(/^route_noi_bai_hai_phong_\d+_2$/);
});

test('turning a filter round takes everything that names its ends along', () => {
  // The destination has a typed term and a cluster but no id. Turned round, the name therefore
  // starts with the general "Điểm đón" and not with "Yên Phong".
  const there = buildVisualRouteFilter({
    id: 'there',
    originId: 'noi_bai',
    destTerms: ['Yên Phong'],
    destClusterIds: ['mine'],
  });
  const back = swapRouteFilterDirection(there);
  expect(back).toEqual({
    ...buildVisualRouteFilter({id: 'there', destId: 'noi_bai', originTerms: ['Yên Phong'], originClusterIds: ['mine']}),
    name: 'Điểm đón → Sân bay Nội Bài',
  });
});

// `rest` replaces fields of a filter whose only end is the cluster "gone". Losing an end disarms
// it even if its words keep it usable, as in the last row; the blank pattern in the row before
// counts as no words.
test.each<[string, Partial<RouteFilter>, {armed: boolean; disabled: boolean}]>([
  ['its only origin', {destIds: ['ha_noi']}, {armed: false, disabled: false}],
  ['one of two origins', {originClusterIds: ['gone', 'kept']}, {armed: true, disabled: false}],
  ['its origin beside a typed one', {originTerms: ['Yên Phong']}, {armed: true, disabled: false}],
  ['all that it had', {wildcardPattern: ' '}, {armed: false, disabled: true}],
  ['all but its words', {wildcardPattern: 'sân bay'}, {armed: false, disabled: false}],
])('a filter that loses %s with a cluster', (_, rest, {armed, disabled}) => {
  const filter = {
    ...buildVisualRouteFilter({id: 'f', name: 'Về quê', originClusterIds: ['gone'], autoAccept: true}),
    ...rest,
  };
  const result = stripDeletedClusterFromFilter(filter, 'gone');
  expect(result).toMatchObject({
    filter: {autoAccept: armed},
    disarmedAutoAccept: !armed,
    shouldDisableFilter: disabled,
  });
  // Searching the whole JSON also finds the deleted id in a field that the test doesn't name.
  expect(JSON.stringify(result.filter)).not.toContain('gone');
});

test.each([
  ['', 'noi_bai'],
  [' SÂN BAY nội bài ', 'noi_bai'],
  ['hai_ph', 'hai_phong'],
])('"%s" finds %s first', (query, id) => {
  expect(searchLocations(query)[0]?.id).toBe(id);
});

// 23:50 is minute 1430; 120 more make 1550, which wraps to 110, or 01:50 on the next day.
test.each([
  [8, 1, 8 * 60 + 1, 10 * 60 + 1],
  [23, 50, 23 * 60 + 50, 60 + 50],
])('hours that are set at %i:%i are the next two', (hour, minute, startMinute, endMinute) => {
  expect(buildDefaultCustomTimeWindow(new Date(2025, 0, 1, hour, minute))).toEqual({startMinute, endMinute});
});

/**
 * The ride went from noi_bai to ha_noi, so `home` is just its way back. The origin's name is left
 * empty and has to come from the dictionary.
 */
const suggestWayBack = (savedFilters: RouteFilter[], disabledIds?: string[]) =>
  buildReverseReturnSuggestion('noi_bai', 'ha_noi', '', 'Phố cổ', savedFilters, disabledIds);

test('after a ride the way back is offered: the filter that is switched off, else a new one', () => {
  const label = 'Bật canh chiều về Phố cổ → Sân bay Nội Bài';
  const existing = {mode: 'ENABLE_EXISTING', existingFilterId: 'home', label};
  // A filter can be off by its id in the list or by its own `enabled` flag; both must lead to the
  // same suggestion.
  expect(suggestWayBack([home], ['home'])).toEqual(existing);
  expect(suggestWayBack([{...home, enabled: false}])).toEqual(existing);
  // Turned round, `home` watches the direction of the ride itself, which is no way back, so a
  // draft is made.
  expect(suggestWayBack([swapRouteFilterDirection(home)])).toMatchObject({
    mode: 'CREATE_NEW',
    draftFilter: {name: 'Phố cổ → Sân bay Nội Bài', originIds: ['ha_noi'], destIds: ['noi_bai']},
    label,
  });
});

test('no way back is offered that is watched already or leads nowhere', () => {
  // The first filter is off, but its twin watches the same route, so there is nothing left to
  // switch on.
  expect(suggestWayBack([{...home, id: 'off'}, home], ['off'])).toBeNull();
  // This filter has typed terms and no ids; they must be read as places before the routes are
  // compared.
  expect(
    suggestWayBack([{...home, originIds: [], destIds: [], originTerms: ['HN'], destTerms: ['Nội Bài']}]),
  ).toBeNull();
  expect(buildReverseReturnSuggestion('ha_noi', ' ha_noi', '', '', [])).toBeNull();
});
