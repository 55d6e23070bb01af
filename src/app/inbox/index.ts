import type {Base} from '../base';
import {createIsFirst} from '../base/handled';
import type {Broadcast} from '../broadcast';
import type {Chat} from '../chat';
import type {Clock} from '../clock';
import type {Groups} from '../groups';
import type {Rides} from '../rides';
import type {Speech} from '../speech';
import type {Zalo} from '../zalo';
import {createLive} from './live';
import {createPage} from './page';
import {createReplay} from './replay';
import {createTalk} from './talk';

export interface InboxDeps extends Base {
  clock: Clock;
  groups: Groups;
  speech: Speech;
  zalo: Zalo;
  chat: Chat;
  rides: Rides;
  broadcast: Broadcast;
}

/** Decides what each incoming message means. */
export function createInbox(deps: InboxDeps) {
  const {life, zalo} = deps;
  const isFirst = createIsFirst();
  const talk = createTalk(deps);
  const handleDirectZaloMessage = createLive(deps, isFirst, talk);
  const handlePageMessage = createPage(deps);
  const {readWhatWasMissed, takeHistory, followDrop} = createReplay(deps, isFirst, talk);
  return {
    start() {
      life.add(
        zalo.on('message', message => {
          const client = zalo.client();
          if (client) handleDirectZaloMessage(client, message).catch(console.error);
        }),
      );
      life.add(zalo.on('reaction', talk.hearReaction));
      life.add(zalo.on('pageMessage', message => void handlePageMessage(message).catch(console.error)));
      life.add(zalo.on('connected', readWhatWasMissed));
      life.add(zalo.on('history', takeHistory));
      life.add(zalo.on('dropped', followDrop));
    },
  };
}
