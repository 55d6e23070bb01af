/*
 * Holds the folders of src/ to their import order. listImports reads the sources as text and pairs
 * each relative import with the file that has it; a test keeps the pairs that break its rule and
 * expects none, so a failure shows the very file and target. The rules go by the first two parts
 * of a path, which roomOf and partOf take.
 */
import {readdirSync, readFileSync} from 'node:fs';
import {join, relative, resolve, sep} from 'node:path';
import {expect, test} from 'vitest';

/** The rooms of src/ and what each may import beside itself. */
const MAY_IMPORT: Record<string, string[]> = {
  base: [],
  data: ['base'],
  core: ['base', 'data'],
  store: ['base', 'data', 'core'],
  ride: ['base', 'data', 'core', 'store'],
  pipeline: ['base', 'data', 'core', 'store', 'ride'],
  zalo: ['base', 'core'],
  server: ['base', 'core'],
  device: ['base', 'core'],
  model: ['base', 'core', 'store', 'ride'],
  ui: ['base'],
  screens: ['base', 'core', 'store', 'ride', 'model', 'ui'], // for the records that they draw
  app: ['base', 'data', 'core', 'store', 'ride', 'pipeline', 'model', 'zalo', 'server', 'device', 'ui', 'screens'],
};

/** The features of app/. Each may use those before it, and what stands beside them in outside.ts and base/. */
const FEATURES = [
  'nav',
  'clock',
  'settings',
  'groups',
  'speech',
  'traffic',
  'zalo',
  'chat',
  'filters',
  'corridor',
  'rides',
  'broadcast',
  'inbox',
  'monitoring',
  'account',
];

/** The folders of zalo/, and what each may import beside itself. */
const MESSENGER: Record<string, string[]> = {
  wire: [],
  messages: ['wire'],
  line: ['wire'],
  client: ['wire', 'messages', 'line'],
  phone: ['wire', 'messages', 'line', 'client'],
  'index.ts': ['wire', 'messages', 'line', 'client', 'phone'],
};

const src = import.meta.dirname;

test('imports run one way', () => {
  expect(listImports().filter(({file, path}) => !isAllowed(roomOf(file), roomOf(path)))).toEqual([]);
});

test("the messenger's client is built in layers", () => {
  const inZalo = listImports().filter(({file, path}) => roomOf(file) === 'zalo' && roomOf(path) === 'zalo');
  // An import of zalo's own index has the part "index", or none if written as '..', and no list
  // holds either: a layer can't reach back through the entry.
  const mayUse = (part: string, target: string) => target === part || MESSENGER[part]?.includes(target);
  expect(inZalo.filter(({file, path}) => !mayUse(partOf(file), partOf(path)))).toEqual([]);
});

test('a feature of the app uses only those before it', () => {
  const inApp = listImports().filter(({file, path}) => roomOf(file) === 'app' && roomOf(path) === 'app');
  expect(inApp.filter(({file, path}) => !isBefore(partOf(path), partOf(file)))).toEqual([]);
});

test('a feature of the app runs without a screen', () => {
  const toScreens = listImports().filter(({file, path}) => roomOf(file) === 'app' && roomOf(path) === 'screens');
  expect(toScreens.filter(({file}) => partOf(file) !== 'ui')).toEqual([]);
});

test('only the rides and the road that the driver is driving know the pipeline', () => {
  const toPipeline = listImports().filter(({file, path}) => roomOf(file) === 'app' && roomOf(path) === 'pipeline');
  expect(toPipeline.filter(({file}) => !['rides', 'corridor'].includes(partOf(file)))).toEqual([]);
});

function listImports() {
  // Tests are left out, so they may import from anywhere.
  const files = readdirSync(src, {recursive: true, encoding: 'utf8'}).filter(file => /(?<!\.test)\.tsx?$/.test(file));
  // Only single-quoted paths that begin with a dot count: packages are skipped, re-exports and
  // import('./x') are caught. The '..' drops the file's own name, so '../../base/remember' in
  // model/broadcast/customers.ts becomes base/remember.
  return files.flatMap(file =>
    [...readFileSync(join(src, file), 'utf8').matchAll(/\b(?:from|import)\b[ (]*'(\.[^']*)'/g)].map(
      ([, path = '']) => ({file, path: relative(src, resolve(src, file, '..', path))}),
    ),
  );
}

const roomOf = (path: string) => path.split(sep)[0] ?? '';
const partOf = (path: string) => path.split(sep)[1] ?? '';

/**
 * A room missing from the table may import only itself, so a new one has to be listed before it
 * uses another.
 */
const isAllowed = (room: string, target: string) => target === room || MAY_IMPORT[room]?.includes(target);

/**
 * The place in FEATURES decides: groups (3) may use clock (1), but not speech (4). A part outside
 * the list, such as ui, has place -1 and may use everything, except base, which gets only itself
 * and outside.
 */
function isBefore(target: string, part: string): boolean {
  const place = FEATURES.indexOf(part);
  if (target === part || ['base', 'outside'].includes(target)) return true;
  return part !== 'base' && (place < 0 || (FEATURES.includes(target) && FEATURES.indexOf(target) < place));
}
