/*
 * Sends text, photos, places and voice notes, and puts each one that has gone out into the
 * conversation. Each kind describes itself as a way: how to call the client, what to say on
 * failure, how the message is to be listed. One shared function finds the client and the target,
 * sends, words any failure and adds the message. Without a signed-in client, text alone has
 * another road, through the messenger's web page, and only into a group. The message is added only
 * after a good answer, so a refused one leaves nothing in the list.
 */
import {attempt, attemptAsync} from '../../base/attempt';
import {positive} from '../../base/guards';
import {type GeoPoint, isValidGpsCoord} from '../../core/geo/geo-math';
import {isNumericGroupId} from '../../core/same-group';
import type {PendingPhoto, RecordedVoice} from '../../model/chat/composer-state';
import type {OpenThread} from '../../model/chat/conversation';
import {computeWireMentions} from '../../model/chat/mentions';
import {wordsOf} from '../../model/chat/message-texts';
import {isMessengerId, type LiveChatMessage} from '../../store/chat-message';
import {buildQuoteTargetFromMessage, type ZaloQuoteTarget} from '../../zalo';
import {isWeakThreadName, resolveSafeDisplayName} from '../base/names';
import {requestAndroidPermissionWithRationale} from '../base/permission';
import {quotable} from '../base/quotable';
import type {ZaloClient} from '../outside';
import type {ChatTools} from './chat-tools';
import type {OwnMessage} from './messages';
import type {VoiceNotes} from './voice-notes';

/**
 * What the composer hands over. The quote and the mentions go out only with a signed-in client;
 * the web page gets the bare text.
 */
interface TextToSend {
  text: string;
  quote: LiveChatMessage | null;
  mentions: readonly {uid: string; displayName: string}[];
}

/** What the messenger answers to each way of sending. */
type Answer = {ok: true; msgId?: string | undefined; cliMsgId: string} | {ok: false; userMessageVi: string};

/**
 * Where the messenger is to deliver. The id may differ from that of the open thread, when the
 * thread goes by its group's name.
 */
interface Target {
  threadId: string;
  threadType: OpenThread['threadType'];
  isGroup: boolean;
}

/** What one way of sending has for itself. */
interface Way<Sent extends Answer> {
  /**
   * Shown only where no login is saved; with one, the driver reads LINE_DOWN instead.
   */
  signInFirst: string;
  send(client: ZaloClient, target: Target): Promise<Sent>;
  /** What the driver reads where the messenger gives no reason. */
  failed: string;
  /** How the message stands in the conversation. */
  describe(sent: Extract<Sent, {ok: true}>): Pick<OwnMessage, 'text'> & Partial<OwnMessage>;
  /** What the driver reads once it has gone out. Nothing where he hears or feels it. */
  done?: (threadName: string) => string;
}

export type Sending = ReturnType<typeof createSending>;

/** All that goes out in the driver's name. Each answers whether it has, and has told the driver. Nothing is sent twice by itself. */
export function createSending(tools: Omit<ChatTools, 'view'> & {voiceNotes: VoiceNotes}) {
  const {outside, online, groups, traffic, zalo, messages, composing, voiceNotes} = tools;
  const {toast, zaloBridge, hudAdapter} = outside;
  const discovered = () => groups.state.getState().discoveredGroups;

  /** The messenger wants the id, which is known once the line is there. Of two groups with one name neither is meant. */
  function findTarget(thread: OpenThread): Target | null {
    // A person's id is taken as it is, and so is a group's numeric one. Any other group id is a
    // name and is looked up: a thread "Nhóm A" whose discovered group has the id 123 gives the
    // target 123. Without a match the result is null, and nothing may be sent.
    const {threadId, threadType} = thread;
    if (threadType === 'USER') return {threadId, threadType, isGroup: false};
    const groupId = isKeyedByName(thread) ? groups.findDiscovered({groupName: threadId})?.groupId : threadId;
    return groupId ? {threadId: groupId, threadType, isGroup: true} : null;
  }

  // Gives the name under which the sent message is listed. The name of a discovered group goes
  // first, then that of the thread, then what the stored messages tell; the fixed words are for
  // when none of them will do.
  function nameThread(thread: OpenThread): string {
    const {threadId, threadName, threadType} = thread;
    if (isKeyedByName(thread)) return threadId;
    const group = discovered().find(({groupId}) => groupId === threadId);
    const names = [group?.groupName, threadName, messages.findExistingThreadName(threadId)];
    return resolveSafeDisplayName(names, threadId, threadType === 'GROUP' ? 'Nhóm Zalo' : 'Khách Zalo');
  }

  /** With a saved login the line comes back by itself. */
  const sayNoLine = (signInFirst: string) =>
    toast(zalo.status.getState().hasLinkedSession ? LINE_DOWN : signInFirst, 'warning', 3500);

  // Null means that the driver has already been told why, so callers just stop. A client without a
  // target is a group not yet discovered, and gets a warning of its own.
  function findLine(thread: OpenThread, signInFirst: string): {client: ZaloClient; target: Target} | null {
    const [client, target] = [zalo.signedInClient(), findTarget(thread)];
    if (client && target) return {client, target};
    if (client) toast('Zalo chưa cho biết nhóm này — hãy làm mới kết nối rồi thử lại.', 'warning');
    else sayNoLine(signInFirst);
    return null;
  }

  // The common path of all that goes through the client. It makes one attempt and answers true
  // only once the message is in the list; before each false the driver has read a reason.
  async function deliver<Sent extends Answer>(thread: OpenThread, way: Way<Sent>): Promise<boolean> {
    const line = findLine(thread, way.signInFirst);
    if (!line) return false;
    // Noted before the wait. Only a phone that was offline both before and after it is told that
    // the line is down; if the network was there at either moment, the message may have gone out,
    // and the plain failure is shown.
    const wasOnline = online.isDeviceOnline();
    const sent = await attemptAsync<Sent | null>(() => way.send(line.client, line.target), null);
    // Both a throw, which has become null, and a refusal end here. A refusal brings the
    // messenger's own words, a throw has only those of the way.
    if (!sent?.ok) {
      // The messenger's client cannot know whether it has gone out; without a network it has not.
      if (!wasOnline && !online.isDeviceOnline()) sayNoLine(way.signInFirst);
      else toast((sent && !sent.ok && sent.userMessageVi) || way.failed, 'error', 3500);
      return false;
    }
    // Named after the answer: the group may have been discovered while the message was on its way.
    const groupName = nameThread(thread);
    const {threadId, threadType} = line.target;
    // The ids are spread last, so no description can move the message to another conversation. It
    // is stored under the target's id, while the line below asks with the thread's own, under
    // which the driver has it open.
    messages.addOwn({...way.describe(sent as Extract<Sent, {ok: true}>), threadId, threadType, groupName, sent});
    if (way.done) messages.sayUnlessSeen(thread.threadId, way.done(groupName));
    return true;
  }

  // The way without a client. A person, or a group with only a weak name, is refused before the
  // page is asked, and a throw of the bridge counts as not sent.
  function sendThroughPage(thread: OpenThread, text: string): boolean {
    const groupName = nameThread(thread);
    const {threadId, threadType} = thread;
    // The page looks for the group by its name: a stand-in for one might be that of another group.
    const canFind = threadType === 'GROUP' && !isWeakThreadName(groupName, '');
    if (!canFind || !attempt(() => zaloBridge.sendReplyToGroup(groupName, text), false)) {
      sayNoLine('Zalo chưa kết nối — hãy quét mã QR trước.');
      return false;
    }
    // The page returns no ids, so the message gets the app's: sent at 1000 it becomes
    // "out_wv_1000", with "1000" as the client's id.
    messages.addOwn({threadId, threadType, groupName, text, sent: {}, idPrefix: 'out_wv_'});
    messages.sayUnlessSeen(threadId, `✓ Đã gửi vào ${groupName}`);
    return true;
  }

  /** Asks for the permission where it is missing. Null: there is no place, and the driver knows why. */
  async function locate(): Promise<GeoPoint | null> {
    // Reads the fix at the moment of the call, so the same question serves the first answer and,
    // in the last toast, the second. It must not be called before the first fix is there.
    const isForbidden = () => !fix.ok && fix.error === 'LOCATION_PERMISSION_DENIED';
    let fix = await hudAdapter.getCurrentLocationOnce();
    if (isForbidden()) {
      const outcome = await requestAndroidPermissionWithRationale(outside, LOCATION_RATIONALE);
      if (outcome === 'GRANTED') fix = await hudAdapter.getCurrentLocationOnce();
    }
    // A fix may succeed and still bear coordinates that are no place; these count as no fix.
    if (fix.ok && isValidGpsCoord(fix.lat, fix.lng)) return {lat: fix.lat, lng: fix.lng};
    toast(
      isForbidden()
        ? 'Hãy cấp quyền Vị trí để gửi ghim hiện tại.'
        : 'Chưa lấy được toạ độ GPS — hãy ra chỗ thoáng hoặc bật GPS.',
      'warning',
    );
    return null;
  }

  return {
    /** With a line or, into a group, without one. */
    sendText: (thread: OpenThread, {text, quote, mentions}: TextToSend) =>
      composing.once('text', async () => {
        if (!zalo.signedInClient()) return sendThroughPage(thread, text);
        // The messenger knows no message that only the app has named.
        const quoted = quote && isMessengerId(quote.msgId) ? quote : null;
        // Computed from the very text that is sent. A direct chat has none.
        const wireMentions = thread.threadType === 'GROUP' ? computeWireMentions(text, mentions) : [];
        return deliver(thread, {
          signInFirst: 'Hãy kết nối Zalo trước để gửi tin nhắn.',
          failed: 'Không gửi được tin nhắn — kiểm tra kết nối Zalo.',
          send: (client, {threadId, threadType}) =>
            client.sendMessage({
              threadId,
              threadType,
              message: text,
              isAutoAccept: false,
              ...(quoted && {quote: buildQuoteTargetFromChatMessage(quoted)}),
              ...(wireMentions.length > 0 && {mentions: wireMentions}),
            }),
          // The listed message shows a quote only if one was really sent.
          describe: () => ({text, ...(quoted && describeQuote(quoted))}),
          done: name => (quoted ? '✓ Đã trả lời tin nhắn gốc' : `✓ Đã gửi vào ${name}`),
        });
      }),

    /** Null: the driver has chosen none, and knows why. */
    async handlePickImageForChat(): Promise<PendingPhoto | null> {
      // The rest, such as the size and the file's name, passes through to the pending photo
      // untouched.
      const {ok, cancelled, base64, error = '', ...photo} = await zaloBridge.pickImageForUpload();
      if (ok && base64) return {...photo, base64};
      // Who closes the picker himself has nothing to be told.
      if (!cancelled)
        toast(PICK_ERRORS.get(error.trim().toUpperCase()) ?? 'Chưa chọn được ảnh, vui lòng thử lại.', 'error');
      return null;
    },

    handleSendPhotoMessage: (thread: OpenThread, photo: PendingPhoto, caption: string) =>
      composing.once('photo', async () => {
        // Each side falls back by itself: a photo without any size goes out, and is listed, as
        // 1280 by 960.
        const [width, height] = [positive(photo.width) ?? 1280, positive(photo.height) ?? 960];
        const {base64: imageBase64, fileName, mimeType} = photo;
        return deliver(thread, {
          signInFirst: 'Hãy kết nối Zalo trước để gửi ảnh.',
          failed: 'Không thể gửi hình ảnh tới Zalo lúc này.',
          send: (client, {threadId, isGroup}) =>
            client.sendPhotoMessage({
              threadId,
              isGroup,
              imageBase64,
              fileName,
              mimeType,
              width,
              height,
              caption: caption || undefined,
            }),
          // Where the answer has no thumbnail, the full picture stands in for it.
          describe: ({photoUrl, thumbUrl = photoUrl}) => ({
            text: caption || '[Hình ảnh]',
            mediaKind: 'photo',
            photoUrl,
            photoThumbUrl: thumbUrl,
            photoWidth: width,
            photoHeight: height,
            msgType: 'chat.photo',
            idPrefix: 'out_photo_',
          }),
          done: () => '✓ Đã gửi ảnh lên Zalo.',
        });
      }),

    handleSendCurrentLocation: (thread: OpenThread) =>
      composing.once('location', async () => {
        const signInFirst = 'Hãy kết nối Zalo trước để gửi vị trí.';
        // The line comes first, so nobody is asked for a permission or waits for GPS in vain.
        // deliver looks for it again, since it may be lost while the place is sought.
        const place = findLine(thread, signInFirst) && (await locate());
        if (!place) return false;
        const title = traffic.state.getState().roadName?.trim() || undefined;
        return deliver(thread, {
          signInFirst,
          failed: 'Không thể gửi vị trí tới Zalo lúc này.',
          send: (client, {threadId, isGroup}) => client.sendLocationMessage({threadId, isGroup, ...place, title}),
          // The text and the place are taken from the answer, not from what was measured here.
          describe: ({text, location}) => ({
            text,
            location,
            mediaKind: 'location',
            msgType: 'chat.location.new',
            idPrefix: 'out_loc_',
          }),
          done: () => '✓ Đã gửi vị trí hiện tại.',
        });
      }),

    handleSendVoiceMessage: (
      thread: OpenThread,
      {base64: audioBase64, fileName, mimeType, durationMs}: RecordedVoice,
    ) =>
      deliver(thread, {
        signInFirst: 'Hãy kết nối Zalo trước để gửi tin nhắn thoại.',
        failed: 'Không thể gửi tin nhắn thoại tới Zalo lúc này.',
        async send(client, {threadId, isGroup}) {
          const sent = await client.sendVoiceMessage({threadId, isGroup, audioBase64, fileName, mimeType, durationMs});
          // Stored under each id and under the address, whichever the player asks by. This happens
          // before deliver lists the message, so the sound is there when its row appears. A
          // refusal gives no keys.
          const keys = sent.ok ? [sent.msgId, sent.cliMsgId, sent.voiceUrl] : [];
          voiceNotes.cacheVoiceAudio(keys, audioBase64, mimeType); // The driver can hear it without a network.
          return sent;
        },
        describe: sent => ({
          text: '[Tin nhắn thoại]',
          mediaKind: 'voice',
          isVoiceNote: true,
          voiceUrl: sent.voiceUrl,
          voiceDurationMs: sent.durationMs ?? durationMs,
          sttStatus: 'idle',
          msgType: 'chat.voice',
          idPrefix: 'out_voice_',
        }),
      }),
  };
}

/**
 * For a saved login whose line is down: scanning the code again would be needless.
 */
const LINE_DOWN = 'Đang mất kết nối Zalo — tin chưa gửi, hãy thử lại khi có mạng.';

/** The messenger's web page may have told no more of a group. */
const isKeyedByName = ({threadId, threadType}: OpenThread) => threadType === 'GROUP' && !isNumericGroupId(threadId);

const LOCATION_RATIONALE = {
  permission: 'android.permission.ACCESS_FINE_LOCATION',
  rationaleTitle: 'Cho phép truy cập Vị trí',
  rationaleMessage:
    'Pelmor cần quyền Vị trí để lấy toạ độ hiện tại và gửi ghim điểm đón chính xác vào nhóm Zalo. Bấm Tiếp tục rồi chọn Cho phép khi dùng ứng dụng.',
  deniedTitle: 'Quyền Vị trí đang bị tắt',
  deniedMessage:
    'Bạn đã từ chối quyền Vị trí trước đó. Hãy mở Cài đặt ứng dụng → Quyền → Vị trí để bật lại cho Pelmor.',
} as const;

const NO_PICKER = 'Thiết bị chưa hỗ trợ chọn ảnh trực tiếp.';
/**
 * The keys are in capitals because the bridge's error is trimmed and capitalised before the
 * lookup. An unknown code gets the general wording.
 */
const PICK_ERRORS = new Map([
  ['IMAGE_TOO_LARGE', 'Ảnh quá lớn (tối đa 2,5 MB), vui lòng chọn ảnh nhẹ hơn.'],
  ['IMAGE_DECODE_FAILED', 'Không đọc được định dạng ảnh này, vui lòng chọn ảnh khác.'],
  ['NATIVE_UNAVAILABLE', NO_PICKER],
  ['PICKER_UNAVAILABLE', NO_PICKER],
]);

/**
 * The words are copied into the new message, so the preview does not depend on the quoted one
 * staying in the list.
 */
const describeQuote = (quoted: LiveChatMessage) => ({
  quotePreview: wordsOf(quoted),
  quoteMsgId: quoted.msgId,
  quoteCliMsgId: quoted.cliMsgId,
});

/**
 * The text comes after the spread on purpose: it replaces the raw one by the same words that the
 * preview shows.
 */
export const buildQuoteTargetFromChatMessage = (message: LiveChatMessage): ZaloQuoteTarget =>
  buildQuoteTargetFromMessage({...quotable(message), text: wordsOf(message)});
