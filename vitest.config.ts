import { availableParallelism } from 'node:os';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { standInWorld } from './dev/world/vitePlugin.ts';
import browserDependencies from './scripts/browserDependencies.json' with { type: 'json' };
import { findChromium } from './scripts/chromium.mjs';

const executablePath = findChromium();

// Where its users are: there a day that was taken from UTC is the wrong one every evening.
process.env.TZ = 'America/Sao_Paulo';

export default defineConfig({
  cacheDir: process.env.VITE_CACHE_DIR ?? 'node_modules/.vite',
  plugins: [react()],
  test: {
    testTimeout: 120_000,
    maxWorkers: Math.min(4, availableParallelism()),
    setupFiles: ['src/app/printShop/printShop.testkit.ts', 'src/app/patience.testkit.ts'],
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
        plugins: [standInWorld],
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
            provider: playwright({ launchOptions: { executablePath } }),
            instances: [{ browser: 'chromium', viewport: { width: 390, height: 844 } }],
          },
        },
      },
    ],
  },
});
