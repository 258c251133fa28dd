import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

const electron = fileURLToPath(new URL('standins/electron/src/index.ts', import.meta.url));

export default defineConfig({
  resolve: { alias: { electron } },
  test: {
    // Without a browser nothing has a size, and every chart logs a warning about it.
    onConsoleLog: (log) => !log.startsWith('The width(0) and height(0) of chart'),
    // Only what hangs reaches these limits, as on a machine that is ten times as slow.
    expect: { poll: { timeout: 120_000 } },
    testTimeout: 600_000,
    hookTimeout: 600_000,
    projects: [
      {
        extends: true,
        test: {
          name: 'plain',
          environment: 'node',
          include: ['{src,packages,standins,scripts}/**/*.test.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'page',
          environment: 'happy-dom',
          isolate: false,
          include: ['{src/renderer,packages,screen-tests}/**/*.test.tsx'],
          setupFiles: 'screen-tests/patience.ts',
        },
      },
      {
        extends: true,
        test: {
          name: 'e2e',
          environment: 'node',
          include: ['e2e/**/*.test.ts'],
          exclude: ['e2e/clis/**'],
          // Each test runs a service, a host and a browser, which take more than a core between them.
          maxWorkers: '50%',
          sequence: { groupOrder: 1 },
        },
      },
      {
        extends: true,
        test: {
          name: 'clis',
          environment: 'node',
          include: ['e2e/clis/**/*.test.ts'],
          maxWorkers: '50%',
          sequence: { groupOrder: 2 },
          // On a busy machine, real programs take minutes to start.
          expect: { poll: { timeout: 540_000 } },
        },
      },
    ],
  },
});
