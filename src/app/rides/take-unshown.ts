/*
 * Turns a chat post that the driver has answered into a ride card of his own. The post is rebuilt
 * as a pipeline message and judged by one filter that has nothing but an id and a name, silently
 * and without the default automatic reply. The card is then handed to `takeOwnAnswer` together
 * with the answer.
 */
import {withoutUndefined} from '../../base/without-undefined';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import type {RideSourceMessage} from '../../core/ride-source';
import type {RidePipelineController} from '../../pipeline/ride-pipeline-controller';
import type {LiveChatMessage} from '../../store/chat-message';
import {quotable} from '../base/quotable';
import type {createAnswer} from './answer';
import {rideIdOf} from './card';
import {toQuoteRef} from './quote-ref';
import type {RideTools} from './ride-tools';

type TakeOwnAnswer = ReturnType<typeof createAnswer>['takeOwnAnswer'];

/** The driver has answered an offer that none of his filters wanted: it is his as any other, with its hour. */
export const createTakeUnshown =
  ({zalo, list}: RideTools, pipeline: RidePipelineController, takeOwnAnswer: TakeOwnAnswer) =>
  async (post: LiveChatMessage, answer: Parameters<TakeOwnAnswer>[1]): Promise<void> => {
    const {threadId: groupId, msgId, timestampMs: sentAtMs, groupName, senderId, senderName, text} = post;
    const id = rideIdOf(groupId, msgId);
    // `sentAtMs` keeps the post's own stamp. `receivedAtMs` is that stamp on the phone's clock,
    // not the moment of this call, so an old post doesn't pass for a new one.
    const message: RideSourceMessage = {
      ...{id, groupId, groupName, senderId, senderName, text, sentAtMs},
      dedupeKey: `${id}|own`, // It was judged before.
      sourceKind: 'zalo-web',
      receivedAtMs: zalo.phoneTimeOf(sentAtMs),
      canDirectReply: true,
      quoteMsgId: msgId,
    };
    const card = await pipeline.handleMessage(
      message,
      withoutUndefined({
        filters: [ANY_RIDE],
        skipDefaultAutoReply: true,
        silent: true,
        zaloQuoteRef: toQuoteRef(quotable(post)),
      }),
    );
    // The answer goes to the card as the list holds it, not to the one that the pipeline returned.
    // Without a card, or when the list lacks it, the answer isn't recorded here.
    const shown = card && list.findCard(card.id);
    if (shown) takeOwnAnswer(shown, answer);
  };

const ANY_RIDE = buildVisualRouteFilter({id: 'own', name: 'Bạn tự nhận'});
