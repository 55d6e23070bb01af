import {withoutUndefined} from '../../base/without-undefined';
import {withNewFare} from '../../ride/new-fare';
import {isPoster} from '../../ride/ride-posts';
import {isClosed} from '../../ride/ride-state';
import {saysFree, seeksTaker} from '../../ride/ride-talk';
import {isBlockedByAnyName} from '../../store/blocked-senders';
import {isGroupNamedIn} from '../../store/group-lists';
import type {ZaloRealtimeMessage} from '../../zalo';
import type {IsFirst} from '../base/handled';
import type {ZaloClient} from '../outside';
import {answerIdsOf, toQuoteRef} from '../rides';
import type {InboxDeps} from '.';
import {listOffers} from './meant-offer';
import {createNaming, findPostTime, type NamedMessage, sayClaim, toChatMessage, toRideMessage} from './records';
import type {Talk} from './talk';

/** A message that comes so late is treated as a missed one: the phone has slept, or the line has stood still. */
const LATE_MS = 60_000;

/** What comes through the messenger's own line, as it comes. */
export function createLive(deps: InboxDeps, isFirst: IsFirst, talk: Talk) {
  const {saved, life, clock, groups, speech, zalo, chat, rides, broadcast} = deps;
  const nameMessage = createNaming(deps);
  const {findMeant, processGroupLifecycleMessage, hearPrivately, followOwnWords, catchUp, tell} = talk;

  async function handleDirectZaloMessage(client: ZaloClient, received: ZaloRealtimeMessage): Promise<void> {
    const message = nameMessage(received);
    const {isSelf, hasVoiceNote, voiceUrl} = message;
    const savesPower = saved.getState().uiSettings.powerSaverMode;
    // Voice notes of friends stay on the phone, unless the driver asks for their words.
    const isHeard =
      groups.isFromWatchedGroup(message) || rides.activeAcceptedRides().some(card => isPoster(message, card));
    const noteUrl = hasVoiceNote && !isSelf && !savesPower && isHeard ? voiceUrl : undefined;
    chat.appendLiveChatMessage(toChatMessage(message, noteUrl ? 'pending' : 'idle'));
    const isNew = isFirst(message);
    if (isSelf) followOwnWords(message);
    else if (!isNew) return;
    if (message.threadType === 'USER') hearPrivately(message);
    if (isSelf) return;
    chat.countUnread(message);

    const heard = noteUrl ? await putIntoWords(message, noteUrl) : undefined;
    const text = heard?.text || message.text;
    const claim = sayClaim(message, text);
    if (!claim || isGone(message)) return;
    if (heard?.text && message.threadType === 'USER') hearPrivately({...message, text});
    broadcast.takeClaim(message, claim, message.receivedAtMs);
    const {post, asked} = (message.quote && findMeant(message)) ?? {};
    const ownPost = post?.senderId === message.senderId && !asked ? post.text : ''; // Below it she speaks to all.
    // "Bác kia hỏng xe, ai đi giúp em"; what else she writes there may be for the driver who has it.
    const isFree = seeksTaker(text) || saysFree(text);
    const isAgain = listOffers(ownPost).length === 1 && listOffers(text).length === 0 && isFree;
    const taken = isAgain ? rides.cardsOf(message).filter(isClosed) : [];
    if (!text.trim() || processGroupLifecycleMessage({...message, text})) return;

    const receivedAtMs = findPostTime(message, zalo);
    const isLate = message.receivedAtMs - receivedAtMs > LATE_MS;
    const offer = toRideMessage(isLate ? {...message, receivedAtMs} : message, withNewFare(ownPost, text) ?? text);
    if (!offer) return;
    const card = await rides.pipeline.handleMessage(
      offer,
      withoutUndefined({zaloQuoteRef: toQuoteRef(message), voiceSttLatencyMs: heard?.latencyMs, silent: isLate}),
    );
    catchUp([message]);
    const free = rides.cardsOf(message).find(one => taken.some(({id}) => id === one.id) && rides.isOpen(one));
    // He has heard that it is another driver's.
    if (free && answerIdsOf(free).length > 0) tell({...message, text}, true);
    const found = card ?? (free && {...free, replyResult: null});
    if (found && !isLate && !life.over) await rides.autoAccept(found, client);
  }

  /** The message was deleted while its words were looked for, or the app has ended. */
  const isGone = (message: NamedMessage) => life.over || chat.isMessageRecalled(message);

  /** A voice note that nobody can put into words is played instead. */
  async function putIntoWords(message: NamedMessage, url: string) {
    const {base64 = '', mimeType = 'audio/mp4'} = (await chat.fetchVoiceNote(message.msgId, url)) ?? {};
    const {normalizedText: text, latencyMs} = await speech.transcribeVoiceNoteOfflineFirst(base64, mimeType);
    chat.patchLiveChatVoiceStt(message.msgId, text ? 'done' : 'failed', text);
    if (base64 && !text && mayPlay(message)) void chat.handlePlayVoiceNote(message.msgId, url);
    return {text, latencyMs};
  }

  function mayPlay(message: NamedMessage): boolean {
    const {blockedSenders, uiSettings, audioSettings} = saved.getState();
    const {threadId: groupId, groupName, senderId, senderName} = message;
    return (
      !isGone(message) &&
      groups.findRule({groupId, groupName})?.mode !== 'MUTED' &&
      !isGroupNamedIn(groups.otherBlockedNames(), {groupId, groupName}) &&
      !isBlockedByAnyName(blockedSenders, senderId, senderName) &&
      uiSettings.autoPlayVoiceOnSttFail &&
      audioSettings.ttsEnabled &&
      !clock.mustKeepQuiet()
    );
  }

  return handleDirectZaloMessage;
}
