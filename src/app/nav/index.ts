import {createStore} from 'zustand/vanilla';
import type {Base} from '../base';
import type {Readable} from '../base/watch';

export type Tab = 'canh-me' | 'zalo' | 'pass' | 'routes' | 'settings' | 'map';

interface NavState {
  activeTab: Tab;
  /** The rides fill the screen: no rail, no tab bar. Only on their own tab. */
  focusFullscreen: boolean;
  requestedSubView: ChatSubViewRequest | null;
  keyboardVisible: boolean;
  /** The first steps with the app. */
  onboardingVisible: boolean;
  historyVisible: boolean;
  /** The sheet of the road being driven. */
  corridorSheetVisible: boolean;
}

/** What the messenger's tab is to show when it opens. */
export type ChatSubViewRequest =
  | {view: 'QR' | 'GROUPS'}
  | {view: 'CHAT'; threadId: string; threadName?: string; scope: 'GROUP' | 'USER'; draftText?: string};

export type Nav = ReturnType<typeof createNav>;

/** Which view is open. */
export function createNav({outside, saved, life}: Base) {
  const state = createStore<NavState>(() => ({
    activeTab: 'canh-me',
    focusFullscreen: false,
    requestedSubView: null,
    keyboardVisible: false,
    onboardingVisible: !saved.getState().driverProfile.onboardingCompleted,
    historyVisible: false,
    corridorSheetVisible: false,
  }));
  const {getState, setState} = state;
  let lastBackPressAtMs = 0;

  const openTab = (activeTab: Tab) =>
    setState(({focusFullscreen}) => ({activeTab, focusFullscreen: focusFullscreen && activeTab === 'canh-me'}));

  function openSubView(requestedSubView: ChatSubViewRequest) {
    setState({requestedSubView});
    openTab('zalo');
  }

  /** The first of two presses only tells the driver what the second will do. */
  function isLeaving(): boolean {
    const now = Date.now();
    if (now - lastBackPressAtMs < 2000) return true;
    lastBackPressAtMs = now;
    outside.toast('Bấm quay lại lần nữa để thoát Pelmor', 'warning', 2000);
    return false;
  }

  /** An open modal keeps the press to itself. */
  function goBack(): boolean {
    const {activeTab, focusFullscreen} = getState();
    if (focusFullscreen) {
      setState({focusFullscreen: false});
      return true;
    }
    if (activeTab !== 'canh-me') {
      openTab('canh-me');
      return true;
    }
    return !isLeaving();
  }

  return {
    state: state as Readable<NavState>,
    start() {
      life.add(outside.onKeyboard(keyboardVisible => setState({keyboardVisible})));
      life.add(outside.onBack(goBack));
    },

    openTab,
    openZaloTab: () => openTab('zalo'),
    openFiltersTab: () => openTab('routes'),
    onToggleFocusFullscreen: () =>
      setState(({activeTab, focusFullscreen}) => ({focusFullscreen: !focusFullscreen && activeTab === 'canh-me'})),

    openSubView,
    onOpenZaloGroups: () => openSubView({view: 'GROUPS'}),
    onConsumeRequestedSubView: () => setState({requestedSubView: null}),

    openHistory: () => setState({historyVisible: true}),
    closeHistory: () => setState({historyVisible: false}),
    openCorridorSheet: () => setState({corridorSheetVisible: true}),
    closeCorridorSheet: () => setState({corridorSheetVisible: false}),
    restartOnboarding: () => setState({onboardingVisible: true}),
    /** The phone has got its settings from elsewhere. */
    hideOnboarding: () => setState({onboardingVisible: false}),
    /** A modal has the press already, and cannot leave it to the phone. */
    leaveFromModal: () => isLeaving() && outside.exitApp(),
    closeOnboarding() {
      setState({onboardingVisible: false});
      openTab('canh-me');
    },
  };
}
