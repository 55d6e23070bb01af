import {expect, test} from 'vitest';
import {FIELD} from '../wire/wire-names';
import {chooseReaction, mapZaloReactionToEmoji, parseRawReactionEvents, ZALO_REACTION_PRESETS} from './reactions';

const iconOf = (emoji: string) => ZALO_REACTION_PRESETS.find(preset => preset.emoji === emoji)?.rIcon ?? '';
const [heart, crying] = [iconOf('❤️'), iconOf('😢')];

test.each([
  [' :O ', 5, '😮'],
  [undefined, 131, '👌'],
  ['🚗', undefined, '🚗'],
  ['🚗', 5, '👍'],
  ['/-unknown', undefined, ''],
  [':unknown', 99, ''],
  [heart, -1, ''],
])('icon %j of type %j shows as %j', (icon, type, emoji) => {
  expect(mapZaloReactionToEmoji(icon, type)).toBe(emoji);
});

const none = {emoji: '', rIcon: '', rType: -1};

test.each([
  [{emoji: ' \u2764 '}, {emoji: '❤️', rIcon: heart, rType: 3}],
  [{emoji: '🚗'}, {emoji: '👍', rIcon: '🚗', rType: 5}],
  [
    {rIcon: ' :> ', emoji: '👍'},
    {emoji: '😂', rIcon: ':>', rType: 0},
  ],
  [
    {rIcon: ':o', rType: 0},
    {emoji: '😮', rIcon: ':o', rType: 0},
  ],
  [{rType: 131}, {emoji: '👌', rIcon: iconOf('👌'), rType: 131}],
  [{emoji: '👍', remove: true}, none],
  [{emoji: ' '}, none],
  [{rType: -1}, none],
])('%j is sent as %j', (wish, choice) => {
  expect(chooseReaction(wish)).toEqual(choice);
});

test('a reaction that the messenger does not have is refused', () => {
  expect(() => chooseReaction({rType: 7})).toThrow('Unsupported reaction rType: 7');
  expect(() => chooseReaction({})).toThrow(expect.objectContaining({code: 'INVALID_INPUT'}));
});

const context = {cmd: 612, threadType: 'GROUP', ownUid: '11', receivedAtMs: 5} as const;

test('one event for each message reacted to', () => {
  const raw = {
    [FIELD.secondActor]: '55',
    [FIELD.groupId]: 66,
    [FIELD.content]: JSON.stringify({
      [FIELD.reactionIcon]: heart,
      [FIELD.targetList]: [{[FIELD.globalMessageId]: '71'}, null, {[FIELD.firstTargetId]: '0', [FIELD.messageId]: 72}],
    }),
    [FIELD.clientMessageId]: '8',
  };
  const event = {
    cmd: 612,
    threadType: 'GROUP',
    raw,
    receivedAtMs: 5,
    targetCliMsgId: '8',
    threadId: '66',
    senderId: '55',
    rIcon: heart,
    emoji: '❤️',
    isRemoved: false,
  };
  expect(parseRawReactionEvents(raw, context)).toStrictEqual([
    {...event, targetMsgId: '71'},
    {...event, targetMsgId: '72'},
  ]);
});

test.each([
  ['its type', {[FIELD.reactionIcon]: crying, [FIELD.reactionType]: '-1'}, '😢'],
  ['its flag', {[FIELD.reactionIcon]: crying, [FIELD.removedFlag]: true}, '😢'],
  ['an empty icon', {[FIELD.reactionIcon]: '', [FIELD.reactionType]: 5}, undefined],
])('a reaction taken back, known by %s, still tells which it was', (_, raw, emoji) => {
  const [event] = parseRawReactionEvents(raw, context);
  expect([event?.isRemoved, event?.emoji]).toEqual([true, emoji]);
});

test.each([
  ['55', {threadId: '55', senderId: '55'}],
  ['0', {threadId: '66', senderId: '11'}],
  ['11', {threadId: '66', senderId: '11'}],
])('a reaction by %s in a direct chat belongs to the other person', (sender, expected) => {
  const raw = {[FIELD.sender]: sender, [FIELD.recipient]: '66'};
  expect(parseRawReactionEvents(raw, {...context, threadType: 'USER'})).toEqual([expect.objectContaining(expected)]);
});

test('a reaction that names nothing is still one event', () => {
  for (const content of [undefined, '{broken}', [], {[FIELD.targetList]: 'x'}]) {
    const raw = {[FIELD.content]: content};
    expect(parseRawReactionEvents(raw, context)).toStrictEqual([
      {cmd: 612, threadType: 'GROUP', raw, receivedAtMs: 5, isRemoved: false},
    ]);
  }
});
