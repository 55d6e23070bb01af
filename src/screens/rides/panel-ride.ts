import {useCallback, useEffect, useState} from 'react';
import type {RideCard} from '../../ride/ride-card';
import {isClosed, lastSeenAtMs} from '../../ride/ride-state';

const READ_MS = 30_000;
const NOT_CHOSEN = {cardId: '', atMs: 0, isRead: false};

/**
 * The ride beside the list: the first that can be had, as the driver hears the newest. One that he has tapped stays until
 * a newer one has come, and as long as he needs to read it, unless another driver has it.
 */
export function usePanelRide(visibleCards: readonly RideCard[]) {
  const [chosen, setChosen] = useState(NOT_CHOSEN);
  const choose = useCallback((cardId: string) => setChosen({cardId, atMs: Date.now(), isRead: false}), []);
  const {cardId, atMs, isRead} = chosen;
  useEffect(() => {
    if (!atMs) return;
    const timer = setTimeout(() => setChosen(one => ({...one, isRead: true})), READ_MS);
    return () => clearTimeout(timer);
  }, [atMs]);

  const first = visibleCards.find(card => !isClosed(card)) ?? visibleCards[0];
  const kept = visibleCards.find(({id}) => id === cardId);
  const mayGo = isRead || (kept !== undefined && isClosed(kept));
  if (mayGo && first && lastSeenAtMs(first) > atMs) setChosen(NOT_CHOSEN);
  return {ride: kept ?? first, isChosen: kept !== undefined, choose};
}
