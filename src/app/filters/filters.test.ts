/*
 * Checks the stored filters and what hangs on them: the quota of rides taken automatically, the
 * limit of fifty, switching off and deleting, and the suggestion to watch for a ride back. The
 * tests call the app's filters directly, without the editor, and then read the saved state and the
 * toasts. The filter they start from has the id airport, under which its count, its reserved
 * places and its disabled mark are kept.
 */
import {expect, test} from 'vitest';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import {parseTripSegment} from '../../core/text/parse-trip-segment';
import {noiBaiToCauGiay, startTestApp} from '../testing/start-test-app';

const auto = {...noiBaiToCauGiay, autoAccept: true, autoAcceptMaxCount: 2};

test('the last ride of a quota switches the filter off, and it begins anew when it is switched on', () => {
  const {app, phone} = startTestApp({filters: [auto]});
  const {filters, saved} = app;
  filters.recordAutoAcceptSuccess('airport');
  // One of two rides is counted, so one place is left: the first reservation gets it and the
  // second finds none.
  expect(filters.tryReserveAutoAcceptSlot('airport')).toBe(true);
  expect(filters.tryReserveAutoAcceptSlot('airport')).toBe(false);
  expect(filters.canAutoAcceptFilter('airport', true)).toBe(true);

  filters.recordAutoAcceptSuccess('airport');
  filters.releaseAutoAcceptSlot('airport');
  // The second success fills the quota. The switch goes off and the count is removed, which is
  // what lets it begin anew later.
  expect(saved.getState()).toMatchObject({filters: [{autoAccept: false}], autoAcceptAcceptedCounts: {}});
  expect(phone.toastTexts()).toEqual([
    `Bộ lọc "${auto.name}" đã tự nhận đủ 2 cuốc — đã tự tắt tự nhận để tránh trùng lịch.`,
  ]);
  // True although automatic taking is off now: the answer is about the quota, which is empty
  // again, and not about the switch.
  expect(filters.canAutoAcceptFilter('airport')).toBe(true);
});

test('a place that was given back, by whatever end, can be taken again', () => {
  const {filters, saved} = startTestApp({filters: [{...auto, autoAcceptMaxCount: 1}]}).app;
  expect(filters.tryReserveAutoAcceptSlot('airport')).toBe(true);
  filters.releaseAutoAcceptSlot('airport');
  // A second release of the same place must not count. If it did, two reservations would fit into
  // a quota of one below.
  filters.releaseAutoAcceptSlot('airport');
  expect(filters.tryReserveAutoAcceptSlot('airport')).toBe(true);
  expect(filters.tryReserveAutoAcceptSlot('airport')).toBe(false);

  // Raises the quota from one to two, so the success that follows is counted without switching the
  // filter off.
  filters.saveRouteFilter(auto);
  filters.recordAutoAcceptSuccess('airport');
  filters.giveBackAutoAccept('airport');
  // Giving back the only ride removes the entry, and does not leave a zero behind.
  expect(saved.getState().autoAcceptAcceptedCounts).toEqual({});
});

test('saving a filter counts its rides anew only with another quota, or none', () => {
  const {filters, saved} = startTestApp({filters: [auto], saved: {autoAcceptAcceptedCounts: {airport: 1}}}).app;
  const counts = () => saved.getState().autoAcceptAcceptedCounts;
  filters.saveRouteFilter({...auto, name: 'Sân bay'});
  // A new name leaves the quota at 2, so the one ride stays counted. The step from 2 to 3 below
  // clears it.
  expect(counts()).toEqual({airport: 1});
  filters.saveRouteFilter({...auto, autoAcceptMaxCount: 3});
  expect(counts()).toEqual({});
});

test('fifty filters are enough, but each can still be changed', () => {
  const many = Array.from({length: 50}, (_, n) => ({...noiBaiToCauGiay, id: `f${n}`}));
  const {app, phone} = startTestApp({filters: many});
  app.filters.saveRouteFilter(auto);
  // The id is known, so this replaces a filter and passes the limit. It also keeps its place at
  // the end of the list.
  app.filters.saveRouteFilter({...auto, id: 'f49'});
  expect(app.saved.getState().filters.map(({id}) => id)).toEqual(many.map(({id}) => id));
  expect(phone.toasts.map(({tone}) => tone)).toEqual(['warning', 'success']);
});

test('a filter that was switched off is gone with all its traces', () => {
  const {filters, saved} = startTestApp({filters: [auto, {...auto, id: 'other'}]}).app;
  filters.handleToggleFilterEnabled('airport');
  expect(filters.activeFilters().map(({id}) => id)).toEqual(['other']);
  // The same array has to come back while nothing has changed, so that whoever compares by
  // identity sees no change.
  expect(filters.activeFilters()).toBe(filters.activeFilters());
  filters.handleDeleteFilter('airport');
  expect(saved.getState()).toMatchObject({filters: [{id: 'other'}], disabledFilterIds: []});
});

/**
 * Holds just the two fields of a match that the suggestion reads, the parsed ride and the id of
 * the filter that found it.
 */
const cardFor = (text: string) => ({match: {segment: parseTripSegment(text), filterId: 'airport'}});

test('after a ride the driver may watch for one back', () => {
  const {app, phone} = startTestApp({filters: [noiBaiToCauGiay]});
  const {filters, saved} = app;
  filters.maybeSuggestReturnTrip(cardFor('Cầu Giấy đi Nội Bài 300k'));
  expect(filters.state.getState().returnTripSuggestion).toBeNull(); // The driver watches that way already.

  // This ride goes the way of the filter, so its return is not watched yet. Accepting puts a new
  // filter in front, with automatic taking off.
  filters.maybeSuggestReturnTrip(cardFor('Nội Bài về Cầu Giấy 300k'));
  filters.handleAcceptReturnTrip();
  expect(saved.getState().filters).toMatchObject([{originIds: ['cau_giay'], autoAccept: false}, {id: 'airport'}]);
  expect(phone.toastTexts()).toEqual(['✓ Đã bật canh chiều về Cầu Giấy → Sân bay Nội Bài!']);

  // Now the filter that covers the way back exists but is off, so accepting enables it and adds no
  // other.
  filters.handleToggleFilterEnabled('airport');
  filters.maybeSuggestReturnTrip(cardFor('Cầu Giấy đi Nội Bài 300k'));
  filters.handleAcceptReturnTrip();
  expect(saved.getState().disabledFilterIds).toEqual([]);
});

test('the way back is watched from the whole town where his filter ends, and not only from the district of one ride', () => {
  const toHanoi = buildVisualRouteFilter({id: 'airport', originId: 'noi_bai', destTerms: ['Hà Nội']});
  const {filters, saved} = startTestApp({filters: [toHanoi]}).app;
  // The ride ends in Cầu Giấy, which lies within the Hà Nội of the filter. The end of the filter
  // replaces the district, so the way back starts from ha_noi and not from cau_giay.
  filters.maybeSuggestReturnTrip(cardFor('Nội Bài về Cầu Giấy 300k'));
  filters.handleAcceptReturnTrip();
  expect(saved.getState().filters).toMatchObject([{originIds: ['ha_noi'], destIds: ['noi_bai']}, {id: 'airport'}]);
});
