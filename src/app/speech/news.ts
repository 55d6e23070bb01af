import {msPassed} from '../../base/ms-passed';
import type {Base} from '../base';
import type {Clock} from '../clock';
import type {Remove} from '../outside';
import type {Voice} from './voice';

const LOOK_AGAIN_MS = 500;
/** Later the driver has read it, or it holds no more. */
const MAX_UNTOLD_MS = 5 * 60_000;
/** The voice has not so much to read at once. */
const MAX_TOLD = 20;

interface News {
  text: string;
  sinceMs: number;
  /** The id of the ride of which it tells. */
  rideId: string | undefined;
  /** What has cut it off. It is said once more behind that. */
  cutOffBy?: string;
}

interface NewsDeps extends Pick<Base, 'outside' | 'life' | 'saved'> {
  clock: Clock;
  voice: Voice;
  say: (text: string) => unknown;
}

/** What the driver has to know while he drives. It waits while he speaks himself: his microphone would hear it. */
export function createNews({outside: {ttsAdapter}, life, saved, clock, voice, say}: NewsDeps) {
  let untold: readonly News[] = [];
  /** The voice may still have to read it. */
  let told: readonly News[] = [];

  const mustWait = () =>
    ttsAdapter.isRecordingVoice() || untold.some(({cutOffBy}) => cutOffBy !== undefined && voice.isReading(cutOffBy));

  let stopWaiting: Remove | undefined;
  function tellAll() {
    stopWaiting?.();
    stopWaiting = mustWait() ? life.after(LOOK_AGAIN_MS, tellAll) : undefined;
    if (stopWaiting) return;
    const fresh = untold.filter(({sinceMs}) => msPassed(sinceMs, Date.now()) < MAX_UNTOLD_MS);
    untold = [];
    if (!saved.getState().audioSettings.ttsEnabled || clock.isResting()) return;
    for (const {text} of fresh) say(text);
    noteTold(...fresh.filter(({cutOffBy}) => cutOffBy === undefined));
  }
  function noteTold(...news: News[]) {
    told = [...told, ...news].slice(-MAX_TOLD);
  }
  // Else the next ride would begin first.
  life.add(ttsAdapter.addTtsSpeakFinishedListener(() => stopWaiting && tellAll()));

  /** Newer words tell of the same ride. */
  function overtake(rideId: string | undefined) {
    if (!rideId) return;
    const isOther = (news: News) => news.rideId !== rideId;
    [untold, told] = [untold.filter(isOther), told.filter(isOther)];
  }

  return {
    overtake,
    /** The voice reads it already. */
    noteSaid: (text: string, rideId: string) => noteTold({text, rideId, sinceMs: Date.now()}),
    tell(text: string, rideId?: string) {
      overtake(rideId);
      untold = [...untold, {text, rideId, sinceMs: Date.now()}];
      if (!stopWaiting) tellAll();
    },
    /** A road warning or a dear ride does not wait. */
    hearCut(texts: readonly {text: string}[], cutOffBy: string) {
      const cut = told.filter(({text}) => texts.some(one => one.text === text));
      told = [];
      untold = [...cut.map(news => ({...news, cutOffBy})), ...untold];
      if (untold.length > 0 && !stopWaiting) tellAll();
    },
  };
}
