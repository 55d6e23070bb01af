/** Runs one action at a time for each card. Whatever comes meanwhile is a second tap, and is dropped. */
export function createOncePerCard() {
  const running = new Set<string>();
  return async (cardId: string, act: () => Promise<void>) => {
    if (running.has(cardId)) return;
    running.add(cardId);
    try {
      await act();
    } finally {
      running.delete(cardId);
    }
  };
}
