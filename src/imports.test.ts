import {readdirSync, readFileSync} from 'node:fs';
import {join, relative, resolve, sep} from 'node:path';
import {expect, test} from 'vitest';

/** The rooms of src/ and what each may import beside itself. */
const MAY_IMPORT: Record<string, string[]> = {
  base: [],
  data: [],
  core: ['base', 'data'],
  store: ['base', 'data', 'core'],
  pipeline: ['base', 'data', 'core', 'store'],
  zalo: ['base', 'data', 'core'],
  server: ['base', 'data', 'core'],
  device: ['base', 'data', 'core'],
  ui: ['base', 'core'],
  screens: ['base', 'core', 'store', 'pipeline', 'ui'],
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
  return lines.flatMap((line, index) => {
    const path = line.match(/\b(?:from|import)\b[ (]*'(\.[^']*)'/)?.[1];
    if (!path) return [];
    const [target = ''] = relative(src, resolve(src, file, '..', path)).split(sep);
    if (target === room || MAY_IMPORT[room]?.includes(target)) return [];
    return [`src/${file}:${index + 1} ${room} may not import ${target}: ${line}`];
  });
}
