import {expect, test} from 'vitest';
import {flag, listOf, mend, record, text} from './guards';

const pasted = Object.freeze(JSON.parse('{"id": " a ", "on": 1, "other": 5, "__proto__": {"tags": 5}}'));
const fields = {id: text(), on: flag, tags: listOf(text())};

test('a record holds its own fields and nothing else that was pasted', () => {
  expect(Object.entries(record(fields, 'id')(pasted) ?? {})).toEqual(Object.entries({id: 'a', on: true, tags: []}));
  expect(record(fields, 'id')({on: true})).toBeUndefined();
});

test('mending a record leaves its other fields as they are', () => {
  expect(mend<{id: string; other: number}>({id: text()})(pasted)).toMatchObject({id: 'a', on: 1, other: 5});
});
