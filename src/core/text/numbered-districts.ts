/*
 * Finds numbered districts and reports each as an occurrence of the whole city, or nothing at all
 * if the dictionary lacks that city.
 */
import type {AliasOccurrence} from '../places/alias-trie';
import type {LocationDictionary} from '../places/location-dictionary';
import {findAll} from './words';

/** "Q10", "q.3" and "quận 5": Hồ Chí Minh City alone numbers its districts. */
export const findNumberedDistricts = (text: string, {byId}: LocationDictionary): AliasOccurrence[] =>
  byId.has(CITY)
    ? findAll(DISTRICT, text).map(({0: written, 1: number, index}) => ({
        alias: `quan ${number}`,
        locationId: CITY,
        startIndex: index,
        endIndex: index + written.length,
      }))
    : [];

const CITY = 'tp_hcm';
/**
 * Only 1 to 12 count: the closing \b keeps "q13" from passing as district 1.
 */
const DISTRICT = /\bq(?:uan)?\.? ?([1-9]|1[0-2])\b/g;

export const NUMBERED_DISTRICTS = Array.from({length: 12}, (_, i) => `quan ${i + 1}`);
