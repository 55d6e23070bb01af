interface SecureRandom {
  getRandomValues?(words: Uint32Array): Uint32Array;
}

/** Names this installation to the server. A given source of random numbers takes the place of the secure one. */
export function generatePersistentDeviceId(random?: () => number): string {
  const {crypto} = globalThis as {crypto?: SecureRandom};
  const words = (!random && crypto?.getRandomValues?.(new Uint32Array(4))) || twoWords(random ?? Math.random);
  return `qbn_${Array.from(words, word => word.toString(16).padStart(8, '0')).join('')}`;
}

const twoWords = (random: () => number) => [random(), random()].map(share => Math.floor(share * 0xffffffff));
