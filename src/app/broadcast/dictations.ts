import {readRides} from '../../core/text/read-offers';
import type {DictationTarget} from '../../model/broadcast/draft-text';
import {appendDictatedText} from '../../model/dictation-text';
import {watch} from '../base/watch';
import {createDictation} from '../speech/dictation';
import type {BroadcastTools} from './broadcast-tools';
import type {RideDraft} from './ride-draft';

type Fields = Pick<RideDraft, 'changeDraftText' | 'changeHandoffContent' | 'replaceRide' | 'isSent'>;

/** The driver speaks the ride, or what its taker is to know: one of them at a time. */
export function createDictations(tools: BroadcastTools, fields: Fields) {
  const {changeDraftText, changeHandoffContent, replaceRide, isSent} = fields;
  const {life, nav, state} = tools;
  /** The driver has left the tab since he spoke: when he returns, another customer's ride may stand there. */
  let hasLeft = false;
  const dictate = (change: typeof changeDraftText, isAnew = (_: string) => false) =>
    createDictation(tools, words => {
      if (hasLeft) return;
      if (isAnew(words)) replaceRide('');
      change(text => appendDictatedText(text, words));
    });
  /** The ride that has gone out stands there until somebody has it. The next one is not to be written behind it. */
  const isNextRide = (words: string) =>
    isSent() && readRides(words).some(({originId, destId}) => originId !== null && destId !== null);
  const dictations = {ride: dictate(changeDraftText, isNextRide), handoff: dictate(changeHandoffContent)};
  const isOpen = () => nav.state.getState().activeTab === 'pass';

  function cancelDictation() {
    dictations.ride.cancel();
    dictations.handoff.cancel();
  }

  return {
    startDictations() {
      for (const target of ['ride', 'handoff'] as const) {
        const follow = ({phase, startedAtMs}: ReturnType<typeof dictations.ride.state.getState>) =>
          state.setState({dictation: phase === 'idle' ? null : {target, phase, startedAtMs}});
        life.add(dictations[target].state.subscribe(follow));
      }
      life.add(
        watch(nav.state, isOpen, isShown => {
          if (isShown) return;
          hasLeft = true;
          cancelDictation();
        }),
      );
    },
    async toggleDictation(target: DictationTarget) {
      const {dictation} = state.getState();
      if (dictation?.phase === 'transcribing') return;
      if (dictation?.target !== target) cancelDictation();
      hasLeft = false;
      await dictations[target].toggle(isOpen);
    },
    cancelDictation,
  };
}
