import {attempt} from '../../base/attempt';
import {isRecord, listOf, rawText, text} from '../../base/guards';
import {parseJsonPreservingLargeIds} from './large-id-json';
import {FIELD} from './wire-names';

export const asRecord = (value: unknown) => (isRecord(value) ? value : null);

export const asList = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** Only a text, untrimmed. */
export const asWritten = rawText();

export const asString = (value: unknown, fallback = ''): string =>
  ['string', 'number', 'bigint'].includes(typeof value) ? String(value) : fallback;

export const asNumber = (value: unknown, fallback = 0): number => parseOptionalNumber(value) ?? fallback;

export function parseOptionalNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

export function parsePositiveNumber(value: unknown): number | undefined {
  const number = parseOptionalNumber(value);
  return number !== undefined && number > 0 ? number : undefined;
}

export const firstNumber = (...values: unknown[]): number | undefined =>
  values.map(parseOptionalNumber).find(number => number !== undefined);

export function firstNonEmptyString(...values: unknown[]): string | undefined {
  for (const value of values) if (typeof value === 'string' && value.trim()) return value.trim();
  return undefined;
}

/** The messenger writes 0 where there is no id. */
export function firstNonEmptyId(...values: unknown[]): string | undefined {
  for (const value of values) {
    const id = asString(value).trim();
    if (typeof value === 'string' ? id && id !== '0' : parsePositiveNumber(id)) return id;
  }
  return undefined;
}

/** Trimmed, each once, in their order. */
export const distinctIds = listOf(text(), {key: id => id});

/** `answer` is a whole one, or an entry in one. */
export function readMessageId(answer: unknown): string | undefined {
  const record = asRecord(answer);
  return firstNonEmptyId(record?.[FIELD.messageId], record?.[FIELD.globalMessageId]);
}

/** A record as it is, or the one that a text holds. */
export function parseRecord(value: unknown, parse: (json: string) => unknown = parseJsonPreservingLargeIds) {
  if (typeof value !== 'string') return asRecord(value);
  const json = value.trim();
  if (!json.startsWith('{') || !json.endsWith('}')) return null; // Nearly every message is plain text.
  return attempt(() => asRecord(parse(json)), null);
}

/** Media keep most of their fields one level deeper, as a record or as its JSON text. */
export const parseNestedParamsObj = (content: Record<string, unknown>) => parseRecord(content[FIELD.nestedParameters]);

export const parsePropertyExt = (value: unknown) => parseRecord(value, JSON.parse) ?? undefined;

export function getHeaderCaseInsensitive(headers: Record<string, string>, name: string): string | undefined {
  const wanted = name.toLowerCase();
  return Object.entries(headers).find(([header]) => header.toLowerCase() === wanted)?.[1];
}
