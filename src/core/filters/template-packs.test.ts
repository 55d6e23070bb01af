import {expect, test} from 'vitest';
import {instantiateTemplatePack} from './template-packs';

const route = (originId: string, destId: string) => ({originId, destId, minPriceVnd: 200_000});

test('a pack adds filters only for routes that have none, each once', () => {
  const existing = instantiateTemplatePack({id: 'old', routes: [route('b', 'a')]}, []);
  const pack = {id: 'new', routes: [route('a', 'b'), route('a', 'b'), route('b', 'a'), route('a', 'c')]};
  const added = instantiateTemplatePack(pack, existing);
  expect(added).toMatchObject([
    {originIds: ['a'], destIds: ['b'], minPriceVnd: 200_000, autoAccept: false},
    {originIds: ['a'], destIds: ['c']},
  ]);
  expect(added.map(filter => filter.id.replace(/\d{13}/, 'ms'))).toEqual(['tpl_new_a_b_ms_0', 'tpl_new_a_c_ms_1']);
});
