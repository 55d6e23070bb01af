/** Runs one action at a time for each card. Whatever comes meanwhile is a second tap, and is dropped. */
export function createOncePerCard<Card extends {id: string}>() {
  const running = new Map<string, Card>();

  async function runOnce(card: Card, act: () => Promise<void>) {
    if (running.has(card.id)) return;
    running.set(card.id, card);
    try {
      await act();
    } finally {
      running.delete(card.id);
    }
  }
  return Object.assign(runOnce, {running: () => [...running.values()]});
}
