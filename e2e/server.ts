import {build, preview} from 'vite';
import type {TestProject} from 'vitest/node';

declare module 'vitest' {
  export interface ProvidedContext {
    appUrl: string;
  }
}

/** Builds the app and serves it on a free port while the browser tests run. */
export default async function setup(project: TestProject) {
  const outDir = 'build/e2e';
  const testEnv = process.env.NODE_ENV;
  process.env.NODE_ENV = 'production'; // Otherwise the build takes React's development half.
  await build({logLevel: 'warn', build: {outDir, emptyOutDir: true}});
  process.env.NODE_ENV = testEnv;
  const server = await preview({build: {outDir}, preview: {port: 0}, logLevel: 'warn'});
  project.provide('appUrl', server.resolvedUrls?.local[0] ?? '');
  return () => server.close();
}
