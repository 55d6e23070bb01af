/*
 * Fetches a voice note's audio through the messenger client, then plays it or has it turned into
 * text. Playing and transcribing both go through one loader, which looks in the memory cache
 * first, then joins a fetch already running for the same address, and only then asks the client.
 * One shared object stands for the current playback; code that waited compares it with the one it
 * started with, and gives up if another note or a stop came between. Call start once, so that lost
 * connections empty the cache and the player's own stops reach the state.
 */
import {attemptAsync} from '../../base/attempt';
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import {within} from '../../base/guards';
import {pruneMap, setNewest} from '../../base/newest-last';
import type {ChatTools} from './chat-tools';

interface VoiceAudio {
  base64: string;
  mimeType: string;
}

const MAX_SOUNDS = 48;
/** Where the phone does not say how long the note is. */
const USUAL_MS = 15_000;
const LONGEST_MS = 180_000;

export type VoiceNotes = ReturnType<typeof createVoiceNotes>;

/** Plays voice notes and puts them into words. Each is loaded once. */
export function createVoiceNotes({
  outside,
  life,
  speech,
  zalo,
  state,
  messages,
}: Omit<ChatTools, 'view' | 'composing'>) {
  const {ttsAdapter, toast} = outside;
  /** By message and by address: a ride's card knows the address only. */
  const sounds = new Map<string, VoiceAudio>();
  const loading = new Map<string, Promise<VoiceAudio | null>>();
  /** Whoever waited looks whether the note is still wanted. */
  let play = {hasBegun: false, cancelEnd: () => {}};
  // Ids whose transcription is still running, so that a second tap on the same note does nothing.
  const transcribing = new Set<string>();

  const setPlaying = (playingVoiceId: string | null) => {
    if (playingVoiceId !== state.getState().playingVoiceId) state.setState({playingVoiceId});
  };

  function cacheVoiceAudio(keys: readonly (string | undefined)[], base64: string, mimeType = 'audio/mp4') {
    const audio = {base64, mimeType: mimeType.trim() || 'audio/mp4'};
    // Without audio nothing is stored, and blank keys are skipped. Each key takes an entry of its
    // own, so a note kept by id and by address counts twice towards MAX_SOUNDS.
    for (const key of keys) if (base64 && key?.trim()) setNewest(sounds, key.trim(), audio);
    pruneMap(sounds, MAX_SOUNDS);
  }

  function findCachedVoiceAudio(id: string, url: string): VoiceAudio | undefined {
    const {chatMessages} = state.getState();
    const message = id && chatMessages.find(({msgId, cliMsgId}) => msgId === id || cliMsgId === id);
    const others = message ? [message.cliMsgId, message.msgId, message.voiceUrl] : [];
    // The same note may have been stored under its https address, its server id or its client id,
    // so all of them are tried before a new download.
    for (const key of [url, url.replace(/^http:/i, 'https:'), id, ...others]) {
      const known = key && sounds.get(key);
      if (known) return known;
    }
    return undefined;
  }

  async function load(id: string, url: string): Promise<VoiceAudio | null> {
    const client = zalo.client();
    const note = await attemptAsync(async () => client?.fetchVoiceNoteBase64(url), null);
    if (!note?.ok || !note.base64) return null;
    const {base64, mimeType = 'audio/mp4'} = note;
    // If the client changed during the download, the cache was meant for another session: the
    // caller still gets the sound, but it is not kept.
    if (client === zalo.client()) cacheVoiceAudio([id, url], base64, mimeType);
    return {base64, mimeType};
  }

  /** Null: the messenger does not give it. */
  async function fetchVoiceNote(id: string, voiceUrl: string): Promise<VoiceAudio | null> {
    const url = voiceUrl.trim();
    const known = findCachedVoiceAudio(id, url);
    if (known || !url) return known ?? null;
    const running = loading.get(url);
    if (running !== undefined) return running;
    // The entry is removed only if it is still this one. After a drop has cleared the map, a newer
    // load may stand under the same address.
    const loaded = load(id, url).finally(() => loading.get(url) === loaded && loading.delete(url));
    loading.set(url, loaded);
    return loaded;
  }

  /** Says why there is nothing to hear, before anything is tried. */
  function canHear(id: string, voiceUrl: string, why: {noSound: string; noLogin: string}): boolean {
    const isKnown = Boolean(findCachedVoiceAudio(id, voiceUrl.trim()));
    // A cached sound needs neither address nor login; after that a missing address is named before
    // a missing login.
    const reason = isKnown ? '' : !voiceUrl.trim() ? why.noSound : zalo.client() ? '' : why.noLogin;
    if (reason) toast(reason, 'warning');
    return !reason;
  }

  function stop() {
    play.cancelEnd();
    // The new object makes every earlier wait stale. It is set before the audio is stopped, so a
    // stop event of the old note finds hasBegun false and is ignored.
    play = {hasBegun: false, cancelEnd: () => {}};
    ttsAdapter.stopAudio();
  }

  function handleStopVoiceNote() {
    stop();
    setPlaying(null);
  }

  /** `id` is that of the message or the ride to which the note belongs. */
  async function handlePlayVoiceNote(id: string, voiceUrl: string, speed = 1) {
    const why = {
      noSound: 'Không tìm thấy tệp âm thanh cho tin thoại này.',
      noLogin: 'Hãy kết nối Zalo trước để nghe lại tin thoại.',
    };
    if (!canHear(id, voiceUrl, why)) return;
    stop();
    const own = play;
    setPlaying(id);
    const fail = (reason: string) => {
      setPlaying(null);
      toast(reason, 'error');
    };

    const audio = await fetchVoiceNote(id, voiceUrl);
    // Another note or a stop came while loading; that call has already set the state, so nothing
    // may be touched here.
    if (play !== own) return;
    if (!audio) return fail(NOT_LOADED);
    const rate = within(0.5, 2.5)(speed) ?? 1;
    const played = await ttsAdapter.playAudioBase64(audio.base64, audio.mimeType, rate);
    if (play !== own) return;
    if (!played.ok) return fail(toDriverFriendlyErrorVi(played.error, 'Không phát được tin nhắn thoại.'));
    own.hasBegun = true;
    // Faster playback ends sooner: 30 s at rate 1.5 gives 20 000 ms, and the timer below fires
    // after 20 400. An unknown length gives 0 and so USUAL_MS.
    const lengthMs = Math.round((played.durationMs ?? 0) / rate);
    own.cancelEnd = life.after(lengthMs > 0 ? Math.min(lengthMs + 400, LONGEST_MS) : USUAL_MS, () => setPlaying(null));
  }

  return {
    cacheVoiceAudio,
    fetchVoiceNote,
    handlePlayVoiceNote,
    handleStopVoiceNote,
    start() {
      life.add(
        ttsAdapter.addVoiceReplayStoppedListener(() => {
          if (!play.hasBegun) return; // The note before this one has ended.
          play.cancelEnd();
          setPlaying(null);
        }),
      );
      life.add(
        zalo.on('dropped', kind => {
          sounds.clear();
          loading.clear();
          // Other kinds of drop empty the cache too, but let a note that is playing go on.
          if (kind === 'logged-out') handleStopVoiceNote();
        }),
      );
    },

    async handleTranscribeVoiceNote(msgId: string, voiceUrl: string) {
      const why = {
        noSound: 'Không tìm thấy tệp âm thanh để dịch thoại.',
        noLogin: 'Hãy kết nối Zalo trước để dịch tin nhắn thoại.',
      };
      if (transcribing.has(msgId) || !canHear(msgId, voiceUrl, why)) return;
      transcribing.add(msgId);
      messages.patchLiveChatVoiceStt(msgId, 'pending');
      const audio = await fetchVoiceNote(msgId, voiceUrl);
      const heard = audio && (await speech.transcribeVoiceNoteOfflineFirst(audio.base64, audio.mimeType));
      transcribing.delete(msgId);
      // Blank text counts as a failure, even if the recogniser reported success.
      const words = heard?.ok ? heard.normalizedText.trim() || heard.text.trim() : '';
      messages.patchLiveChatVoiceStt(msgId, words ? 'done' : 'failed', words);
      if (words) {
        const {threadId = ''} = messages.findMessage({msgId}) ?? {};
        const where = heard?.source === 'on-device' ? 'ngay trên máy' : 'sang chữ';
        messages.sayUnlessSeen(threadId, `✓ Đã dịch tin nhắn thoại ${where}!`);
      } else {
        toast(audio ? toDriverFriendlyErrorVi(heard?.error, NOT_UNDERSTOOD) : NOT_LOADED, 'error');
      }
    },
  };
}

const NOT_LOADED = 'Không tải được tin nhắn thoại, vui lòng thử lại.';
const NOT_UNDERSTOOD = 'Chưa dịch được tin nhắn thoại lúc này, vui lòng thử lại.';
