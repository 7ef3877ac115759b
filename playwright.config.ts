import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import { adminEmail, logFile, port } from './e2e/testServer';
import { launchOptions } from './scripts/chromium.mjs';

export default defineConfig({
  testDir: 'e2e',
  timeout: 180_000,
  expect: { timeout: 30_000 },
  workers: Math.min(4, availableParallelism()),
  fullyParallel: true,
  // One that passes only the second time is listed as flaky, and worth a look.
  retries: process.env.CI ? 1 : 0,
  reporter: 'list',
  use: {
    baseURL: `http://localhost:${port}`,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'pt-BR',
    timezoneId: 'America/Sao_Paulo',
    // `--trace on` shows each step; always on, it takes a quarter of the machine's time.
    screenshot: 'only-on-failure',
    launchOptions: launchOptions(),
  },
  projects: [
    // A long one that begins last would keep everybody waiting.
    { name: 'long', grep: /@long/ },
    { name: 'chromium', grepInvert: /@long/ },
    // The same program without what the oldest browser that serves lacks (scripts/oldestBrowser.ts).
    { name: 'oldest', grep: /@oldest/, use: { baseURL: `http://oldest.localhost:${port}` } },
  ],
  webServer: {
    command: 'node --import @oxc-node/core/register scripts/serveForTests.ts',
    url: `http://localhost:${port}/`,
    env: { PORT: String(port), ADMIN_EMAIL: adminEmail, LOG_FILE: logFile },
    reuseExistingServer: false,
    // It takes its data along.
    gracefulShutdown: { signal: 'SIGTERM', timeout: 5000 },
  },
});
