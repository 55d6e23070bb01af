import {mkdtemp, readdir, rm} from 'node:fs/promises';
import {createServer} from 'node:http';
import type {AddressInfo} from 'node:net';
import {cpus, tmpdir} from 'node:os';
import {join} from 'node:path';
import {setTimeout} from 'node:timers/promises';
import {chromium} from 'playwright-core';
import {build, type PreviewServer, preview} from 'vite';
import type {TestProject} from 'vitest/node';
import {startPeers} from '../peers';
import {findChromium} from '../scripts/chromium.mjs';

declare module 'vitest' {
  export interface ProvidedContext {
    /** By the name of the test file: each has local peers of its own. */
    appUrls: Record<string, string>;
    browser: string;
  }
}

const flags = [
  '--disable-gpu',
  '--disable-quic',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  // A microphone, and nobody who has to allow it.
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
];

/** Builds the app, serves it to each test file on a port of its own, and starts one browser for all. */
export default async function setup(project: TestProject) {
  // More than cores, since half of the time a test waits. In the settings the number would go before the command line's.
  project.config.maxWorkers =
    project.vitest.config.maxWorkers ?? Math.max(4, Math.round(1.5 * (await countFreeCores())));
  const outDir = await mkdtemp(join(tmpdir(), 'pelmor-')); // Its own, so that several runs may go on at once.
  const testEnv = process.env.NODE_ENV;
  process.env.NODE_ENV = 'production'; // Otherwise the build takes React's development half.
  await build({logLevel: 'warn', build: {outDir, emptyOutDir: true}});
  process.env.NODE_ENV = testEnv;
  const executablePath = findChromium() ?? chromium.executablePath();
  const browser = await chromium.launchServer({executablePath, args: flags});
  const files = (await readdir(import.meta.dirname)).filter(file => file.endsWith('.test.ts'));
  const pages = await preview({build: {outDir}, preview: {port: 0}, logLevel: 'warn'});
  const servers = await Promise.all(files.map(() => servePeers(pages.middlewares)));
  project.provide('appUrls', Object.fromEntries(files.map((file, index) => [file, servers[index]?.url ?? ''])));
  project.provide('browser', browser.wsEndpoint());
  return async () => {
    await browser.close();
    await Promise.all([pages, ...servers].map(server => server.close()));
    await rm(outDir, {recursive: true});
  };
}

/** What other work leaves of the machine. */
async function countFreeCores(): Promise<number> {
  const measure = () => {
    const all = cpus().map(({times}) => times);
    const idle = all.reduce((sum, times) => sum + times.idle, 0);
    return {idle, total: all.flatMap(times => Object.values(times)).reduce((sum, ms) => sum + ms, 0)};
  };
  const before = measure();
  await setTimeout(300);
  const after = measure();
  return (cpus().length * (after.idle - before.idle)) / (after.total - before.total);
}

/** Answers with local peers of its own, and with the pages for all that is not for them. */
async function servePeers(pages: PreviewServer['middlewares']) {
  const peers = startPeers({evening: false});
  const server = createServer(
    (request, response) => void peers.answer(request, response, () => pages(request, response)),
  );
  server.on('upgrade', peers.upgrade);
  await new Promise<void>(ready => server.listen(0, 'localhost', ready));
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}/`,
    close() {
      peers.stop();
      server.close();
    },
  };
}
