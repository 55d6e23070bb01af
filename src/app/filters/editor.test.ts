/*
 * Plays a driver's steps through the filter editor in an app started on a fake phone, and checks
 * what ends up in the draft, the store and the questions put to him. Each test begins with its own
 * start call, which hands back the app's filters with two readers, for the draft and for the
 * stored filters. The fake phone records questions and toasts, and its answerQuestion returns the
 * index of the button that is pressed. To play a restart, a test starts a second app on the memory
 * of the first.
 */
import {expect, test} from 'vitest';
import {processIncomingTripMessage} from '../../core/filters/evaluate-message';
import type {RouteFilter} from '../../core/filters/route-filter';
import {getDefaultLocationDictionary} from '../../core/places/location-dictionary';
import type {FilterForm} from '../../model/filters/filter-draft';
import {isDraftDirty} from '../../model/filters/filter-draft';
import {makeMessage} from '../../pipeline/fixture';
import {storageKeys} from '../../store/key-value';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

/**
 * A quota of one, so a single recorded success fills it and switches the automatic taking off.
 */
const auto: RouteFilter = {...noiBaiToCauGiay, autoAccept: true, autoAcceptMaxCount: 1};
const typePrice = (priceText: string) => (form: FilterForm) => ({...form, priceText});
/**
 * Replaces only the typed text and keeps the other fields of the origin, as a keystroke would.
 */
const typePickup = (typed: string) => (form: FilterForm) => ({...form, origin: {...form.origin, typed}});

/**
 * Both readers are functions, because the draft and the list are replaced with each change and a
 * value kept from before would be stale. Reading a draft that is not there throws, so a test fails
 * at that spot and not later on an undefined field.
 */
function start(options: Parameters<typeof startTestApp>[0] = {}) {
  const t = startTestApp(options);
  const {filters, saved} = t.app;
  const draft = () => {
    const {draft} = filters.state.getState();
    if (!draft) throw new Error('No filter is being edited');
    return draft;
  };
  return {...t, filters, draft, stored: () => saved.getState().filters};
}

test('a filter whose quota fills while it is edited is not switched on again by a new price', async () => {
  const {filters, draft, stored} = start({filters: [auto]});
  await filters.openEditor(auto);
  filters.recordAutoAcceptSuccess(auto.id);
  // The switch went off in the opened filter and in the form alike, so the driver has no change of
  // his own yet and could leave without a question.
  expect(isDraftDirty(draft())).toBe(false);
  filters.changeDraft(typePrice('300'));
  expect(await filters.handleSaveEditor()).toBe(true);
  // The typed 300 is stored as 300,000 dong, and the switch stays off although it was on when the
  // editor was opened.
  expect(stored()).toMatchObject([{autoAccept: false, minPriceVnd: 300_000, originIds: ['noi_bai']}]);
});

test('a new driver is led from his rides to his first filter and back, one who has some to all of them', async () => {
  const {app, filters, stored} = start();
  const openTab = () => app.nav.state.getState().activeTab;
  await filters.openFirstFilter();
  expect(openTab()).toBe('routes');
  filters.changeDraft(typePickup('Nội Bài'));
  await filters.handleSaveEditor();
  // The save leads back to the rides because the stored id is the one that openFirstFilter
  // remembered.
  expect([openTab(), stored()]).toEqual(['canh-me', [expect.objectContaining({originTerms: ['Nội Bài']})]]);

  await filters.openFirstFilter();
  // With one filter stored, openFirstFilter shows the tab and stops there, without opening a
  // draft.
  expect([openTab(), filters.state.getState().draft]).toEqual(['routes', null]);
  for (const filter of stored()) await filters.openEditor(filter);
  // The same id is saved a second time, but the first save has cleared the remembered id, so the
  // driver stays on the tab of filters.
  await filters.handleSaveEditor();
  expect(openTab()).toBe('routes');
  await filters.openNewFilterEditor();
  filters.changeDraft(typePickup('Cầu Giấy'));
  await filters.handleSaveEditor();
  expect(openTab()).toBe('routes');
});

test('what was half written survives the end of the app, and a message does not replace it unasked', async () => {
  const before = start();
  await before.filters.openNewFilterEditor();
  before.filters.changeDraft(typePickup('Cầu Gi'));
  // Going to the background writes the draft at once. Without it the text might still be waiting
  // in the saver when the second app reads the memory.
  before.phone.runState('background');

  const {filters, draft, phone, app} = start({memory: before.memory});
  expect(draft().form.origin.typed).toBe('Cầu Gi');
  phone.answerQuestion = () => 0;
  filters.handleCreateFilterFromMessage('Sài Gòn đi Vũng Tàu 900k');
  // The handler returns no promise to wait for, so the test gives way once before it looks at the
  // question.
  await Promise.resolve();
  expect(app.nav.state.getState().activeTab).toBe('routes');
  expect(phone.questions.map(({title}) => title)).toEqual(['Bỏ các thay đổi chưa lưu?']);
  expect(draft().form.origin.typed).toBe('Cầu Gi');

  phone.answerQuestion = () => 1;
  await filters.openNewFilterEditor();
  expect(draft().form.origin.typed).toBe('');
  // The new draft is untouched, so it closes unasked. The next write then stores null, and a third
  // app finds nothing to restore.
  await filters.requestCloseEditor();
  phone.runState('background');
  expect(start({memory: before.memory}).filters.state.getState().draft).toBeNull();
});

// Three kinds of damage: JSON that is cut off, JSON of the wrong shape, and an object whose origin
// is a number. The app has to start in each case and keep the stored filter.
test.each(['{"opened":', '[]', '{"opened":{"id":"a","name":"b"},"form":{"origin":7}}'])(
  'a damaged draft is dropped while the app starts: %s',
  text => {
    const {memory, stop} = start({filters: [auto]});
    // The first app ends before the damaged text is put in, so that nothing it still has to write
    // can replace that text.
    stop();
    memory.storage.set(storageKeys.filterDraft, text);
    const {filters, stored} = start({memory});
    expect(filters.state.getState().draft).toBeNull();
    expect(stored()).toHaveLength(1);
  },
);

const fifty = Array.from({length: 50}, (_, n) => ({...noiBaiToCauGiay, id: `f${n}`}));
const FULL = 'Đã đạt tối đa 50 bộ lọc tuyến. Hãy xoá bớt trước khi thêm mới.';

test('there is no road to a 51st filter', async () => {
  // Begins with 49, so the editor may still open. The filter saved behind it is the 50th, and the
  // draft that was allowed a moment ago is now refused on saving.
  const {filters, stored, phone, app} = start({filters: fifty.slice(1)});
  await filters.openNewFilterEditor({originId: 'ha_noi'});
  filters.saveRouteFilter(auto);
  expect(await filters.handleSaveEditor()).toBe(false);
  expect(filters.state.getState()).toMatchObject({draft: {isNew: true}, editorError: expect.stringMatching(/^Đã đạt/)});
  await filters.requestCloseEditor();

  await filters.openNewFilterEditor();
  expect(phone.questions.at(-1)?.title).toBe('Đã đạt tối đa 50 bộ lọc');
  expect(filters.state.getState().draft).toBeNull();

  // No stored filter runs the other way, so the quick action would have to make a copy, and the
  // limit stops it.
  expect(filters.handleFilterQuickAction(auto)).toBe(false);
  const segment = processIncomingTripMessage(makeMessage('Hà Nội đi Hải Phòng 700k'), [auto]).segments[0];
  if (segment) filters.maybeSuggestReturnTrip({match: {segment, filterId: 'airport'}});
  filters.handleAcceptReturnTrip();
  expect(phone.toastTexts().slice(-2)).toEqual([FULL, FULL]);
  // The suggestion outlives the refusal, so the driver can delete a filter and accept it then.
  expect(app.filters.state.getState().returnTripSuggestion?.mode).toBe('CREATE_NEW');
  expect(stored()).toHaveLength(50);
});

test('a double tap makes one way back, and asks once', async () => {
  const {filters, stored, phone} = start({filters: [noiBaiToCauGiay]});
  expect(stored().map(filters.handleFilterQuickAction)).toEqual([true]);
  // The list now holds the copy and its source, and the tap on either comes too soon after the
  // first to do anything.
  expect(stored().map(filters.handleFilterQuickAction)).toEqual([false, false]);
  expect(stored()).toMatchObject([{originIds: ['cau_giay'], destIds: ['noi_bai']}, {id: 'airport'}]);

  await pass(1000);
  expect(stored().map(filters.handleFilterQuickAction)).toEqual([false, false]); // The driver has both.
  filters.handleToggleFilterEnabled('airport');
  // The copy stands first and its way back is the airport filter, which is off and goes on: true.
  // The way back of the airport filter is the copy, which is on already: false.
  expect(stored().map(filters.handleFilterQuickAction)).toEqual([true, false]);
  expect(filters.activeFilters()).toHaveLength(2);

  await filters.openNewFilterEditor();
  // Neither save has a place, so both want to ask. The second gets null while the first question
  // is open, which counts as a no.
  await Promise.all([filters.handleSaveEditor(), filters.handleSaveEditor()]);
  expect(phone.questions).toHaveLength(1);
});

test('a filter that is gone is not offered for the way back', () => {
  const {filters} = start({filters: [noiBaiToCauGiay], saved: {disabledFilterIds: ['airport']}});
  // The ride runs against the stored filter, so its way back is that very filter, which is
  // switched off and only needs enabling.
  const [segment] = processIncomingTripMessage(makeMessage('Cầu Giấy đi Nội Bài 300k'), [auto]).segments;
  if (segment) filters.maybeSuggestReturnTrip({match: {segment, filterId: 'airport'}});
  expect(filters.state.getState().returnTripSuggestion?.mode).toBe('ENABLE_EXISTING');
  filters.handleDeleteFilter('airport');
  expect(filters.state.getState().returnTripSuggestion).toBeNull();
});

test('a filter for every ride is saved only when the driver means it, and never takes them by itself', async () => {
  const {filters, phone, stored} = start();
  await filters.openNewFilterEditor();
  expect(filters.setAutoAccept(true)).toBe(false);
  expect(filters.state.getState().isAutoAcceptRefused).toBe(true);
  // One letter already counts as a place, which lifts the refusal before the text names anything
  // known.
  filters.changeDraft(typePickup('H'));
  expect(filters.state.getState().isAutoAcceptRefused).toBe(false);
  expect(filters.setAutoAccept(true)).toBe(true);
  filters.changeDraft(typePickup(' '));
  // Blanks are no place, yet the switch is still on from before. Saving is refused outright here,
  // without the question that follows once the switch is off.
  expect(await filters.handleSaveEditor()).toBe(false);

  filters.setAutoAccept(false);
  phone.answerQuestion = () => 0;
  expect(await filters.handleSaveEditor()).toBe(false);
  phone.answerQuestion = () => 1;
  expect(await filters.handleSaveEditor()).toBe(true);
  expect(stored()).toMatchObject([{name: 'Mọi cuốc', autoAccept: false, autoAcceptMaxCount: null}]);
});

test('a filter that was made from a message takes that message, however its places were written', async () => {
  const {filters, stored, phone} = start();
  phone.answerQuestion = () => 1;
  const missed: string[] = [];
  for (const {id, aliases} of getDefaultLocationDictionary().entries) {
    // The far end is Cần Thơ, except for Cần Thơ itself, so that each ride has two different ends.
    const other = id === 'can_tho' ? 'Hà Nội' : 'Cần Thơ';
    for (const alias of aliases.slice(0, 3)) {
      const text = `${alias} đi ${other} 900k`;
      filters.handleCreateFilterFromMessage(text);
      await Promise.resolve();
      await filters.handleSaveEditor();
      const [filter] = stored();
      // Misses are collected instead of failing at once, so one run names all the spellings that
      // do not come back to their own filter.
      if (!filter || processIncomingTripMessage(makeMessage(text), [filter]).matches.length === 0) missed.push(text);
      // The next round reads the first stored filter, so the list has to be empty again. It also
      // keeps the loop below the limit of filters.
      if (filter) filters.handleDeleteFilter(filter.id);
    }
  }
  expect(missed).toEqual([]);
});
