import {isRecord} from '../base/guards';
import {trimAddress} from '../base/server-address';
import {isCorridorVpsCircuitOpen, tripCircuit} from './circuit-breaker';
import type {ServerRequest} from './request-signature';
import {readJson, sendRequest} from './send-request';

interface RoadServerOptions {
  timeoutMs: number;
  /** Whether others stop asking when this finds the server unwell. */
  tripsCircuit?: boolean;
}

/** A good answer of the app's own server about roads, or undefined; at once while it is unwell or has no address. */
export async function askRoadServer(
  serverBaseUrl: string | undefined,
  path: string,
  request: ServerRequest,
  {timeoutMs, tripsCircuit = false}: RoadServerOptions,
): Promise<Record<string, unknown> | undefined> {
  const base = trimAddress(serverBaseUrl ?? '');
  if (!/^https?:\/\//i.test(base) || isCorridorVpsCircuitOpen()) return undefined;
  const answer = await sendRequest(base + path, request, {timeoutMs, signed: true, read: readJson}).catch(() => null);
  if (tripsCircuit && (!answer || answer.status >= 500)) tripCircuit();
  return answer?.ok && isRecord(answer.data) && answer.data.ok === true ? answer.data : undefined;
}
