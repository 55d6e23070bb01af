/** A server that is unwell is left in peace for so long, and nobody waits for it. */
const OPEN_MS = 60_000;

let openUntilMs = 0;

export const isCorridorVpsCircuitOpen = (now = Date.now()) => now < openUntilMs;

export function tripCircuit(): void {
  openUntilMs = Date.now() + OPEN_MS;
}

export function resetCorridorCircuitBreakerForTests(): void {
  openUntilMs = 0;
}
