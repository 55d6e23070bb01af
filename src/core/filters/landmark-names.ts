import {getVnFolkLandmarks} from '../geo/landmarks';
import {foldTerm} from '../places/unique-terms';
import {expandFreeTextTermVariants} from './term-hits';

/** All landmarks of one name: many towns have a Lê Lợi. */
export interface NamedLandmark {
  /** What offers call it, as ride forms. */
  names: readonly string[];
  /** Where one lies: "Kiến Xương, Thái Bình". */
  contexts: readonly string[];
}

/** Only the full name will do, by which the app suggests a landmark. */
export function findLandmark(term: string): NamedLandmark | undefined {
  const landmarks = getLandmarks();
  return expandFreeTextTermVariants(term).flatMap(name => landmarks.get(name) ?? [])[0];
}

let landmarks: ReadonlyMap<string, NamedLandmark> | undefined;

function getLandmarks(): ReadonlyMap<string, NamedLandmark> {
  if (landmarks) return landmarks;
  const all = getVnFolkLandmarks().map(({name, aliases, contextName = ''}) => ({
    fullName: foldTerm(name).ride,
    names: aliases.map(alias => foldTerm(alias).ride),
    contexts: [contextName],
  }));
  const names = all.flatMap(landmark => landmark.names);
  const shared = new Set(names.filter((name, i) => names.indexOf(name) < i));
  const byName = new Map<string, NamedLandmark>([...SUGGESTED, OCEAN_PARK_2]);
  for (const {fullName, ...landmark} of all) {
    // Only with its "đường" a name that many streets have is surely the street. "Bưởi" is also "buổi".
    const own = landmark.names.filter(name => STREET.test(name) || !(shared.has(name) || name === 'buoi'));
    const {names: known = [], contexts = []} = byName.get(fullName) ?? {};
    byName.set(fullName, {
      names: [...new Set([...known, ...own])],
      contexts: [...contexts, ...landmark.contexts],
    });
  }
  landmarks = byName;
  return byName;
}

const STREET = /^(?:duong|pho|d) /;

/** What drivers call by other names, too, or by its quarters, which neither the list of landmarks nor the map tells. */
const SUGGESTED = Object.entries({
  'ho hoan kiem': 'hoan kiem',
  'times city': 'park hill',
  'ha long': 'hon gai',
  'vinhomes ocean park': 'ocean park, ocp, ocp1, vinhomes ocean park 2, ocean park 2, ocp2, ocean park 3, ocp3',
  'ocean park': 'ocean park, ocp, ocp1, vinhomes ocean park 2, ocean park 2, ocp2, ocean park 3, ocp3',
}).map(([name, names]): [string, NamedLandmark] => [name, {names: names.split(', '), contexts: []}]);

/** It lies beyond the border of Hà Nội, but offers mean it by "OCP2" and "Ocean Park", which the dictionary has in Gia Lâm. */
const OCEAN_PARK_2: readonly [string, NamedLandmark] = [
  'vinhomes ocean park 2',
  {names: ['vin2', 'vin23'], contexts: ['Gia Lâm']},
];
