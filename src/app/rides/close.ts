import type {SharedMarks} from '../../pipeline/ride-card';
import type {RidePipelineController} from '../../pipeline/ride-pipeline-controller';
import {isCancelled} from '../../pipeline/ride-state';
import {DRIVER_NAME} from './own-rides';
import {sayPlace} from './reminder';
import type {RideTools} from './ride-tools';

export type CloseRide = ReturnType<typeof createClose>;

/** Nobody can take the ride any more. Its next post, even a moment later, is a new one. */
export function createClose(
  {outside: {toast}, saved, clock, speech, list}: RideTools,
  pipeline: RidePipelineController,
) {
  /** The driver may be on his way to the customer. */
  function tellCancelled(id: string, by = 'Người đăng') {
    const ride = list.findRecord(id);
    if (ride?.status !== 'ACCEPTED' || isCancelled(ride)) return;
    const text = `${by} báo huỷ cuốc${sayPlace(ride)}.`;
    toast(text, 'warning');
    if (saved.getState().audioSettings.ttsEnabled && !clock.isResting()) speech.say(text);
  }

  return (id: string, marks: SharedMarks): void => {
    const card = list.findCard(id);
    if (card) pipeline.forgetOffer(card);
    if (marks.cancelled && marks.cancelledByName !== DRIVER_NAME) tellCancelled(id, marks.cancelledByName);
    list.markRide(id, marks);
  };
}
