/*
 * Runs the check of direction on offers against a filter from Hà Nội to Hải Phòng and one that has
 * only a destination. Passes are told apart by their detail, vetoes by their reason.
 */
import {expect, test} from 'vitest';
import {evaluateReverseRouteVeto} from './reverse-route';

/**
 * The blanks and the empty id must not count: the last test expects the clean ids in its text.
 */
const both = {antiReverseEnabled: true, originIds: [' ha_noi '], destIds: ['hai_phong', '']};
/**
 * A blank origin is no origin, so only the destination restricts this filter.
 */
const toAirport = {...both, originIds: [' '], destIds: ['noi_bai']};

// The ride from cau_giay to ha_dong passes without matching: its start already fits the filter, so
// it isn't held to be reversed.
test.each([
  [both, 'cau_giay', 'hai_phong', 'Matches forward route direction'],
  [both, 'hai_phong', 'ha_noi', 'REVERSE_EXACT'],
  [both, 'hai_phong', null, 'REVERSE_ORIGIN_IS_DEST'],
  [both, null, 'cau_giay', 'REVERSE_DEST_IS_ORIGIN'],
  [both, 'cau_giay', 'ha_dong', 'No reverse direction detected'],
  [both, null, null, 'No reverse direction detected'],
  [toAirport, 'noi_bai', 'ha_noi', 'REVERSE_ORIGIN_IS_DEST'],
  [toAirport, null, 'noi_bai', 'Matches forward route direction'],
  [{...both, originIds: [], destIds: []}, 'hai_phong', 'ha_noi', 'Filter has no directional constraints'],
  [{...both, antiReverseEnabled: false}, 'hai_phong', 'ha_noi', 'Anti-reverse disabled by filter'],
])('%o, from %s to %s: %s', (filter, originId, destId, expected) => {
  const {vetoed, reason, detail} = evaluateReverseRouteVeto({originId, destId, isRoundTrip: false}, filter);
  // Passes all have the reason NONE, so only their detail shows which rule let them through.
  expect(vetoed ? reason : detail).toBe(expected);
});

test('a round trip runs both ways, and the veto names the places', () => {
  const offer = {originId: 'hai_phong', destId: 'ha_noi', isRoundTrip: false};
  expect(evaluateReverseRouteVeto({...offer, isRoundTrip: true}, both).vetoed).toBe(false);
  expect(evaluateReverseRouteVeto(offer, both).detail).toBe(
    'Ngược chiều hoàn toàn: cuốc hai_phong -> ha_noi ngược với tuyến ha_noi -> hai_phong',
  );
});
