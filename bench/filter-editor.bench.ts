/*
 * Times what the filter editor does while the driver works in it: trying sample texts on his
 * filters and suggesting places for two typed letters. Each is compared with the bare core call
 * beneath it, so the ratio shows what the layer around it adds.
 */
import {processIncomingTripMessage} from '../src/core/filters/evaluate-message';
import {getVnOldAddressAtlas} from '../src/core/geo/address-atlas';
import {getDefaultLocationDictionary} from '../src/core/places/location-dictionary';
import type {RidePipelineHooks} from '../src/pipeline/pipeline-hooks';
import {testSampleMessage} from '../src/pipeline/sample-test';
import {getLocationSuggestions} from '../src/screens/filters/place-suggestions';
import {filters, message} from './filters.bench';
import type {Comparison} from './harness';
import {offers} from './offers.bench';

/** Each for one group. */
const groupFilters = filters.map(filter => ({...filter, enabledGroupIds: ['7301840029175530861']}));
/**
 * Nothing is spoken or shown and no sender is blocked, so the time goes into the judging.
 */
const hooks: RidePipelineHooks = {
  getFilters: () => groupFilters,
  getBlockedSenderIds: () => [],
  isTtsEnabled: () => false,
  getTtsSettings: () => ({rate: 1, gainDb: 0}),
  tts: {speak() {}},
  onMatchedCard() {},
};

const atlas = getVnOldAddressAtlas();
/**
 * Fetched once here, like the atlas, so that loading them is not counted as part of a search.
 */
const dictionary = getDefaultLocationDictionary();
const typed = ['ha', 'no', 'th', 'qu'];

export default [
  {
    what: 'try messages on 50 filters, whatever their groups',
    run: () => offers.map(text => testSampleMessage(hooks, text, null)),
    against: 'judge them by the filters',
    // The message comes from the one group that the filters are enabled for, so its group is no
    // reason to pass them over.
    other: () => offers.map(text => processIncomingTripMessage({...message, text}, groupFilters)),
    atMost: 1.5,
  },
  {
    what: 'places to pick for two typed letters',
    run: () => typed.map(text => getLocationSuggestions(text, [], dictionary, atlas)),
    against: 'search the atlas for them',
    other: () => typed.map(text => atlas.searchPlaces(text, {limit: 6})),
    atMost: 1.5,
  },
] satisfies Comparison[];
