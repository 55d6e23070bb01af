import {fileURLToPath} from 'node:url';
import react from '@vitejs/plugin-react';
import {defineConfig} from 'vitest/config';

export default defineConfig(({mode}) => ({
  plugins: [react()],
  resolve: {
    alias: [
      {find: /^react-native$/, replacement: fileURLToPath(new URL('./web/react-native.ts', import.meta.url))},
      {find: /^react-native-svg$/, replacement: fileURLToPath(new URL('./web/svg.ts', import.meta.url))},
    ],
  },
  define: {__DEV__: mode !== 'production'},
  build: {outDir: 'build/page'},
  test: {
    projects: [
      {extends: true, test: {name: 'unit', include: ['src/**/*.test.{ts,tsx}']}},
      {
        extends: true,
        test: {
          name: 'browser',
          include: ['e2e/**/*.test.ts'],
          globalSetup: 'e2e/server.ts',
          testTimeout: 30_000,
        },
      },
    ],
  },
}));
