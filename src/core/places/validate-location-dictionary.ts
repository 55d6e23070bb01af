import {type Schema, Validator} from '@cfworker/json-schema';
import type {LocationDictionaryData} from './location-dictionary';
import schema from './location-dictionary.schema.json';

const validator = new Validator(schema as Schema, '2020-12', false);

/** Gives the data back, or throws one error that names all that is wrong with them. */
export function validateLocationDictionary(data: unknown): LocationDictionaryData {
  const {valid, errors} = validator.validate(data);
  if (valid) return data as LocationDictionaryData;
  const violations = errors
    .filter(({keyword}) => !ECHOES.has(keyword))
    .map(({instanceLocation, error}) => `${instanceLocation.slice(1) || '/'} ${error || 'invalid'}`);
  throw new Error(`Invalid vn-locations dictionary: ${violations.join('; ')}`);
}

/** The validator also reports what contains a violation. */
const ECHOES = new Set(['properties', 'items', '$ref', 'false']);
