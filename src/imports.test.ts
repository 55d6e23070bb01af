import {readdirSync, readFileSync} from 'node:fs';
import {join, relative, resolve, sep} from 'node:path';
import {expect, test} from 'vitest';

/** The rooms of src/ and what each may import beside itself. */
const MAY_IMPORT: Record<string, string[]> = {
  base: [],
  data: ['base'],
  core: ['base', 'data'],
  store: ['base', 'data', 'core'],
  pipeline: ['base', 'data', 'core', 'store'],
  zalo: ['base', 'core'],
  server: ['base', 'core'],
  device: ['base', 'core'],
  ui: ['base', 'core'],
  screens: ['base', 'core', 'store', 'pipeline', 'ui'], // for the records that they draw
  app: ['base', 'data', 'core', 'store', 'pipeline', 'zalo', 'server', 'device', 'ui', 'screens'],
};

const src = import.meta.dirname;

test('imports run one way', () => {
  const files = readdirSync(src, {recursive: true, encoding: 'utf8'}).filter(file => /(?<!\.test)\.tsx?$/.test(file));
  expect(files.flatMap(forbiddenImports)).toEqual([]);
});

function forbiddenImports(file: string): string[] {
  const [room = ''] = file.split(sep);
  const lines = readFileSync(join(src, file), 'utf8').split('\n');
  return lines.flatMap((line, index) =>
    [...line.matchAll(/\b(?:from|import)\b[ (]*'(\.[^']*)'/g)].flatMap(([, path = '']) => {
      const [target = ''] = relative(src, resolve(src, file, '..', path)).split(sep);
      const allowed = target === room || MAY_IMPORT[room]?.includes(target);
      return allowed ? [] : [`src/${file}:${index + 1}: ${room} may not import '${path}'`];
    }),
  );
}
