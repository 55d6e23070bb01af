/** Runs one action at a time for each card. Whatever comes meanwhile is a second tap, and is dropped. */
export function createOncePerCard<Card extends {id: string}>() {
  const running = new Map<string, Card>();

  async function runOnce<T>(card: Card, act: () => Promise<T>): Promise<T | undefined> {
    if (running.has(card.id)) return undefined;
    running.set(card.id, card);
    try {
      return await act();
    } finally {
      running.delete(card.id);
    }
  }
  return Object.assign(runOnce, {running: () => [...running.values()]});
}
