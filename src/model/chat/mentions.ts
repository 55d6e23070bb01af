import {compareNames} from '../../base/compare-names';
import {foldSearchText} from '../../core/text/ride-text';
import {isMadeUpSenderId} from '../../store/blocked-senders';
import type {LiveChatMessage} from '../../store/chat-message';
import type {ChatMember, ChatMention} from './composer-state';

/** Where a mention stands in its text, in UTF-16 units. */
interface BoundedMention extends ChatMention {
  pos: number;
  len: number;
}

const CAPITALS = 'A-ZÀÁẠẢÃÂẦẤẬẨẪĂẰẮẶẲẴÈÉẸẺẼÊỀẾỆỂỄÌÍỊỈĨÒÓỌỎÕÔỒỐỘỔỖƠỜỚỢỞỠÙÚỤỦŨƯỪỨỰỬỮỲÝỴỶỸĐ';
const LETTERS = `${CAPITALS}${CAPITALS.toLowerCase()}0-9_`;
const NAME_CHARACTER = new RegExp(`[${LETTERS}]`);
const WORD_REST = `[${LETTERS}]*(?:[._-][${LETTERS}]+)*`;

/** What looks like a mention: everybody, or a name of up to three words. */
export const MENTION_TOKEN_REGEX = new RegExp(
  `(?<![${LETTERS}])@(?:[Tt]ất[ \\t]+[Cc]ả|[Aa][Ll][Ll](?![${LETTERS}])|[${LETTERS}]${WORD_REST}(?:[ \\t]+[${CAPITALS}]${WORD_REST}){0,2})`,
  'g',
);

/** The name that the driver has begun to type. */
const MENTION_TRIGGER_REGEX = /(?<!\S)@([^\s@]{0,24})$/;

interface TextPart {
  text: string;
  isMention: boolean;
}

/** Whoever a mention names, and whether the group has him. */
export function splitAtMentions(text: string): TextPart[] {
  const parts: TextPart[] = [];
  let end = 0;
  for (const {0: token, index} of text.includes('@') ? text.matchAll(MENTION_TOKEN_REGEX) : []) {
    if (index > end) parts.push({text: text.slice(end, index), isMention: false});
    parts.push({text: token, isMention: true});
    end = index + token.length;
  }
  if (end < text.length) parts.push({text: text.slice(end), isMention: false});
  return parts;
}

type Range = Pick<BoundedMention, 'pos' | 'len'>;

/** Of an "@name" with a word's end on both sides, outside the ranges that others have. -1: there is none. */
export function findBoundedMentionPos(text: string, token: string, claimed: readonly Range[] = []): number {
  const [line, wanted] = [lower(text), lower(token)];
  const {length} = wanted;
  for (let pos = line.indexOf(wanted); length > 0 && pos >= 0; pos = line.indexOf(wanted, pos + 1)) {
    const isBounded = /^\s?$/.test(line.charAt(pos - 1)) && !NAME_CHARACTER.test(line.charAt(pos + length));
    if (isBounded && !overlapsClaimedRange(pos, pos + length, claimed)) return pos;
  }
  return -1;
}

/** The end is just past the last character. Ranges that only touch do not overlap. */
export const overlapsClaimedRange = (start: number, end: number, ranges: readonly Range[] = []): boolean =>
  ranges.some(({pos, len}) => start < pos + len && end > pos);

/** A small letter stands where the capital one stood: this one's would take two places. */
const lower = (text: string) => text.replaceAll('İ', 'i').toLowerCase();

/** Each member once. "@Anh Ba" is his before it can be "@Anh". */
export function resolveBoundedMentions(text: string, mentions: readonly ChatMention[]): BoundedMention[] {
  const wanted = new Map<string, ChatMention>();
  for (const mention of mentions) {
    const [uid, displayName] = [mention.uid.trim(), mention.displayName.trim()];
    if (uid && displayName && !wanted.has(uid)) wanted.set(uid, {uid, displayName});
  }
  const found: BoundedMention[] = [];
  for (const mention of [...wanted.values()].sort((a, b) => b.displayName.length - a.displayName.length)) {
    const token = `@${mention.displayName}`;
    const pos = findBoundedMentionPos(text, token, found);
    if (pos >= 0) found.push({...mention, pos, len: token.length});
  }
  return found.sort((a, b) => a.pos - b.pos);
}

/** As the messenger wants them; "-1" is everybody. */
export const computeWireMentions = (text: string, mentions: readonly ChatMention[]) =>
  resolveBoundedMentions(text, mentions).map(({uid, pos, len}) => ({
    uid,
    pos,
    len,
    type: uid === '-1' ? (1 as const) : (0 as const),
  }));

/** Those who are still named in the text: the same list where that is all of them. */
export function keepNamed(text: string, picked: readonly ChatMention[]): readonly ChatMention[] {
  if (picked.length === 0) return picked;
  const named = resolveBoundedMentions(text, picked);
  const isSame =
    named.length === picked.length &&
    named.every(({uid, displayName}, at) => uid === picked[at]?.uid && displayName === picked[at]?.displayName);
  return isSame ? picked : named.map(({uid, displayName}) => ({uid, displayName}));
}

/** Null: no name is being typed. */
export const findMentionQuery = (text: string): string | null => MENTION_TRIGGER_REGEX.exec(text)?.[1] ?? null;

/** At most six; names that begin like the query first. */
export function suggestMembers(text: string, members: readonly ChatMember[]): readonly ChatMember[] {
  const query = findMentionQuery(text);
  if (query === null) return NOBODY;
  const wanted = foldSearchText(query);
  const named = members.filter(({displayName}) => displayName.trim());
  if (!wanted) return named.slice(0, MAX_SUGGESTIONS);
  return named
    .map(member => ({member, place: foldSearchText(member.displayName).indexOf(wanted)}))
    .filter(({place}) => place >= 0)
    .sort(
      (a, b) => Math.min(a.place, 1) - Math.min(b.place, 1) || compareNames(a.member.displayName, b.member.displayName),
    )
    .slice(0, MAX_SUGGESTIONS)
    .map(({member}) => member);
}

const NOBODY: readonly ChatMember[] = [];
const MAX_SUGGESTIONS = 6;

/** Puts a name where one has been begun, else at the end. */
export function writeMention(text: string, displayName: string): string {
  const at = MENTION_TRIGGER_REGEX.exec(text)?.index ?? text.length;
  return `${text.slice(0, at)}@${displayName} `;
}

/** Begins a mention. */
export const writeAtSign = (text: string): string => `${text}${/\S$/.test(text) ? ' ' : ''}@`;

/** Not himself; and people whom only the messenger's web page has shown have no id to mention them by. */
export const canTagSender = (quote: LiveChatMessage | null): quote is LiveChatMessage =>
  quote?.threadType === 'GROUP' &&
  !quote.outgoing &&
  !isMadeUpSenderId(quote.senderId) &&
  quote.senderName.trim() !== '';

/** Names whoever is answered, unless the text does so already. */
export function tagSender(
  text: string,
  picked: readonly ChatMention[],
  quote: LiveChatMessage,
): {text: string; mentions: ChatMention[]} {
  const sender = {uid: quote.senderId, displayName: quote.senderName.trim()};
  const others = picked.filter(({uid}) => uid !== sender.uid);
  const token = `@${sender.displayName}`;
  const isNamed = findBoundedMentionPos(text, token, resolveBoundedMentions(text, others)) >= 0;
  return {text: isNamed ? text : `${token} ${text}`, mentions: [sender, ...others]};
}
