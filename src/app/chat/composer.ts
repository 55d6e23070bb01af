import {isNumericGroupId} from '../../core/same-group';
import {extractVietnamesePhones} from '../../model/broadcast/phone-mask';
import type {ChatMention, ComposerState, ComposerTask} from '../../model/chat/composer-state';
import type {OpenThread} from '../../model/chat/conversation';
import {
  canTagSender,
  findMentionQuery,
  keepNamed,
  suggestMembers,
  tagSender,
  writeAtSign,
  writeMention,
} from '../../model/chat/mentions';
import {appendDictatedText} from '../../model/dictation-text';
import type {LiveChatMessage} from '../../store/chat-message';
import {remembered} from '../base/remembered';
import {follow, watch} from '../base/watch';
import type {Actions} from './actions';
import type {ChatTools} from './chat-tools';
import type {Room} from './room';
import type {Sending} from './sending';

/** What belongs to one conversation, unlike the text. */
type Extras = Pick<ComposerState, 'quoteTarget' | 'tagQuotedSender' | 'pendingPhoto'>;
const NO_EXTRAS: Extras = {quoteTarget: null, tagQuotedSender: false, pendingPhoto: null};

/** What goes along with a text that is on its way. Only its success drops it, wherever the driver is by then. */
interface Underway {
  threadId: string;
  extras: Extras;
  /** Since when it stands in the composer. */
  visit: number;
  hasFailed: boolean;
}

export type Composer = ReturnType<typeof createComposer>;

/** What the driver writes. One text for all conversations: it goes along, and outlives the tab. Only a customer's number does not. */
export function createComposer(tools: ChatTools & {actions: Actions; sending: Sending; room: Room}) {
  const {outside, life, state, view, composing, actions, sending, room} = tools;
  const {getState, setState} = composing.state;
  const openThread = () => view.getState().thread;
  const underway = new Set<Underway>();
  const membersAskedAtMs = new Map<string, number>();
  let lastThread: OpenThread | null = null;
  /** Where the text was last written. */
  let addressee: OpenThread | null = null;
  /** By conversation: texts that do not go along. */
  const waiting = new Map<string, string>();
  /** Counts how often the driver has come or gone: what is in the composer belongs to one visit. */
  let visit = 0;

  /** What is still on its way there, or could not be sent, stands ready again. */
  function enter(thread: OpenThread | null) {
    const {draftText} = view.getState();
    if (thread) changeAddressee(thread);
    // Who was called away in the middle of an answer finds its quote beside his words: alone they tell the group nothing.
    const isSame = thread?.threadId === lastThread?.threadId;
    const goesOn = !thread || (isSame && !draftText && getState().composerText.trim());
    lastThread = thread ?? lastThread;
    visit++;
    let extras: Partial<Extras> = goesOn ? {pendingPhoto: null} : NO_EXTRAS;
    for (const one of underway) {
      if (one.threadId !== thread?.threadId) continue;
      extras = one.extras;
      one.visit = visit;
      if (one.hasFailed) underway.delete(one);
    }
    setState({...extras, attachMenuOpen: false});
    if (thread && draftText) {
      setState({composerText: draftText, pickedMentions: []});
      addressee = thread; // The same words may have stood there for somebody else.
    }
    askWhoIsMeant(); // A name that was begun goes along with the text.
  }

  /** A number that was written for one person waits with him, and the next one finds none of it. */
  function changeAddressee(thread: OpenThread) {
    const {threadId} = thread;
    const {composerText} = getState();
    if (!addressee || addressee.threadId === threadId) return;
    const isPrivate = addressee.threadType === 'USER' && extractVietnamesePhones(composerText).length > 0;
    const own = waiting.get(threadId);
    if (!isPrivate && !own) return;
    if (composerText.trim()) waiting.set(addressee.threadId, composerText);
    waiting.delete(threadId);
    setState({composerText: own ?? '', pickedMentions: []});
    addressee = thread; // Also where the driver writes nothing there.
  }

  function leaveRoom(isRoomOpen: boolean) {
    if (isRoomOpen) return;
    visit++;
    setState({attachMenuOpen: false});
  }

  /** Names that were picked in another group do not count in the open one. */
  function pickedHere(): readonly ChatMention[] {
    const {pickedMentions, mentionsThreadId} = getState();
    const thread = openThread();
    return thread?.threadType === 'GROUP' && thread.threadId === mentionsThreadId ? pickedMentions : [];
  }

  function setText(composerText: string, picked = getState().pickedMentions) {
    setState({composerText, pickedMentions: keepNamed(composerText, picked)});
  }

  function requestMembers(pauseMs: number) {
    const {threadId = ''} = openThread() ?? {};
    const now = Date.now();
    if (!isNumericGroupId(threadId)) return; // Only its name is known.
    if (now - (membersAskedAtMs.get(threadId) ?? -Infinity) < pauseMs) return;
    membersAskedAtMs.set(threadId, now);
    actions.handleRequestGroupMembers(threadId);
  }

  /** Gets the members for whoever is typing a name, also when their list came or went meanwhile. */
  function askWhoIsMeant() {
    const thread = openThread();
    if (thread?.threadType !== 'GROUP' || findMentionQuery(getState().composerText) === null) return;
    if (!state.getState().groupMembersByGroupId.get(thread.threadId)?.length) requestMembers(15_000);
  }

  const suggest = remembered(suggestMembers);

  /** Sends what stands in the composer, and clears that alone: what the driver has changed meanwhile stays. */
  async function deliver(thread: OpenThread, send: () => Promise<boolean>): Promise<boolean> {
    const {composerText, quoteTarget, tagQuotedSender, pendingPhoto} = getState();
    const own: Underway = {
      threadId: thread.threadId,
      extras: {quoteTarget, tagQuotedSender, pendingPhoto},
      visit,
      hasFailed: false,
    };
    underway.add(own);
    const isSent = await send();
    if (!isSent) {
      own.hasFailed = true;
      if (own.visit === visit) underway.delete(own); // It still stands there.
      return false;
    }
    underway.delete(own);
    if (waiting.get(thread.threadId) === composerText) waiting.delete(thread.threadId);
    const now = getState();
    setText(withoutSent(now.composerText, composerText));
    if (now.quoteTarget === quoteTarget) setState({quoteTarget: null, tagQuotedSender: false});
    if (now.pendingPhoto === pendingPhoto) setState({pendingPhoto: null});
    room.dropUnreadLine(thread.threadId);
    return true;
  }

  return {
    state: composing.state,
    start() {
      life.add(follow([view], openThread, enter));
      life.add(
        watch(
          composing.state,
          ({composerText}) => composerText,
          () => {
            addressee = lastThread; // Dictated words may come after he has left.
          },
        ),
      );
      life.add(follow([view], () => view.getState().isRoomOpen, leaveRoom));
    },
    /** Whom the text that stands there is for. */
    findAddressee: () => (getState().composerText.trim() ? addressee : null),
    handleChatInputChange(text: string) {
      setText(text);
      askWhoIsMeant();
    },
    appendDictated: (words: string) => setState({composerText: appendDictatedText(getState().composerText, words)}),

    mentionSuggestions() {
      const thread = openThread();
      const members = thread?.threadType === 'GROUP' && state.getState().groupMembersByGroupId.get(thread.threadId);
      return suggest(getState().composerText, members || NOBODY);
    },
    pickMention({uid, displayName}: ChatMention) {
      const thread = openThread();
      const name = displayName.trim();
      if (!thread || !name) return;
      const picked = [...pickedHere().filter(other => other.uid !== uid), {uid, displayName: name}];
      setState({mentionsThreadId: thread.threadId});
      setText(writeMention(getState().composerText, name), picked);
    },
    handleInsertAtSign() {
      if (openThread()?.threadType !== 'GROUP') return;
      setState({attachMenuOpen: false, composerText: writeAtSign(getState().composerText)});
      requestMembers(5000);
    },

    setQuoteTarget: (quoteTarget: LiveChatMessage | null) => setState({quoteTarget, tagQuotedSender: false}),
    toggleTagQuotedSender: () => setState(({tagQuotedSender}) => ({tagQuotedSender: !tagQuotedSender})),
    setAttachMenuOpen: (attachMenuOpen: boolean) => setState({attachMenuOpen}),
    dropPhoto: () => setState({pendingPhoto: null}),

    async handlePickPhoto() {
      if (composing.isBusy('photo')) return;
      await composing.once('picking', async () => {
        const pendingPhoto = await sending.handlePickImageForChat();
        if (pendingPhoto) setState({pendingPhoto, attachMenuOpen: false});
        return pendingPhoto !== null;
      });
    },

    async handleSendCurrentLocation(): Promise<boolean> {
      const thread = openThread();
      if (!thread) {
        outside.toast('Hãy chọn 1 nhóm trước khi gửi vị trí.', 'warning', 3000);
        return false;
      }
      const isSent = await sending.handleSendCurrentLocation(thread);
      if (isSent) setState({attachMenuOpen: false});
      return isSent;
    },

    /** The photo, or else the text. Answers whether it went out. */
    async send(): Promise<boolean> {
      const thread = openThread();
      const {composerText, quoteTarget: quote, tagQuotedSender, pendingPhoto} = getState();
      const text = composerText.trim();
      const task: ComposerTask = pendingPhoto ? 'photo' : 'text';
      setState({attachMenuOpen: false});
      if (!thread || composing.isBusy(task) || !(text || pendingPhoto)) return false;
      if (pendingPhoto) return deliver(thread, () => sending.handleSendPhotoMessage(thread, pendingPhoto, text));

      const picked = pickedHere();
      const tagged = tagQuotedSender && canTagSender(quote) ? tagSender(text, picked, quote) : {text, mentions: picked};
      return deliver(thread, () => sending.sendText(thread, {...tagged, quote}));
    },
  };
}

const NOBODY = [] as const;

/** "ok" goes out of "ok anh ơi"; "oke" is another word. */
function withoutSent(text: string, sent: string): string {
  const said = sent.trimEnd();
  const rest = text.slice(said.length);
  return text.startsWith(said) && /^(?:\s|$)/.test(rest) ? rest.trimStart() : text;
}
