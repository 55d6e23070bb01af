import {vi} from 'vitest';
import {resetCorridorCircuitBreakerForTests} from '../../server/circuit-breaker';

// Test files share their modules: each begins with the real clock, the real globals and a server that answers.
vi.useRealTimers();
vi.unstubAllGlobals();
resetCorridorCircuitBreakerForTests();
