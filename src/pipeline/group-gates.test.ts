import {expect, test} from 'vitest';
import type {GroupRule} from '../store/group-rules';
import {makeMessage, startPipeline} from './fixture';
import {collectGroupIdAliases, firstClosedGate, openRun} from './group-gates';

test('the ids of a group are all that are told of it, but another group of its name is not watched with it', () => {
  const rules: GroupRule[] = [{groupId: '67890', groupName: 'xe ghép', mode: 'NORMAL'}];
  const message = makeMessage('', {groupId: ' 12345 ', groupName: 'Xe Ghép'});
  expect(collectGroupIdAliases(message, rules, ['nls_1', '12345'])).toEqual(['12345', 'nls_1', '67890']);

  const {hooks} = startPipeline({getGroupRules: () => rules, getWatchedGroupIds: () => ['67890']});
  expect(firstClosedGate(openRun(hooks, message))).toMatchObject({outcome: 'UNWATCHED_GROUP'});
  expect(firstClosedGate(openRun(hooks, {...message, groupId: 'nls_1'}))).toBeUndefined();
});
