import type {RideCard} from '../../ride/ride-card';
import {isCancelled, isExpired, lastSeenAtMs} from '../../ride/ride-state';
import {isMine} from '../../store/ride-record';
import type {RidesProps} from './props';

export type FeedTab = 'PENDING' | 'ACCEPTED';

interface FeedInput extends Pick<RidesProps, 'cards' | 'cardStatuses' | 'pinnedCardIds' | 'cardExpireMinutes'> {
  feedTab: FeedTab;
  nowMs: number;
}

export interface Feed {
  /** Pinned ones first, else as they came. */
  visibleCards: RideCard[];
  /** Offers too old to be shown. */
  expiredHiddenCount: number;
  pendingCount: number;
  acceptedCount: number;
}

/** The rides of one tab, and how many each tab holds. A withdrawn offer is shown but no longer counted. */
export function filterFeedCards({cards, cardStatuses, pinnedCardIds, cardExpireMinutes, feedTab, nowMs}: FeedInput) {
  const pinnedIds = new Set(pinnedCardIds);
  const [pinned, others]: [RideCard[], RideCard[]] = [[], []];
  const feed: Feed = {visibleCards: [], expiredHiddenCount: 0, pendingCount: 0, acceptedCount: 0};
  for (const card of cards) {
    const status = cardStatuses.get(card.id) ?? 'PENDING';
    const tab = status === 'PENDING' ? 'PENDING' : isMine(status) ? 'ACCEPTED' : null;
    const isPinned = pinnedIds.has(card.id);
    const isHidden = tab === 'PENDING' && !isPinned && isExpired(lastSeenAtMs(card), nowMs, cardExpireMinutes);
    if (tab === 'ACCEPTED') feed.acceptedCount += 1;
    if (tab === 'PENDING' && !isHidden && !card.recalled && !isCancelled(card)) feed.pendingCount += 1;
    if (tab !== feedTab) continue;
    if (isHidden) feed.expiredHiddenCount += 1;
    else (isPinned ? pinned : others).push(card);
  }
  feed.visibleCards = [...pinned, ...others];
  return feed;
}
