import { defineConfig } from '@playwright/test';
import { adminEmail, logFile, port } from './e2e/testServer';
import { findChromium } from './scripts/chromium.mjs';

export default defineConfig({
  testDir: 'e2e',
  timeout: 90_000,
  expect: { timeout: 15_000 },
  workers: 4,
  fullyParallel: true,
  reporter: 'list',
  use: {
    baseURL: `http://localhost:${port}`,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'pt-BR',
    timezoneId: 'America/Sao_Paulo',
    trace: 'retain-on-failure',
    launchOptions: { executablePath: findChromium() },
  },
  projects: [
    { name: 'chromium' },
    // The same program without what the oldest browser that serves lacks (scripts/oldestBrowser.mjs).
    { name: 'oldest', grep: /@oldest/, use: { baseURL: `http://oldest.localhost:${port}` } },
  ],
  webServer: {
    command: 'node scripts/serveForTests.mjs',
    url: `http://localhost:${port}/`,
    env: { PORT: String(port), ADMIN_EMAIL: adminEmail, LOG_FILE: logFile },
    reuseExistingServer: false,
  },
});
