/*
 * Runs the cluster handlers inside a whole test app, with scripted answers to its questions. The
 * tests follow a deletion through the stored filters, the open draft and a restart, and then the
 * saving of clusters up to the limit. What the driver is told is checked along with the state.
 */
import {expect, test} from 'vitest';
import type {RouteFilter} from '../../core/filters/route-filter';
import {noiBaiToCauGiay, startTestApp} from '../testing/start-test-app';

const west = {id: 'west', name: 'Tây Hà Nội', terms: ['Mỹ Đình', 'Cầu Giấy']};
/**
 * Its only pick-up is the cluster, while its destination stands by itself. Deleting the cluster
 * therefore leaves half a filter.
 */
const fromWest: RouteFilter = {
  id: 'from-west',
  name: 'Tây Hà Nội → Sân bay Nội Bài',
  mode: 'visual',
  originIds: [],
  destIds: ['noi_bai'],
  originClusterIds: ['west'],
  autoAccept: true,
  replyTemplate: 'ok',
};

test('a cluster is deleted with all that hangs on it, or not at all', async () => {
  // The cluster is all it has, so nothing is left after the deletion and it must be disabled. Its
  // empty name makes the question use the text for unnamed routes.
  const onlyWest = {...fromWest, id: 'only-west', name: '', destIds: [], autoAccept: false};
  const {app, phone, memory} = startTestApp({
    filters: [fromWest, noiBaiToCauGiay, onlyWest],
    saved: {locationClusters: [west], autoAcceptAcceptedCounts: {'from-west': 1}},
  });
  // Answer 0 declines and must leave everything as it was; answer 1 further down confirms.
  phone.answerQuestion = () => 0;
  expect(await app.filters.handleDeleteLocationCluster('west')).toBe(false);
  expect(app.saved.getState().filters[0]).toEqual(fromWest);
  expect(phone.questions[0]?.message).toBe(
    'Cụm “Tây Hà Nội” đang được dùng trong 2 bộ lọc (Tây Hà Nội → Sân bay Nội Bài, Tuyến chưa đặt tên). Nếu xoá, cụm này sẽ tự động được gỡ khỏi các bộ lọc đó.\n\n' +
      'Để tránh nhận nhầm cuốc, Tự nhận sẽ được tắt trên 1 bộ lọc bị mất điểm đón/điểm đến và 1 bộ lọc trống điểm sẽ tự tạm tắt.',
  );

  phone.answerQuestion = () => 1;
  expect(await app.filters.handleDeleteLocationCluster('west')).toBe(true);
  const {originClusterIds: _, ...stripped} = fromWest;
  // The second app starts from the memory of the first, so the deletion must have been stored and
  // not only be held in the running state.
  for (const {saved} of [app, startTestApp({memory}).app]) {
    const {filters, locationClusters, disabledFilterIds, autoAcceptAcceptedCounts} = saved.getState();
    expect(filters.slice(0, 2)).toEqual([{...stripped, autoAccept: false}, noiBaiToCauGiay]);
    // The count of 'from-west' goes because its auto-accept has been switched off.
    expect([locationClusters, disabledFilterIds, autoAcceptAcceptedCounts]).toEqual([[], ['only-west'], {}]);
  }
});

// Both rows open the same filter and differ only in the text typed beside the cluster. That
// unsaved text decides whether auto-accept survives, and the name is written anew on saving.
test.each([
  ['with another pick-up the open filter goes on taking rides', 'Hà Đông', true, 'Hà Đông → Sân bay Nội Bài'],
  ['without one it no longer does', '', false, 'Đi Sân bay Nội Bài'],
])('%s', async (_, typed, autoAccept, name) => {
  const {app} = startTestApp({filters: [fromWest], saved: {locationClusters: [west]}});
  await app.filters.openEditor(fromWest);
  app.filters.changeDraft(form => ({...form, origin: {...form.origin, typed}}));
  await app.filters.handleDeleteLocationCluster('west');
  expect(app.filters.state.getState().draft?.form).toMatchObject({autoAccept, origin: {typed, clusterIds: []}});
  await app.filters.handleSaveEditor();
  expect(app.saved.getState().filters).toMatchObject([{name, autoAccept, destIds: ['noi_bai']}]);
});

test('a new cluster is chosen for the open filter; there is room for 24', async () => {
  // One below the limit: the first valid new cluster fits, the next does not.
  const many = Array.from({length: 23}, (_, n) => ({...west, id: `c${n}`}));
  const {app, phone} = startTestApp({saved: {locationClusters: many}});
  const {handleSaveCluster, openNewFilterEditor, state} = app.filters;
  await openNewFilterEditor();
  expect(handleSaveCluster({id: null, name: ' ', terms: [], typed: 'Thái Bình'}, 'dest')).toBe(false);
  expect(handleSaveCluster({id: null, name: 'Quê', terms: ['Vũ Thư'], typed: 'Thái Bình'}, 'dest')).toBe(true);
  const [home] = app.saved.getState().locationClusters;
  expect(home).toMatchObject({name: 'Quê', terms: ['Vũ Thư', 'Thái Bình']});
  expect(state.getState().draft?.form.dest.clusterIds).toEqual([home?.id]);

  expect(handleSaveCluster({id: null, name: 'Quê 2', terms: ['Vũ Thư'], typed: ''}, 'dest')).toBe(false);
  // In a full list a known cluster can still be changed, as the number stays at 24.
  expect(handleSaveCluster({id: 'c0', name: 'Quê 2', terms: ['Vũ Thư'], typed: ''}, 'dest')).toBe(true);
  expect(app.saved.getState().locationClusters).toHaveLength(24);
  expect(phone.toasts.map(({tone}) => tone)).toEqual(['warning', 'success', 'warning', 'success']);
});
