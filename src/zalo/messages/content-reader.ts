import {asRecord, parseNestedParamsObj} from '../wire/raw-values';

/** The values that a record holds under these names, in their order. */
export type Values = (...names: string[]) => unknown[];

/**
 * Reads the content of some message types; undefined for all others and for content that is no record.
 * Senders write a field beside the others or among the nested parameters, so that most are looked for in both.
 */
export const contentReader =
  <T>(types: string[], read: (outer: Values, nested: Values, msgType: string) => T, toRecord = asRecord) =>
  (msgType: string, content: unknown): T | undefined => {
    const record = types.includes(msgType) ? toRecord(content) : null;
    return record ? read(valuesOf(record), valuesOf(parseNestedParamsObj(record) ?? {}), msgType) : undefined;
  };

const valuesOf =
  (record: Record<string, unknown>): Values =>
  (...names) =>
    names.map(name => record[name]);
