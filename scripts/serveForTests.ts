/*
 * Starts the server for the tests with a temporary data folder, which is removed when the process
 * exits. What the server logs goes to a file that is emptied at each start.
 */
import { appendFileSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { oldestBrowserScript } from './oldestBrowser.ts';
import { startServer } from './serve.ts';

// Every run starts with an empty backend.
const dataDir = mkdtempSync(join(tmpdir(), 'velunor-'));
// Only synchronous work is still done in an exit handler, hence rmSync.
process.on('exit', () => rmSync(dataDir, { recursive: true, force: true }));
// A signal alone would end the process without the exit event, and the folder would stay.
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit(0));

// The journeys read their mails there.
const logFile = process.env.LOG_FILE ?? join(dataDir, 'server.log');
mkdirSync(dirname(logFile), { recursive: true });
writeFileSync(logFile, '');

await startServer({
  port: Number(process.env.PORT),
  host: 'localhost',
  dataDir,
  distDir: process.env.DIST_DIR,
  // One server thus plays both browsers: the host name that a page is opened under decides.
  scriptStart: ({ headers }) => (headers.host?.startsWith('oldest.') ? oldestBrowserScript : ''),
  log: (line) => appendFileSync(logFile, `${line}\n`),
});
