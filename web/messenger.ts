/*
 * Puts together the app's bridge to Zalo from the socket traffic, the web chat, the QR login and
 * the stored web session, all of which speak through one emitter. A login or logout goes through
 * changeSession, which stores the session, reloads the chat and then announces what it reads back.
 */
import type {ZaloBridgeEvents, ZaloBridgeModule} from '../src/zalo/phone/native-bridge';
import type {ZaloWebSession} from '../src/zalo/phone/qr-login';
import {pickImage} from './image-picker';
import {createMessengerTraffic} from './messenger-traffic';
import {createEmitter} from './native-modules';
import {isOnline} from './network';
import {show, write} from './panel-state';
import {arePeersThere} from './peer';
import {createQrLogin} from './qr-login';
import {createWebChat} from './web-chat';
import {onWebSession, readWebSession, startWebSession, writeWebSession} from './web-session';

const {addListener, emit} = createEmitter<ZaloBridgeEvents>();

/**
 * While parked, the chat's messages are dropped, not kept for later.
 */
let isParked = false;
const chat = createWebChat(message => {
  if (!isParked) emit('onZaloMessage', message);
});

const park = (wanted: boolean) => {
  isParked = wanted;
  return true;
};

startWebSession();
/**
 * The app's own copy. Clearing it leaves the stored session, and so the stage, as they were.
 */
let savedSession = readWebSession();
const getStage = () => (readWebSession() ? 'LOGGED_IN' : 'QR_READY');

function learnSession() {
  savedSession = readWebSession();
  emit('onZaloState', {stage: getStage()});
  // After a logout only the state is told, as QR_READY.
  if (savedSession) emit('onZaloSessionReady', savedSession);
  return true;
}
onWebSession(learnSession);

function changeSession(session: ZaloWebSession | null) {
  // Stored first, because learnSession reads the session back; null logs out.
  writeWebSession(session);
  chat.reload();
  return learnSession();
}

const qrLogin = createQrLogin(qr => {
  show({qr});
  emit('onZaloQrState', qr);
}, changeSession);

/**
 * Without a network this is false and no login starts.
 */
const startQrLogin = () => isOnline() && qrLogin.start();

export const ZaloChatView = chat.View;

/** The web chat and its sessions are the local messenger's. */
const webChat: Partial<ZaloBridgeModule> = {
  getState: () => ({stage: getStage()}),
  reloadChat: chat.reload,
  parkWebView: () => park(true),
  resumeWebView: () => park(false),

  refreshQr: startQrLogin,
  startFastQrLogin: startQrLogin,
  cancelFastQrLogin() {
    show({qr: null});
    return qrLogin.cancel();
  },

  scanGroups() {
    if (!readWebSession()) return false;
    emit('onZaloGroups', {groups: chat.listGroups()});
    return true;
  },
  openGroup: chat.openGroup,
  sendReplyToGroup: chat.reply,

  extractSession() {
    // Brings the copy back from the store, even after it was cleared.
    savedSession = readWebSession();
    return savedSession !== null;
  },
  getSavedSession: () => savedSession,
  clearSavedSession() {
    savedSession = null;
    return true;
  },
  logoutClearSession: () => changeSession(null),
};

/**
 * Whether the peers are there is asked once, as the module loads; without them the web chat's
 * methods are absent.
 */
export const messenger: Partial<ZaloBridgeModule> = {
  addListener,
  ...createMessengerTraffic(emit),
  ...(arePeersThere() && webChat),

  pickImageForUpload: pickImage,
  async saveQrImageToGallery(href) {
    // A click on a link with `download` saves the image, though the link never joins the page.
    Object.assign(document.createElement('a'), {href, download: 'ma-qr-zalo'}).click();
    write('deeds', 'Lưu ảnh mã QR vào thư viện');
    return {ok: true};
  },
};
