/*
 * Times two costs of the address atlas: building it, against folding the names it holds, and
 * resolving a text that repeats one place name, against ordinary offers.
 */
import {buildVnOldAddressAtlas, getVnOldAddressAtlas} from '../src/core/geo/address-atlas';
import {normalizeVnGeoText} from '../src/core/geo/geo-text';
import type {Comparison} from './harness';
import {ordinaryPost} from './offers.bench';

const atlas = getVnOldAddressAtlas();
const ordinaryOffers = ordinaryPost.split('\n');
/**
 * The unit has ten signs, so a tenth as many repeats gives a text about as long as the post.
 */
const repeated = 'tan thanh '.repeat(ordinaryPost.length / 10);

export default [
  {
    what: 'build the address atlas',
    run: buildVnOldAddressAtlas,
    against: 'fold the two names of each place',
    other: () => atlas.allPlaces.map(({name, fullName}) => [normalizeVnGeoText(name), normalizeVnGeoText(fullName)]),
    atMost: 2.5,
  },
  {
    what: 'places meant by one name, 300 times over',
    run: () => atlas.resolveCandidates(repeated),
    against: 'those of as long a run of offers',
    other: () => ordinaryOffers.map(text => atlas.resolveCandidates(text)),
    atMost: 10,
  },
] satisfies Comparison[];
