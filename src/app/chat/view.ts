import {createStore} from 'zustand/vanilla';
import {shallow} from 'zustand/vanilla/shallow';
import type {OpenThread} from '../../model/chat/conversation';
import type {ChatSheet} from '../../model/chat/sheets';
import type {Base} from '../base';
import {follow, type Readable, watch} from '../base/watch';
import type {Groups} from '../groups';
import type {ChatSubViewRequest, Nav} from '../nav';
import type {Zalo} from '../zalo';

/** What the messenger's tab shows while the driver is signed in. */
interface ChatView {
  subView: 'CHAT' | 'GROUPS';
  /** The chosen conversation; it may have no message yet. */
  thread: OpenThread | null;
  /** The open conversation fills a narrow screen. */
  isRoomOpen: boolean;
  /** Brought by a request, for the composer to take. */
  draftText: string;
  /** The messenger's own page; also while the driver signs in. */
  isWebPageShown: boolean;
  sheet: ChatSheet | null;
}

const BEGINNING: ChatView = {
  subView: 'CHAT',
  thread: null,
  isRoomOpen: false,
  draftText: '',
  isWebPageShown: false,
  sheet: null,
};

const NEEDS_NO_LOGIN: ReadonlySet<ChatSheet['kind']> = new Set(['options', 'blocked']);

export type View = ReturnType<typeof createView>;

export function createView({saved, life, nav, groups, zalo}: Base & {nav: Nav; groups: Groups; zalo: Zalo}) {
  const state = createStore<ChatView>(() => BEGINNING);
  const {getState, setState} = state;
  let wasLive = false;

  const watchesNone = () => saved.getState().selectedZaloGroupIds.length === 0;

  function openGroups() {
    setState({subView: 'GROUPS'});
    if (groups.state.getState().discoveredGroups.length === 0) void zalo.onScanGroups();
  }

  /** The one that is open already is opened anew. */
  const openThread = (thread: OpenThread, draftText = '') =>
    setState({subView: 'CHAT', thread: {...thread}, isRoomOpen: true, draftText});

  function showWebPage(isWebPageShown: boolean) {
    if (isWebPageShown === getState().isWebPageShown) return;
    setState({isWebPageShown});
    zalo.onToggleRawWebView(isWebPageShown);
  }

  const openSheet = (sheet: ChatSheet) => setState({sheet});

  /** The tab was opened or left, or a login has begun or ended. */
  function begin(isLive: boolean) {
    const {sheet} = getState();
    showWebPage(false);
    setState({...BEGINNING, sheet: sheet && NEEDS_NO_LOGIN.has(sheet.kind) ? sheet : null});
    if (isLive && watchesNone()) openGroups();
  }

  /** The driver was sent here from another tab. */
  function answer(request: ChatSubViewRequest) {
    if (request.view === 'QR') {
      openSheet({kind: 'options'}); // There the driver sees his login.
      return;
    }
    showWebPage(false);
    if (request.view === 'CHAT') {
      const {threadId, threadName = threadId, scope: threadType, draftText} = request;
      openThread({threadId, threadName, threadType}, draftText);
    } else {
      openGroups();
    }
  }

  function look() {
    const {activeTab, requestedSubView} = nav.state.getState();
    const isOpen = activeTab === 'zalo';
    const isLive = isOpen && zalo.status.getState().hasLinkedSession;
    return {isLive, request: isOpen ? requestedSubView : null};
  }

  function adapt({isLive, request}: ReturnType<typeof look>) {
    if (isLive !== wasLive) {
      wasLive = isLive;
      begin(isLive);
    }
    // Without a login the code is on screen anyway; whatever else is asked for waits for it.
    if (!request || !(isLive || request.view === 'QR')) return;
    nav.onConsumeRequestedSubView();
    if (isLive) answer(request);
  }

  return {
    view: state as Readable<ChatView>,
    startView() {
      life.add(follow([nav.state, zalo.status], look, adapt, shallow));
      life.add(
        zalo.on('groupsFound', () => {
          if (wasLive && watchesNone() && !getState().isRoomOpen) setState({subView: 'GROUPS'});
        }),
      );
      // Another driver, or the same one with another account, is in other groups.
      const offerGroups = (now: string, before: string) => {
        if (now && before) nav.onOpenZaloGroups();
      };
      life.add(watch(saved, ({acceptsAs}) => acceptsAs, offerGroups));
    },

    openGroups,
    openInbox: () => setState({subView: 'CHAT', isRoomOpen: false}),
    openThread,
    /** Beside the list something stands from the start; it never takes the place of what is open. */
    chooseThread(thread: OpenThread) {
      if (!getState().thread) setState({thread, draftText: ''});
    },
    /** Back to the list. In a wide window the conversation stays beside it. */
    leaveRoom: () => setState({isRoomOpen: false}),
    showWebPage,
    openSheet,
    closeSheet: () => setState({sheet: null}),
  };
}
