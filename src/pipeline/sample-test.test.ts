/*
 * Holds the tester's report against what the running pipeline does with the same text, group and
 * hooks. Handle yields a card or null and testSampleMessage a report, and for each row the two
 * must agree. A further call without a group has to pass under the same hooks.
 */
import {expect, test} from 'vitest';
import {SAMPLE_TEST_MESSAGES} from '../core/filters/sample-messages';
import {AIRPORT_RIDE, airportFilter, startPipeline} from './fixture';
import type {RidePipelineHooks} from './pipeline-hooks';
import {testSampleMessage} from './sample-test';

const group = {id: '7301840029175530861', name: 'Xe Nội Bài'};
const tryIn = (where: typeof group | null, hooks: Partial<RidePipelineHooks> = {}, text = AIRPORT_RIDE) =>
  testSampleMessage(startPipeline(hooks).hooks, text, where);

const rule = {groupId: group.id, groupName: group.name, mode: 'NORMAL', updatedAtMs: 0} as const;

test.each<[string, Partial<RidePipelineHooks>, isMuted: boolean, passed: boolean]>([
  ['a watched group', {getWatchedGroupIds: () => [group.id]}, false, true],
  ['one that is not watched', {getWatchedGroupIds: () => ['1']}, true, false],
  ['one whose name holds a muted word', {getBlockedGroupNames: () => ['nội bài']}, true, false],
  ['a muted one', {getGroupRules: () => [{...rule, mode: 'MUTED'}]}, true, false],
  ['one with a higher floor', {getGroupRules: () => [{...rule, minPriceVnd: 300_000}]}, false, false],
  ['a filter for other groups', {getFilters: () => [{...airportFilter, enabledGroupIds: ['1']}]}, false, false],
  [
    'a filter that knows the group by another id',
    {getFilters: () => [{...airportFilter, enabledGroupIds: ['nls_1']}], resolveGroupAliases: () => ['nls_1']},
    false,
    true,
  ],
  ['a filter with a built-in cluster', {getLocationClusters: () => [], getFilters: () => [withCluster]}, false, true],
])('the tester promises what the pipeline does: %s', async (_, hooks, isGroupMuted, passed) => {
  // The real pipeline goes first: null instead of a card means that the ride was dropped.
  const {handle} = startPipeline(hooks);
  expect((await handle(AIRPORT_RIDE, {groupId: group.id, groupName: group.name})) !== null).toBe(passed);
  const result = tryIn(group, hooks);
  // The array must match in length too, so there has to be exactly one filter row.
  expect(result).toMatchObject({isGroupMuted, filterRows: [{passed}]});
  expect(result.bestMatch !== null).toBe(passed);
  expect(tryIn(null, hooks).filterRows).toMatchObject([{passed: true}]);
});

/**
 * Declared below the table, which works because its row reads it inside a function, when the test
 * runs. Its origin can come from a built-in cluster only, as that row hands out no clusters.
 */
const withCluster = {...airportFilter, originIds: [], originClusterIds: ['cluster-noibai']};

test('each sample reads as its label says', () => {
  const passed = SAMPLE_TEST_MESSAGES.map(({text}) => tryIn(null, {}, text).filterRows.map(row => row.passed));
  // In the order of the samples: whoever adds or moves one changes this list too.
  expect(passed).toEqual([[true], [false], [true], [false]]);
  expect(tryIn(null, {}, 'Chào').filterRows[0]?.detailText).toMatch(/./);
});
