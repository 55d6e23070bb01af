import {isRecord} from '../../base/guards';
import {withoutUndefined} from '../../base/without-undefined';
import {ZaloDirectError} from '../wire/errors';
import {asString, firstNonEmptyId, firstNonEmptyString, firstNumber, parseRecord} from '../wire/raw-values';
import {FIELD, type ThreadType} from '../wire/wire-names';

interface ZaloReactionPreset {
  emoji: string;
  /** The messenger's code, which begins with "/-" or ":". */
  rIcon: string;
  rType: number;
  labelVi: string;
}

/** In the order of the picker. The messenger's own codes replace those of 👍, ❤️, 😢 and 👌. */
export const ZALO_REACTION_PRESETS: readonly ZaloReactionPreset[] = [
  {emoji: '👍', rIcon: '/-like', rType: 5, labelVi: 'Thích'},
  {emoji: '❤️', rIcon: '/-heart', rType: 3, labelVi: 'Yêu thích'},
  {emoji: '😂', rIcon: ':>', rType: 0, labelVi: 'Haha'},
  {emoji: '😮', rIcon: ':o', rType: 1, labelVi: 'Wow'},
  {emoji: '😢', rIcon: ':(', rType: 2, labelVi: 'Buồn'},
  {emoji: '😠', rIcon: ':-h', rType: 4, labelVi: 'Giận'},
  {emoji: '👌', rIcon: '/-ok', rType: 131, labelVi: 'OK'},
];
const LIKE = 5;
const REMOVED = -1;

const emojiByIcon = new Map([
  ...ZALO_REACTION_PRESETS.map(({rIcon, emoji}) => [rIcon, emoji] as const),
  [':O', '😮'],
  [':-H', '😠'],
]);
const emojiByType = new Map<number | undefined, string>(ZALO_REACTION_PRESETS.map(({rType, emoji}) => [rType, emoji]));

/** Empty: no reaction, or one that the app cannot show. */
export function mapZaloReactionToEmoji(icon: unknown, rType?: number): string {
  if (rType === REMOVED) return '';
  const code = firstNonEmptyString(icon) ?? '';
  return emojiByIcon.get(code) ?? emojiByType.get(rType) ?? (/^(\/-|:)/.test(code) ? '' : code);
}

/** By emoji, or by the messenger's icon or type. */
interface ReactionWish {
  emoji?: string | undefined;
  rIcon?: string | undefined;
  rType?: number | undefined;
  remove?: boolean | undefined;
}

type ReactionChoice = Pick<ZaloReactionPreset, 'emoji' | 'rIcon' | 'rType'>;

/** What to send for it. Throws when the wish names no reaction, or one that the messenger does not have. */
export function chooseReaction({emoji, rIcon, rType, remove}: ReactionWish): ReactionChoice {
  const wanted = (rIcon ?? emoji)?.trim();
  if (remove || rType === REMOVED || wanted === '') return {emoji: '', rIcon: '', rType: REMOVED};
  if (wanted === undefined) {
    if (rType === undefined) throw new ZaloDirectError('INVALID_INPUT', 'No reaction given');
    const preset = ZALO_REACTION_PRESETS.find(known => known.rType === rType);
    if (!preset) throw new ZaloDirectError('INVALID_INPUT', `Unsupported reaction rType: ${rType}`);
    return {emoji: preset.emoji, rIcon: preset.rIcon, rType};
  }
  // A heart is often typed without the mark that makes it red.
  const isNamed = (preset: ZaloReactionPreset) =>
    preset.rIcon === wanted || (rIcon === undefined && [wanted, `${wanted}\uFE0F`].includes(preset.emoji));
  const preset = ZALO_REACTION_PRESETS.find(isNamed);
  const type = rType ?? preset?.rType ?? LIKE;
  return {
    emoji: preset?.emoji ?? mapZaloReactionToEmoji(wanted, type),
    rIcon: preset?.rIcon ?? wanted,
    rType: type,
  };
}

interface ZaloReactionParseContext {
  /** The command of the frame. */
  cmd: number;
  threadType: ThreadType;
  /** Empty before the login has told it. */
  ownUid: string;
  receivedAtMs: number;
}

/** Somebody reacted to one message, or took the reaction back. */
export interface ZaloReactionEvent {
  cmd: number;
  threadType: ThreadType;
  raw: Record<string, unknown>;
  receivedAtMs: number;
  targetMsgId?: string;
  targetCliMsgId?: string;
  threadId?: string;
  senderId?: string;
  rIcon?: string;
  rType?: number;
  /** Known of some reactions that are taken back, too: the emoji's count goes down. */
  emoji?: string;
  isRemoved: boolean;
}

/** One event for each message reacted to; always at least one. */
export function parseRawReactionEvents(
  raw: Record<string, unknown>,
  {cmd, threadType, ownUid, receivedAtMs}: ZaloReactionParseContext,
): ZaloReactionEvent[] {
  const content = parseRecord(raw[FIELD.content]) ?? {};
  const actor = asString(raw[FIELD.sender] ?? raw[FIELD.secondActor] ?? raw[FIELD.thirdActor]).trim();
  const senderId = actor === '0' ? ownUid : actor;
  const isSelf = actor === '0' || (actor !== '' && actor === ownUid);
  const thread = asString(
    raw[FIELD.recipient] ?? raw[FIELD.groupId] ?? raw[FIELD.thirdThread] ?? raw[FIELD.fourthThread],
  ).trim();

  const icons = [content[FIELD.reactionIcon], raw[FIELD.reactionIcon]];
  const rIcon = firstNonEmptyString(...icons);
  const rType = firstNumber(content[FIELD.reactionType], raw[FIELD.reactionType]);
  const isRemoved =
    rType === REMOVED || icons.includes('') || [content[FIELD.removedFlag], raw[FIELD.removedFlag]].includes(true);

  const listed = content[FIELD.targetList] ?? raw[FIELD.targetList];
  const targets = (Array.isArray(listed) ? listed : [listed]).filter(isRecord);
  return (targets.length > 0 ? targets : [{}]).map(target =>
    withoutUndefined({
      cmd,
      threadType,
      raw,
      receivedAtMs,
      targetMsgId: firstNonEmptyId(
        target[FIELD.firstTargetId],
        target[FIELD.globalMessageId],
        target[FIELD.messageId],
        content[FIELD.firstTargetId],
        content[FIELD.secondTargetId],
        raw[FIELD.firstTargetId],
        raw[FIELD.secondTargetId],
        raw[FIELD.messageId],
      ),
      targetCliMsgId: firstNonEmptyId(
        target[FIELD.firstTargetClientId],
        target[FIELD.clientMessageId],
        content[FIELD.firstTargetClientId],
        content[FIELD.secondTargetClientId],
        raw[FIELD.firstTargetClientId],
        raw[FIELD.secondTargetClientId],
        raw[FIELD.clientMessageId],
      ),
      threadId: (threadType === 'USER' && !isSelf && senderId) || thread || undefined,
      senderId: senderId || undefined,
      rIcon,
      rType,
      emoji: mapZaloReactionToEmoji(rIcon, isRemoved ? undefined : rType) || undefined,
      isRemoved,
    }),
  );
}

export const parseRawReactionEvent = (
  raw: Record<string, unknown>,
  context: ZaloReactionParseContext,
): ZaloReactionEvent | undefined => parseRawReactionEvents(raw, context)[0];
