import {attempt} from '../../base/attempt';
import type {ZaloSessionCredentials} from '../../zalo';
import type {QrState, ZaloWebViewMessage} from '../../zalo/phone/native-bridge';
import type {Connection} from './connection';
import type {ZaloDeps} from './zalo-state';

export type Login = ReturnType<typeof createLogin>;

/** The messenger's web page: there the driver signs in, and it stands in while there is no line. */
export function createLogin({outside, saved, life, nav, groups, state, tell}: ZaloDeps, connection: Connection) {
  const {zaloBridge} = outside;
  const {getState, setState} = state;
  const showPage = () => void attempt(zaloBridge.resumeWebView, false);
  const showsPageCode = () => Boolean(getState().qrState?.fallbackWebView);

  /** The older login, if one was on its way, is given up. From here on only a connected line counts as a login. */
  function awaitCode(qrState: QrState | null) {
    connection.giveUpLogin();
    setState({qrState, isSigningIn: zaloBridge.supportsDirectTransport});
  }

  function awaitPageCode() {
    showPage();
    setState({qrState: {...blankQr(), fallbackWebView: true}});
  }

  function followQr({fallbackWebView, ...progress}: QrState) {
    if (fallbackWebView) showPage();
    const isPageCode = fallbackWebView ?? (!progress.fastHttp && showsPageCode());
    setState({qrState: {...progress, ...(isPageCode && {fallbackWebView: true})}});
  }

  function welcome(session: ZaloSessionCredentials) {
    tell('newLogin', undefined);
    setState({
      qrState: {...(getState().qrState ?? blankQr()), scanned: true, confirmed: true, updatedAtMs: Date.now()},
    });
    connection.connectNewLogin(session);
  }

  /** A connected app hears the same messages itself, and more of each. */
  function hearPage(message: ZaloWebViewMessage) {
    if (!getState().telemetry.wsConnected) tell('pageMessage', message);
  }

  return {
    start() {
      life.add(zaloBridge.addStateListener(stage => setState({stage})));
      life.add(zaloBridge.addGroupsListener(groups.addDiscovered));
      life.add(zaloBridge.addSessionReadyListener(welcome));
      life.add(zaloBridge.addQrStateListener(followQr));
      life.add(zaloBridge.addMessageListener(hearPage));
    },

    handleStartFastQr() {
      attempt(zaloBridge.parkWebView, false);
      awaitCode(null);
      if (!zaloBridge.startFastQrLogin()) awaitPageCode();
    },
    handleCancelFastQr: () => void zaloBridge.cancelFastQrLogin(),
    /** The login without the page takes too long. */
    takePageCode() {
      zaloBridge.cancelFastQrLogin();
      awaitPageCode();
    },
    onRefreshQr() {
      awaitCode({...blankQr(), ...(showsPageCode() && {fallbackWebView: true})});
      zaloBridge.refreshQr();
    },
    onReload() {
      awaitCode(showsPageCode() ? {...blankQr(), fallbackWebView: true} : null);
      zaloBridge.reloadChat();
    },
    onEnsureQrWebView: showPage,
    /** A connected app does without the page. */
    onToggleRawWebView(isVisible: boolean) {
      if (isVisible) showPage();
      else if (getState().telemetry.wsConnected) zaloBridge.parkWebView();
    },
    /** Takes the login of the page. */
    onExtractSession() {
      zaloBridge.extractSession();
      const session = zaloBridge.getSavedSession();
      if (session) void connection.connectDirectZaloSession(session);
    },
    async onScanGroups() {
      zaloBridge.scanGroups();
      await connection.syncDirectZaloGroups();
    },
    onOpenGroup: (groupName: string) => void zaloBridge.openGroup(groupName),

    onToggleEnabled: () => saved.change(before => ({...before, zaloDirectEnabled: !before.zaloDirectEnabled})),
    /** Opens the messenger's tab at the QR code, and switches the connection on. */
    onOpenZaloConnect() {
      saved.change(before => (before.zaloDirectEnabled ? before : {...before, zaloDirectEnabled: true}));
      nav.openSubView({view: 'QR'});
    },
  };
}

const blankQr = (): QrState => ({dataUrl: '', expired: false, scanned: false, updatedAtMs: Date.now()});
