import {attempt, attemptAsync} from '../../base/attempt';
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import {
  type ZaloConnectionState,
  type ZaloConnectionTelemetry,
  ZaloDirectError,
  type ZaloSessionCredentials,
  type ZaloUserProfile,
} from '../../zalo';
import {shortenName} from '../base/names';
import {follow} from '../base/watch';
import type {ZaloClient} from '../outside';
import {createAccountGroups} from './account-groups';
import {createCatchUp} from './catch-up';
import {createHearing} from './hearing';
import {createMissedPages} from './missed-pages';
import {
  INITIAL_ZALO_TELEMETRY,
  isSessionEnd,
  isWhole,
  ON_ITS_WAY,
  SESSION_ENDS,
  type SessionEnd,
  type ZaloDeps,
  type ZaloTelemetry,
} from './zalo-state';

/** One login on its way to the messenger, or there. */
interface Line {
  /** Equal keys: the same login. */
  key: string;
  client: ZaloClient;
  isConnecting: boolean;
}

export type Connection = ReturnType<typeof createConnection>;

/** Keeps one line to the messenger, and comes back when it breaks. */
export function createConnection(deps: ZaloDeps) {
  const {outside, saved, life, online, groups, speech, state, tell} = deps;
  const {zaloBridge, hudAdapter, toast} = outside;
  const {getState, setState} = state;
  /** Whoever waited looks whether it is still his: a line that was given up is never taken up again. */
  let line: Line | null = null;
  let cancelRetry = () => {};
  /** Of the driver who has signed in last. */
  let accountId = '';
  const hearing = createHearing(life);
  const {nameGroup, loadGroups, dropLoad} = createAccountGroups(deps);
  const missedPages = createMissedPages(life);
  const catchUp = createCatchUp(life);

  /** An older error goes with the next report. */
  function report(change: Partial<ZaloTelemetry>) {
    const {lastError, ...telemetry} = getState().telemetry;
    setState({telemetry: {...telemetry, ...change}});
  }

  function closeLine() {
    cancelRetry();
    hearing.stop();
    dropLoad();
    const client = line?.client;
    line = null;
    attempt(() => client?.disconnect(), undefined);
  }

  async function connectDirectZaloSession(session: ZaloSessionCredentials): Promise<void> {
    if (!saved.getState().zaloDirectEnabled || !zaloBridge.supportsDirectTransport || !isWhole(session)) return;
    const key = [session.uid ?? '', session.imei, session.cookies.slice(0, 32)].join('|');
    const {wsConnected, connectionState} = getState().telemetry;
    if (line?.key === key && (line.isConnecting || wsConnected || ON_ITS_WAY.has(connectionState))) return;

    closeLine();
    tell('dropped', 'reconnect');
    const client = outside.zaloClient(session);
    if (!client) return;
    const own: Line = {key, client, isConnecting: true};
    line = own;
    setState({hasSavedZaloSession: true});
    listenTo(own);
    try {
      await client.authenticate();
      if (line !== own) return;
      welcome(client.getLoginInfo()?.uid);
      client.seedGroupNameCache(listKnownGroups());
      await client.connectRealtime();
      if (line === own) await syncDirectZaloGroups();
    } catch (error) {
      if (line === own) comeBackLater(error);
    } finally {
      own.isConnecting = false;
    }
  }

  /** Who signs in over another driver sees nothing of his. */
  function welcome(uid = '') {
    const isOther = uid !== '' && accountId !== '' && uid !== accountId;
    accountId = uid || accountId;
    if (isOther) endLogin();
  }

  function endLogin() {
    groups.forgetDiscovered();
    tell('dropped', 'logged-out');
  }

  const listKnownGroups = () =>
    [...groups.state.getState().discoveredGroups, ...saved.getState().groupRules].flatMap(
      ({groupId, groupName: name}) => (groupId && name ? {groupId, name} : []),
    );

  function comeBackLater(error: unknown) {
    const isOnline = online.isDeviceOnline() && hudAdapter.isInternetAvailable();
    const {code, userMessageVi = LINE_LOST} = error instanceof ZaloDirectError ? error : {};
    if (isOnline && isSessionEnd(code)) {
      resetZaloSessionToLoggedOut(code);
      return;
    }
    closeLine();
    report({connectionState: 'RECONNECTING', wsConnected: false, ...(isOnline && {lastError: userMessageVi})});
    // Offline it is the network's return that connects.
    cancelRetry = life.after(4500, () => online.isDeviceOnline() && connectSavedSession());
  }

  function connectSavedSession() {
    closeLine();
    const session = zaloBridge.getSavedSession();
    if (session) void connectDirectZaloSession(session);
  }

  function listenTo(own: Line) {
    const {client} = own;
    const whileCurrent =
      <Values extends unknown[]>(act: (...values: Values) => void) =>
      (...values: Values) => {
        if (line === own) act(...values);
      };
    const hear = <Values extends unknown[]>(act: (...values: Values) => void) =>
      whileCurrent((...values: Values) => {
        hearing.hear(client);
        act(...values);
      });
    client.onStateChange(whileCurrent(telemetry => followState(client, telemetry)));
    client.onCipherKey(hear(() => client.requestRecentHistory() && catchUp.begin())); // Each new socket may have missed something.
    client.onOldMessages(
      hear((messages, threadType) => {
        tell('history', messages);
        if (threadType === 'GROUP') missedPages.follow(client, messages);
        catchUp.take(threadType);
      }),
    );
    client.onMessage(hear(message => tell('message', message)));
    client.onUndo(hear(recall => tell('recalled', recall)));
    client.onReaction(
      hear(reaction => {
        const ownUid = client.getLoginInfo()?.uid;
        tell('reaction', {...reaction, isSelf: Boolean(ownUid) && reaction.senderId === ownUid});
      }),
    );
    client.onUserResolved(whileCurrent(nameUser));
    client.onGroupMetaResolved(whileCurrent(nameGroup));
  }

  function followState(client: ZaloClient, telemetry: ZaloConnectionTelemetry) {
    const {state, reconnectCount, clockOffsetMs, lastError} = telemetry;
    if (isSessionEnd(state)) {
      if (online.isDeviceOnline()) {
        resetZaloSessionToLoggedOut(state);
      } else {
        closeLine(); // Offline nobody can say so: the session gets another chance.
        report({connectionState: 'RECONNECTING', wsConnected: false});
      }
      return;
    }
    report({
      connectionState: state,
      wsConnected: state === 'CONNECTED' || zaloBridge.isWsConnected(),
      reconnectCount,
      clockOffsetMs,
      ...(lastError && {lastError: toDriverFriendlyErrorVi(lastError, LINE_LOST, 'zalo')}),
    });
    if (state !== 'CONNECTED') {
      hearing.stop();
      return;
    }
    hearing.awaitKey(client);
    setState({stage: 'LOGGED_IN', qrState: null, isSigningIn: false});
    attempt(zaloBridge.parkWebView, false);
    tell('connected', undefined);
  }

  function nameUser({uid, displayName, zaloName}: ZaloUserProfile) {
    const [id, name] = [uid.trim(), shortenName((displayName || zaloName).trim())];
    if (id && name && name !== id) tell('named', {kind: 'USER', id, name});
  }

  async function syncDirectZaloGroups() {
    if (line?.client.getLoginInfo()) await loadGroups(line.client);
  }

  function resetZaloSessionToLoggedOut(connectionState: SessionEnd) {
    const lastError = SESSION_ENDS[connectionState];
    signOut({...INITIAL_ZALO_TELEMETRY, connectionState, lastError});
    toast(lastError, 'error', 10_000);
    speech.tell(lastError); // The driver may be at the wheel, and would wonder for hours why no ride comes.
  }

  function signOut(telemetry: ZaloTelemetry) {
    zaloBridge.cancelFastQrLogin();
    closeLine();
    zaloBridge.clearSavedSession();
    zaloBridge.logoutClearSession();
    setState({hasSavedZaloSession: false, qrState: null, isSigningIn: false, telemetry, stage: 'QR_READY'});
    endLogin();
  }

  /** Ends a login that has not come through. Why there was a new one at all is still worth knowing. */
  function giveUpLogin() {
    const {telemetry} = getState();
    if (!ON_ITS_WAY.has(telemetry.connectionState)) return;
    closeLine();
    zaloBridge.clearSavedSession(); // Or the network's return would take it up again.
    setState({hasSavedZaloSession: false, telemetry: {...telemetry, connectionState: 'DISCONNECTED'}});
  }

  async function probe() {
    const own = line;
    if (!own?.client.getLoginInfo()) {
      const isLoggingIn = own?.isConnecting && own.client.getConnectionGuard().getState() === 'AUTHENTICATING';
      if (!isLoggingIn) connectSavedSession();
      return;
    }
    const answer = await attemptAsync(own.client.probeOrReconnect, 'FAILED');
    const hasGivenUp = answer === 'SKIPPED' && GIVEN_UP.has(own.client.getConnectionGuard().getState());
    if (line === own && (hasGivenUp || answer === 'FAILED')) connectSavedSession();
  }

  const isEnabled = () => saved.getState().zaloDirectEnabled;
  const probeZaloConnection = () => {
    if (isEnabled()) void probe();
  };

  function applySwitch(isOn: boolean) {
    if (isOn) {
      connectSavedSession();
      return;
    }
    closeLine();
    tell('dropped', 'switched-off');
    setState({telemetry: INITIAL_ZALO_TELEMETRY, qrState: null, isSigningIn: false});
  }

  return {
    start() {
      life.add(follow([saved], isEnabled, applySwitch));
      life.add(online.onReturn(probeZaloConnection));
    },
    /** The client of this moment. Whoever waited asks again: another one is a new login or a new line. */
    client: () => line?.client ?? null,
    /** The driver's own account. */
    ownId: () => line?.client.getLoginInfo()?.uid,
    whenCaughtUp: catchUp.whenCaughtUp,
    noteReading: catchUp.noteReading,
    readBackTo: missedPages.readBackTo,
    /** The client, once it can send. */
    signedInClient: () => (line?.client.getLoginInfo() ? line.client : null),
    disconnect: closeLine,
    connectDirectZaloSession,
    /** Even of the same account: the old login may be over. */
    connectNewLogin(session: ZaloSessionCredentials) {
      closeLine();
      report({connectionState: 'AUTHENTICATING', wsConnected: false});
      void connectDirectZaloSession(session);
    },
    giveUpLogin,
    /** After the app came back, or the network did. */
    probeZaloConnection,
    syncDirectZaloGroups,
    logoutZaloSession: () => signOut(INITIAL_ZALO_TELEMETRY),

    /** Says what it does. */
    async onSyncRecentMessages(): Promise<string> {
      if (!line) {
        if (!isWhole(zaloBridge.getSavedSession())) return 'Hãy quét mã QR Zalo trước khi đồng bộ tin nhắn.';
        connectSavedSession();
        return 'Đang kết nối lại phiên Zalo và đồng bộ tin nhắn...';
      }
      const answer = await line.client.probeOrReconnect();
      void syncDirectZaloGroups();
      return SYNC_TEXTS[answer];
    },
  };
}

const GIVEN_UP: ReadonlySet<ZaloConnectionState> = new Set([
  'DISCONNECTED',
  'ERROR',
  'QR_EXPIRED',
  'DUPLICATE_CONNECTION',
]);

const LINE_LOST = 'Kết nối Zalo tạm gián đoạn, đang thử kết nối lại.';

const SYNC_TEXTS = {
  PINGED: '✓ Đã đồng bộ tin nhắn mới nhất từ Zalo.',
  RECONNECTING: 'Đang kết nối lại Zalo và tải tin bị lỡ...',
  SKIPPED: 'Kết nối Zalo đang bận, vui lòng thử lại sau giây lát.',
};
