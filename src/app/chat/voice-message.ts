/*
 * Runs the composer's microphone: it records voice messages, sends them or keeps them for another
 * try, and starts and stops dictation. Both uses share the voice state in the composing store,
 * whose mode tells which one is running, and isRecorderFree guards every new start. A recording
 * goes from handleStartVoiceMessage through stopRecording to send; if sending fails, it waits in
 * unsentVoice under its conversation's id. start() must run first, as it connects dictation and
 * the open conversation to this state.
 */
import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import type {RecordedVoice} from '../../model/chat/composer-state';
import type {OpenThread} from '../../model/chat/conversation';
import {ensureMicrophonePermission} from '../base/permission';
import {follow} from '../base/watch';
import {createDictation} from '../speech/dictation';
import type {ChatTools} from './chat-tools';
import type {Composer} from './composer';
import {SILENT} from './composing';
import type {Sending} from './sending';

/** Speaks instead of writing: a voice message, or words for the text. The phone records one thing at a time. */
export function createVoiceMessage(tools: ChatTools & {sending: Sending; composer: Composer}) {
  const {outside, life, speech, view, composing, sending, composer} = tools;
  const {toast} = outside;
  const {getState, setState} = composing.state;
  const openThread = () => view.getState().thread;
  const dictation = createDictation({outside, speech}, composer.appendDictated);
  /** While the driver is asked for the microphone. */
  let isStarting = false;

  const mode = () => getState().voice.mode;
  // The mode alone is not enough: it is still idle while the permission is being asked for, and no
  // longer "stt" while dictated speech is being transcribed. The other three checks cover such
  // gaps.
  const isRecorderFree = () =>
    mode() === 'idle' && !isStarting && !composing.isBusy('dictation') && !composing.isBusy('voice');

  // Mirrors the dictation's phase into the shared voice state. The reset applies only in mode
  // "stt", so that a change in the dictation cannot wipe out a running voice message.
  function followDictation() {
    const {phase, startedAtMs} = dictation.state.getState();
    if (phase === 'listening') setState({voice: {mode: 'stt', startedAtMs}});
    else if (mode() === 'stt') setState({voice: SILENT});
    composing.setBusy('dictation', phase === 'transcribing');
  }

  // For a dictation only cancel() is called here; the voice state then follows through
  // followDictation. Recordings that wait unsent are not touched.
  function cancelRecording() {
    if (mode() === 'stt') dictation.cancel();
    if (mode() !== 'voice_message') return;
    speech.handleCancelVoiceRecording();
    setState({voice: SILENT});
  }

  const unsentIn = (threadId: string) => getState().unsentVoice.get(threadId) ?? [];

  function setUnsent(threadId: string, recordings: readonly RecordedVoice[]) {
    // A copy, because the store's subscribers compare references and would not notice a Map
    // changed in place. A conversation with nothing left loses its key.
    const unsentVoice = new Map(getState().unsentVoice);
    if (recordings.length > 0) unsentVoice.set(threadId, recordings);
    else unsentVoice.delete(threadId);
    setState({unsentVoice});
  }

  async function stopRecording(): Promise<RecordedVoice | null> {
    // Set before the wait, so that a cancel arriving meanwhile finds no voice message running and
    // does not cancel a recording that is already being stopped.
    setState({voice: SILENT});
    const {ok, base64, error, ...recording} = await speech.handleStopVoiceRecording();
    if (ok && base64) return {...recording, base64};
    const isShort = error === 'RECORDING_TOO_SHORT';
    toast(
      isShort ? 'Đoạn ghi âm quá ngắn, hãy nói dài hơn 1 giây.' : 'Không lưu được đoạn ghi âm. Vui lòng thử lại.',
      'warning',
      2800,
    );
    return null;
  }

  /** What cannot be sent waits in its conversation for a second try. */
  async function send(thread: OpenThread, recording: RecordedVoice): Promise<boolean> {
    const isSent = await sending.handleSendVoiceMessage(thread, recording);
    // The list is read after the wait, so changes made during the sending are kept. With A and B
    // waiting, a retry of A leaves B if it succeeds and A, B if it fails; a new C that fails gives
    // C, A, B.
    const others = unsentIn(thread.threadId).filter(other => other !== recording);
    setUnsent(thread.threadId, isSent ? others : [recording, ...others]);
    return isSent;
  }

  return {
    start() {
      life.add(dictation.state.subscribe(followDictation));
      life.add(
        follow([view], openThread, thread => {
          // Only leaving for no conversation at all cancels. Switching to another one lets the
          // recording run on.
          if (!thread) cancelRecording(); // The driver has left.
        }),
      );
    },

    async handleStartVoiceMessage() {
      if (!isRecorderFree()) return;
      if (!openThread()) {
        toast('Hãy chọn 1 nhóm trước khi gửi tin nhắn thoại.', 'warning', 2800);
        return;
      }
      setState({attachMenuOpen: false});
      // Closes the gap until the mode changes, in which a second press would otherwise start
      // again.
      isStarting = true;
      const {granted} = await ensureMicrophonePermission(outside, 'voice_message');
      isStarting = false;
      // The conversation is checked a second time, since the driver may have left while being
      // asked.
      if (!granted || !openThread()) return;
      const {ok, error} = speech.handleStartVoiceRecording();
      if (ok) setState({voice: {mode: 'voice_message', startedAtMs: Date.now()}});
      else toast(toDriverFriendlyErrorVi(error, 'Không mở được micro để ghi âm. Vui lòng thử lại.'), 'error', 3000);
    },

    /** Into the conversation that is open at the press; also what could not be sent there before. */
    async handleStopAndSendVoice(): Promise<boolean> {
      // Taken before any wait, so the recording goes where the button was pressed even if another
      // conversation is opened meanwhile.
      const thread = openThread();
      if (!thread) return false;
      return composing.once('voice', async () => {
        // With no recording running, the first unsent one is tried again. A recording that fails
        // to stop properly gives null and ends in false, without falling back to the unsent ones.
        const recording = mode() === 'voice_message' ? await stopRecording() : unsentIn(thread.threadId)[0];
        return recording ? send(thread, recording) : false;
      });
    },

    /** Ends a recording or a dictation; else drops what could not be sent. */
    handleCancelVoiceCapture() {
      const thread = openThread();
      // A running capture goes first and leaves the unsent ones alone. Otherwise each call drops
      // just the front one, the same that a retry would take, and not while a voice message is
      // being handled.
      if (mode() !== 'idle') cancelRecording();
      else if (thread && !composing.isBusy('voice')) setUnsent(thread.threadId, unsentIn(thread.threadId).slice(1));
    },
    cancelRecording,

    async handleToggleDictation() {
      // A running dictation is let through even though the recorder is not free, since this same
      // button has to end it.
      if (mode() !== 'stt' && !isRecorderFree()) return;
      setState({attachMenuOpen: false});
      // Passed as a function, so that the answer can be that of a later moment than the press.
      await dictation.toggle(() => openThread() !== null);
    },
  };
}
