import { availableParallelism } from 'node:os';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { standInWorld } from './dev/world/vitePlugin.ts';
import browserDependencies from './scripts/browserDependencies.json' with { type: 'json' };
import { launchOptions } from './scripts/chromium.mjs';

// Where its users are: there a day that was taken from UTC is the wrong one every evening.
process.env.TZ = 'America/Sao_Paulo';

const folder = import.meta.dirname.replaceAll('\\', '/');
const folderInAddresses = new URL(`http://localhost/${folder}`).pathname.slice(1);

/**
 * For a mocked module the runner names the file that mocks it as in an address: in "Área de Trabalho" no such file is
 * found, and the module isn't mocked.
 */
const findMockingFile: Plugin = {
  name: 'velunor:find-mocking-file',
  enforce: 'pre',
  resolveId(id, importer, options) {
    const [, path] = importer?.split(folderInAddresses) ?? [];
    if (!path || importer?.startsWith(folder + path)) return null;
    return this.resolve(id, folder + decodeURI(path), options);
  },
};

export default defineConfig({
  envDir: false,
  plugins: [react()],
  test: {
    testTimeout: 120_000,
    maxWorkers: Math.min(4, availableParallelism()),
    setupFiles: ['src/app/everyTest.testkit.ts'],
    // The first document of a run waits for its engine, and a busy machine takes five times as long.
    expect: { poll: { timeout: 40_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          pool: 'threads',
          environment: 'node',
          include: ['{src,backend,dev,scripts}/**/*.test.ts'],
          exclude: ['**/*.browser.test.ts'],
        },
      },
      {
        extends: true,
        plugins: [standInWorld, findMockingFile],
        // Named here so that no dependency is discovered, and the page reloaded, in the middle of a run.
        optimizeDeps: { include: browserDependencies },
        test: {
          name: 'browser',
          include: ['src/**/*.browser.test.ts', 'src/**/*.browser.test.tsx'],
          // Taps count as in the program.
          setupFiles: ['src/app/strayTaps.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: launchOptions() }),
            instances: [{ browser: 'chromium', viewport: { width: 390, height: 844 } }],
          },
        },
      },
    ],
  },
});
