/** Asks what may fail or have no answer: a part of the phone, for example. */
export function attempt<T>(ask: () => T | null | undefined, fallback: T): T {
  try {
    return ask() ?? fallback;
  } catch {
    return fallback;
  }
}

export async function attemptAsync<T>(ask: () => Promise<T | null | undefined>, fallback: T): Promise<T> {
  try {
    return (await ask()) ?? fallback;
  } catch {
    return fallback;
  }
}

/** Empty when something else than an error was thrown. */
export const errorMessage = (error: unknown): string => (error instanceof Error ? error.message : '');
