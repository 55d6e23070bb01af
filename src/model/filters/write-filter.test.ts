/*
 * Opens a filter as a draft, changes its form, writes it back and compares what would be stored.
 * Many cases look at the name alone: it is made from the terms and places of both ends, so it
 * shows how the typed words were understood. One case also sends the draft through JSON, as it is
 * when the app ends, and expects the same form again.
 */
import {expect, test} from 'vitest';
import type {RouteFilter} from '../../core/filters/route-filter';
import {type FilterForm, hasPlace, isDraftDirty, openDraft, readFilterDraft} from './filter-draft';
import {writeFilter} from './write-filter';

/**
 * Its name is exactly the one its ends give, so it counts as automatic and follows the ends. The
 * form has no field for maxPriceVnd, which survives because writeFilter starts from the opened
 * filter. The price of 9500 comes back exact because an untouched price text is not parsed again.
 */
const opened: RouteFilter = {
  id: 'f',
  name: 'Sân bay Nội Bài → Hà Nội',
  mode: 'visual',
  originIds: ['noi_bai'],
  destIds: ['ha_noi'],
  allowWaypoints: false,
  maxPriceVnd: 900_000,
  minPriceVnd: 9500,
  replyTemplate: 'Em nhận',
};

/**
 * The change returns just the fields that differ. The draft is opened before it is applied, so
 * autoName and the known places are still those of the filter passed in.
 */
const save = (filter: RouteFilter, change: (form: FilterForm) => Partial<FilterForm> = () => ({}), isNew = false) => {
  const draft = openDraft(filter, isNew);
  return writeFilter({...draft, form: {...draft.form, ...change(draft.form)}}, []);
};
/**
 * The chips of the end stay; the word is merely left in the field, as when the driver saves
 * without adding it.
 */
const typeDest = (typed: string) => (form: FilterForm) => ({dest: {...form.dest, typed}});
const only = (...terms: string[]) => ({terms, typed: '', clusterIds: []});

test('a filter that was only looked at is stored as it was, but for what every filter has', () => {
  expect(save(opened)).toEqual({
    ...opened,
    allowWaypoints: true,
    antiReverseEnabled: true,
    autoAccept: false,
    autoAcceptMaxCount: null,
  });
});

// The ends of a new filter are first taken as terms, as there is nothing to compare them with.
// Their names then lead back to the ids, since openDraft has noted both places.
test('a new filter for the places of a message keeps them', () => {
  const ends = {originIds: ['tp_hcm'], destIds: ['quang_ninh']};
  expect(save({...opened, ...ends}, undefined, true)).toMatchObject(ends);
});

// In the first case the end lists "Hà Nội" and "phố cổ", so it is no longer what was opened. "Hà
// Nội" is a noted place and goes back to its id, which leaves "phố cổ" as the term; names put
// terms before places. Places are noted for both ends together, so they are recognised after a
// swap too.
test.each<[string, (form: FilterForm) => Partial<FilterForm>, Partial<RouteFilter>]>([
  [
    'a typed word joins the places, which stay places',
    typeDest('phố cổ'),
    {originIds: ['noi_bai'], destIds: ['ha_noi'], destTerms: ['phố cổ'], name: 'Sân bay Nội Bài → phố cổ, Hà Nội'},
  ],
  [
    'the way back',
    form => ({origin: form.dest, dest: form.origin}),
    {originIds: ['ha_noi'], destIds: ['noi_bai'], name: 'Hà Nội → Sân bay Nội Bài'},
  ],
  ['one end left', () => ({origin: only()}), {originIds: [], destIds: ['ha_noi'], name: 'Đi Hà Nội'}],
  ['a price in thousands', () => ({priceText: '250'}), {minPriceVnd: 250_000}],
  ['a blank answer', () => ({replyTemplate: ' '}), {replyTemplate: 'ok'}],
  [
    'a quota without automatic acceptance',
    () => ({autoAcceptMaxCount: 2}),
    {autoAccept: false, autoAcceptMaxCount: null},
  ],
])('%s', (_, change, expected) => expect(save(opened, change)).toMatchObject(expected));

test.each([
  ['hà đông đi nội bài', 'hà đông → nội bài'],
  ['Từ Times City -> Ninh Bình', 'Times City → Ninh Bình'],
  ['Hà Nội - Hải Phòng', 'Hà Nội → Hải Phòng'],
  ['nội bài hà đông', 'nội bài → hà đông'],
  ['hp đi hn và ngược lại', 'hp → hn'],
  ['Bà Rịa - Vũng Tàu', 'Đón Bà Rịa - Vũng Tàu'],
  ['ga đến Nội Bài', 'Đón ga đến Nội Bài'],
])('a whole way in the first field is one: %s', (typed, name) => {
  // Both ends start empty, since a way is parted only if its field holds a single term and the
  // other end has none. In "hp đi hn và ngược lại" the parts are "hp" and "hn và ngược lại";
  // listPlaces then drops the words around "hn".
  const saved = save({...opened, originIds: [], destIds: []}, () => ({origin: {...only(), typed}}), true);
  expect(saved.name).toBe(name);
});

test.each([
  ['khu vực Mỹ Đình', 'Đón Mỹ Đình'],
  ['từ hà đông và Thanh Xuân', 'Đón hà đông, Thanh Xuân'],
  ['Linh Đàm, Hà Nội', 'Đón Linh Đàm, Hà Nội'], // Two words: a comma parts them.
  ['linh đàm hà nội', 'Đón linh đàm'],
  ['cảng hàng không quốc tế Nội Bài T2', 'Đón Nội Bài'],
  ['q cầu giấy', 'Đón cầu giấy'],
  ['hà đông thanh xuân', 'Đón hà đông, thanh xuân'],
  ['đón khách Hà Đông', 'Đón Hà Đông'],
  ['các quận nội thành', 'Đón Hà Nội'],
  ['nội thành hp', 'Đón hp'],
  ['hp hn 2 chiều', 'Đón hp, hn'],
  ['hanoi', 'Đón ha noi'],
  ['q1', 'Đón Quận 1'],
  ['q1 q3', 'Đón Quận 1, Quận 3'],
  ['gò vấp quận 12', 'Đón gò vấp, quận 12'],
  ['quận 9 thủ đức', 'Đón quận 9'], // Which lies there.
  ['đà lạt lâm đồng', 'Đón đà lạt'],
  ['Lê Văn Sỹ quận 3', 'Đón Lê Văn Sỹ'],
  ['Võ Văn Tần quận 3', 'Đón Võ Văn Tần quận 3'],
  ['times city hà đông', 'Đón times city, hà đông'],
  ['sân bay ĐN', 'Đón Sân bay Đà Nẵng'],
  ['sb HP', 'Đón Sân bay Cát Bi'],
  ['sb Huế', 'Đón Sân bay Phú Bài'],
  ['Từ Liêm', 'Đón Từ Liêm'],
  ['Sân bay Vinh', 'Đón Sân bay Vinh'],
  ['Ga Phủ Lý', 'Đón Ga Phủ Lý'],
  ['ngõ 12 Hà Đông', 'Đón ngõ 12 Hà Đông'],
  ['mọi nơi', 'Mọi cuốc'],
])('a place typed with other words goes by its name: %s', (typed, name) => {
  // As a new filter it takes the name from its ends, so the name tells what listPlaces made of the
  // text. "hanoi" is not spelt like the alias "ha noi" that it matched, so the alias is used; "hà
  // đông" keeps the driver's spelling.
  const saved = save({...opened, originIds: [], destIds: []}, () => ({origin: {...only(), typed}}), true);
  expect(saved.name).toBe(name);
});

test('whoever types "mọi nơi" has named no place, and the app does not take every ride for him', () => {
  // The text gives an empty list of places, and there is no cluster to stand in for one.
  expect(hasPlace({origin: {...only(), typed: 'mọi nơi'}, dest: only()})).toBe(false);
});

test('all that the driver can set is still there when he opens the filter again', () => {
  // Nothing is as in an empty filter, where its loss would not show.
  const form: Required<FilterForm> = {
    origin: {terms: ['phố cổ'], typed: '', clusterIds: ['quanh-ho']},
    dest: {terms: ['sân bay'], typed: '', clusterIds: ['ngoai-thanh']},
    reject: {terms: ['xe máy'], typed: ''},
    priceText: '250',
    autoAccept: true,
    autoAcceptMaxCount: 2,
    timeWindows: [{startMinute: 300, endMinute: 540}],
    freeCommissionOnly: true,
    enabledGroupIds: ['7301840029175530861'],
    replyTemplate: 'Em nhận',
  };
  const empty: RouteFilter = {id: 'f', name: '', mode: 'visual', originIds: [], destIds: [], replyTemplate: 'ok'};
  const reopened = openDraft(
    save(empty, () => form, true),
    false,
  );
  // The draft is null unless the whole form can be read, so a field that readFilterDraft does not
  // know how to read fails here.
  const draft = readFilterDraft(JSON.parse(JSON.stringify(reopened)));
  expect(draft?.form).toEqual(form);
  // Dirtiness compares JSON texts, so the form read from storage must also have its fields in the
  // order of readForm. A null draft would fail here as well.
  expect(draft && isDraftDirty(draft)).toBe(false);
});

test('what is empty is left out', () => {
  const saved = save({...opened, rejectKeywords: ['xe máy'], timeWindows: [], freeCommissionOnly: true}, () => ({
    reject: {terms: [], typed: ' '},
    priceText: '0',
    freeCommissionOnly: false,
  }));
  // The key itself has to be gone: an empty list would count as a condition.
  for (const field of ['rejectKeywords', 'timeWindows', 'minPriceVnd', 'freeCommissionOnly', 'originTerms']) {
    expect(saved).not.toHaveProperty(field);
  }
});

test("a name of the driver's own stays until the ends are others", () => {
  const named = {...opened, name: 'Đi làm'};
  expect(save(named, () => ({priceText: '300'})).name).toBe('Đi làm');
  // The automatic name was "Sân bay Nội Bài → Hà Nội" on opening. A new price leaves it so, and
  // "Đi làm" stays; another end changes it, and the automatic name takes over.
  expect(save(named, typeDest('phố cổ')).name).toBe('Sân bay Nội Bài → phố cổ, Hà Nội');
});

test('a filter for words keeps its ends and its pattern', () => {
  const {minPriceVnd: _, ...rest} = opened;
  // The automatic name is made from the trimmed pattern, so it is the same before and after saving
  // and "Bảy chỗ" stays. The ends stay because writeFilter resolves them as for a visual filter;
  // in advanced mode they would come back empty.
  const forWords: RouteFilter = {...rest, mode: 'advanced', wildcardPattern: ' 7 chỗ ', name: 'Bảy chỗ'};
  expect(save(forWords, () => ({priceText: '700'}))).toMatchObject({
    name: 'Bảy chỗ',
    originIds: ['noi_bai'],
    destIds: ['ha_noi'],
    wildcardPattern: '7 chỗ',
    minPriceVnd: 700_000,
  });
});
