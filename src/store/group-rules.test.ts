/*
 * Covers how group rules are read from storage, changed one or many at a time, and found for a
 * group. Changes build a new list unless nothing changes, in which case the same array must come
 * back; `toBe` checks that. Lookups go from a group's id to its name and then, where allowed, to a
 * rule whose name occurs in the group's as whole words.
 */
import {expect, test, vi} from 'vitest';
import {
  bulkApplyGroupRules,
  findMatchingGroupRule,
  findRuleOf,
  type GroupRule,
  matchesGroupKeyword,
  readGroupRule,
  upsertGroupRule,
} from './group-rules';

// A change without its own `updatedAtMs` is stamped with the current time, so the clock stands
// still at 1000 and the expected rules can name that number.
vi.useFakeTimers({now: 1000});

const rule = (groupName: string, fields: Partial<GroupRule> = {}): GroupRule => ({
  groupName,
  mode: 'NORMAL',
  updatedAtMs: 1,
  ...fields,
});

// A `replyTemplate` that is no text gives way to `customReplyTemplate`, but a blank one still
// counts as text and leaves both empty. The price is rounded before it is tested: 0.5 becomes 1
// and stays, 0.4 becomes 0 and is dropped.
test.each([
  [{mode: 'muted'}, undefined],
  [{groupName: 7}, undefined],
  [{replyTemplate: 5}, {}],
  [{customReplyTemplate: ' ok em '}, {replyTemplate: 'ok em', customReplyTemplate: 'ok em'}],
  [
    {replyTemplate: 5, customReplyTemplate: 'ok'},
    {replyTemplate: 'ok', customReplyTemplate: 'ok'},
  ],
  [{replyTemplate: ' ', customReplyTemplate: 'ok'}, {}],
  [
    {replyDelaySec: 5, minPriceVnd: 0.5},
    {replyDelaySec: 10, minPriceVnd: 1},
  ],
  [{replyDelaySec: '30', minPriceVnd: 0.4, pinned: 1, autoAccept: 'yes', replyMethod: 'now'}, {}],
])('a stored rule with %j loads with %j', (stored, read) => {
  // Where `read` is undefined the whole rule must be refused, since name and mode are required;
  // other bad fields merely drop out.
  expect(readGroupRule({groupName: ' A ', mode: 'VIP', ...stored})).toEqual(
    read && {groupName: ' A ', mode: 'VIP', ...read},
  );
});

test('a rule is found again by name or id, changed in its place, and keeps what is not given', () => {
  const full = rule(' nhóm a', {
    groupId: '12',
    autoAccept: true,
    replyTemplate: 'ok',
    customReplyTemplate: 'ok',
    replyTemplateId: 'tpl',
    replyMethod: 'delayed',
    replyDelaySec: 30,
    pinned: true,
    minPriceVnd: 100,
  });
  const rules = [rule('B'), full];
  const changed = {...full, groupName: 'Nhóm A', mode: 'VIP', updatedAtMs: 1000};

  expect(upsertGroupRule(rules, {groupName: ' Nhóm A ', mode: 'VIP'})).toEqual([rules[0], changed]);
  // The padded id finds the rule although the name differs, and the rule then takes the new name.
  expect(upsertGroupRule(rules, {groupName: 'C', groupId: ' 12 ', mode: 'VIP'})).toEqual([
    rules[0],
    {...changed, groupName: 'C'},
  ]);
  expect(upsertGroupRule(rules, {groupName: 'C', mode: 'MUTED', updatedAtMs: 5})).toEqual([
    rule('C', {mode: 'MUTED', updatedAtMs: 5}),
    ...rules,
  ]);
  // A blank name yields no valid rule, even with a known id, so the patch is skipped.
  expect(upsertGroupRule(rules, {groupName: ' ', groupId: '12', mode: 'VIP'})).toBe(rules);
});

test('null clears a field, and a value out of range never gets into a rule', () => {
  const old = rule('A', {autoAccept: true, replyTemplate: 'ok', customReplyTemplate: 'ok', replyTemplateId: 'tpl'});
  const change = (fields: object) =>
    upsertGroupRule([old], {groupName: 'A', mode: 'NORMAL', updatedAtMs: 1, ...fields});

  // `pinned` ends as false and not as missing, because a patch that has the key at all is turned
  // into a boolean.
  expect(change({autoAccept: null, replyTemplate: null, replyTemplateId: null, pinned: null})).toEqual([
    rule('A', {pinned: false}),
  ]);
  // A template given under one name is written under both; the template id is left alone.
  expect(change({customReplyTemplate: ' dạ '})).toEqual([{...old, replyTemplate: 'dạ', customReplyTemplate: 'dạ'}]);
  expect(change({replyDelaySec: 1000, minPriceVnd: 249_999.6})).toEqual([
    {...old, replyDelaySec: 600, minPriceVnd: 250_000},
  ]);
  // An unreadable delay falls back to the old rule's, and a negative price reads as none. The old
  // rule has neither field, so it comes out equal.
  expect(change({replyDelaySec: Number.NaN, minPriceVnd: -1})).toEqual([old]);
});

test('one change for many groups takes each name once and puts new rules first', () => {
  const rules = [rule('a', {mode: 'VIP'})];
  // The rule 'a' takes the spelling 'A' and keeps VIP, since the patch gives no mode. New rules
  // start as NORMAL, and each goes before those added earlier, so Y precedes X.
  expect(bulkApplyGroupRules(rules, ['A', 'a', ' A ', '', 'X', 'Y'], {pinned: true}, new Map([['X', ' 7 ']]))).toEqual([
    rule('Y', {pinned: true, updatedAtMs: 1000}),
    rule('X', {pinned: true, updatedAtMs: 1000, groupId: '7'}),
    rule('A', {pinned: true, updatedAtMs: 1000, mode: 'VIP'}),
  ]);
  expect(bulkApplyGroupRules(rules, [' '], {pinned: true})).toBe(rules);
});

// Two rules occur in the first name, and the one earlier in the list wins. Id 13 does not rule out
// 'Hà Nội', whose rule has no id to contradict it.
test.each([
  ['Xe ghép Nội Bài - Hà Nội', undefined, 'Nội Bài'],
  ['hà nội', undefined, 'Hà Nội'],
  ['Hà Nội', ' 12 ', 'Sảnh T1'],
  ['Hà Nội', '13', 'Hà Nội'],
  ['Nội Bàinh', undefined, undefined],
  [' ', undefined, undefined],
])('the rule of %j with id %j is %j', (groupName, groupId, found) => {
  const rules = [rule(''), rule('Nội Bài'), rule('Hà Nội'), rule('Sảnh T1', {groupId: '12'})];
  expect(findMatchingGroupRule(rules, groupName, groupId)?.groupName).toBe(found);
});

// A numeric id permits just the group's own rule, found by id before name; 'nls_1' is not numeric,
// so there a keyword is enough.
test.each([
  ['an id of the messenger, and a rule whose name it holds', '1001', 'Xe ghép Hà Nội', undefined],
  ['only a name, which holds that of a rule', 'nls_1', 'Xe ghép Hà Nội', 'Xe ghép'],
  ['the name of a rule', '1001', 'XE GHÉP', 'Xe ghép'],
  ['the id of a rule', ' 1003 ', 'Xe ghép', 'Tên cũ'],
])('the rule of a group with %s', (_, groupId, groupName, found) => {
  const rules = [rule('Xe ghép'), rule('Tên cũ', {groupId: '1003'})];
  expect(findRuleOf(rules, {groupId, groupName})?.groupName).toBe(found);
});

// The search goes on after a failed hit: in 'hanoi, noi bai' the first 'noi' at index 2 follows a
// letter, the next at 7 stands free. Digits count as part of a word, brackets do not.
test.each([
  ['Taxi Nội Bài 24h', 'nội bài', true],
  ['hanoi', 'noi', false],
  ['hanoi, noi bai', 'noi', true],
  ['Nội Bài', 'noi bai', false],
  ['T12', 'T1', false],
  ['(T1)', ' t1 ', true],
  ['', '', false],
])('in %j the keyword %j is found: %s', (text, keyword, found) => {
  expect(matchesGroupKeyword(text, keyword)).toBe(found);
});
