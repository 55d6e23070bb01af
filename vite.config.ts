import {fileURLToPath} from 'node:url';
import react from '@vitejs/plugin-react';
import {type Plugin, runnerImport} from 'vite';
import {defineConfig} from 'vitest/config';

/** Serves the local peers on the page's own port, so that one process runs everything. */
function localPeers(): Plugin {
  const entry = fileURLToPath(new URL('./peers/index.ts', import.meta.url));
  const accountFile = fileURLToPath(new URL('./.local/own-server.json', import.meta.url));
  return {
    name: 'local-peers',
    async configureServer(server) {
      if (!server.httpServer) return; // Vitest's own server has no page to serve.
      const {module, dependencies} = await runnerImport<typeof import('./peers/index.ts')>(entry);
      const peers = module.startPeers({evening: true, accountFile});
      server.middlewares.use(peers.answer);
      server.httpServer.on('upgrade', peers.upgrade);
      server.httpServer.once('close', peers.stop); // Else the old evening plays on after a restart.
      const files = new Set([entry, ...dependencies]);
      server.watcher.on('change', file => {
        if (files.has(file)) void server.restart();
      });
    },
  };
}

const WHOLE_SCREENS = 'src/app/ui/*.test.tsx';

export default defineConfig(({mode}) => ({
  plugins: [react(), localPeers()],
  resolve: {
    alias: [
      {find: /^react-native$/, replacement: fileURLToPath(new URL('./web/react-native.ts', import.meta.url))},
      {find: /^react-native-svg$/, replacement: fileURLToPath(new URL('./web/svg.ts', import.meta.url))},
    ],
  },
  // The accounts of the local server, and what the list had by itself: ours takes its place.
  server: {fs: {deny: ['**/.{local,git}/**', '.env*', '.npmrc', '.yarnrc.yml', '*.{crt,pem,key,p12,pfx,cer,der}']}},
  define: {__DEV__: mode !== 'production'},
  build: {outDir: 'build/page'},
  test: {
    testTimeout: 30_000, // A busy machine takes its time.
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{src,peers}/**/*.test.{ts,tsx}'],
          exclude: [WHOLE_SCREENS],
          // The files share their modules, which is three times as fast. `--isolate` finds a test that leaves something behind.
          isolate: false,
          pool: 'threads',
          setupFiles: 'src/app/testing/fresh-start.ts',
          testTimeout: 60_000, // On a busy machine a test of a second takes ten.
        },
      },
      {
        extends: true,
        // They put other modules in the place of the app's, which only works where nobody has loaded those before.
        test: {name: 'unit-screens', include: [WHOLE_SCREENS], pool: 'threads', testTimeout: 60_000},
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: ['e2e/**/*.test.ts'],
          globalSetup: 'e2e/server.ts',
          // Only a true fault may come up against these, also on a busy machine.
          testTimeout: 300_000,
          hookTimeout: 120_000,
          expect: {poll: {timeout: 60_000}},
          sequence: {groupOrder: 1}, // After the unit tests, which need all the cores.
        },
      },
    ],
  },
}));
