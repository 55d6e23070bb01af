import {messages} from '../peers/messenger/group-messages.json';
import {buildVnOldAddressAtlas, getVnOldAddressAtlas} from '../src/core/geo/address-atlas';
import {normalizeVnGeoText} from '../src/core/geo/geo-text';
import type {Comparison} from './harness';

const LENGTH = 3000;
const atlas = getVnOldAddressAtlas();
const offers = messages.filter(({kind}) => kind === 'offer').map(({text}) => text);
const ordinary = offers.filter((_, index) => offers.slice(0, index + 1).join('').length <= LENGTH);
const repeated = 'tan thanh '.repeat(LENGTH / 10);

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
    other: () => ordinary.map(text => atlas.resolveCandidates(text)),
    atMost: 10,
  },
] satisfies Comparison[];
