import type {SharedMarks} from '../../pipeline/ride-card';
import type {RidePipelineController} from '../../pipeline/ride-pipeline-controller';
import type {RideList} from './ride-list';

export type CloseRide = ReturnType<typeof createClose>;

/** Nobody can take the ride any more. Its next post, even a moment later, is a new one. */
export const createClose =
  (list: RideList, pipeline: RidePipelineController) =>
  (id: string, marks: SharedMarks): void => {
    const card = list.findCard(id);
    if (card) pipeline.forgetOffer(card);
    list.changeRide(id, {card: one => ({...one, ...marks}), record: ride => ({...ride, ...marks})});
  };
