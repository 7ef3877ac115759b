/*
 * Starts a real HTTP server over a throwaway folder and checks how the built program's handler
 * answers ordinary paths, paths that lead out of the folder, and repeated requests. The folder's
 * name is needed while the module loads, to build the handler; its files and the port follow in
 * `beforeAll`. The tests share both, and the last one rewrites the page, so it must stay behind
 * the table that expects the first text.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { serveBuiltProgram } from './builtProgram';

const parent = mkdtempSync(join(tmpdir(), 'velunor-program-'));
const folder = join(parent, 'dist');
const page = join(folder, 'index.html');
const serve = serveBuiltProgram(folder, () => '');
const server = createServer((asked, response) => void serve(asked, response, asked.url!));

beforeAll(async () => {
  mkdirSync(join(folder, 'assets'), { recursive: true });
  writeFileSync(page, 'the program');
  writeFileSync(join(folder, 'assets/part-1.js'), 'a part');
  // These two lie beside the served folder, where a path with `..` would find them if it got out.
  writeFileSync(join(parent, 'secret.txt'), 'a secret');
  writeFileSync(join(parent, 'secret'), 'a secret');
  await new Promise<void>((resolve) => server.listen(0, 'localhost', resolve));
});
afterAll(() => {
  server.close();
  rmSync(parent, { recursive: true });
});

/** The path goes out as it is written: `fetch` would tidy it first. */
async function get(path: string, headers = {}) {
  const { port } = server.address() as AddressInfo;
  const response = await new Promise<IncomingMessage>((resolve, reject) => {
    // Without a shared agent no idle connection is kept open that could hold up the server's
    // closing.
    request({ port, path, headers, agent: false }, resolve).on('error', reject).end();
  });
  return { status: response.statusCode, etag: response.headers.etag, body: await text(response) };
}

// A missing path with an ending gets 404, one without gets the program: hence `/../secret.txt` and
// `/../secret` differ, though neither may show the secret. `/%` can't be decoded at all.
test.each([
  ['/', 200, 'the program'],
  ['/a/step', 200, 'the program'],
  ['/assets/part-1.js', 200, 'a part'],
  ['/assets/part-0.js', 404, ''],
  ['/../secret.txt', 404, ''],
  ['/..%2fsecret.txt', 404, ''],
  ['/../secret', 200, 'the program'],
  ['/%', 404, ''],
])('%s is answered with %i', async (path, status, body) => {
  expect(await get(path)).toMatchObject({ status, body });
});

test('a page that the browser has is not sent again until it changes', async () => {
  const headers = { 'if-none-match': (await get('/')).etag };
  expect(await get('/', headers)).toMatchObject({ status: 304, body: '' });
  // The tag is a hash of what is sent, so the new text no longer matches the old tag.
  writeFileSync(page, 'the next version');
  expect(await get('/', headers)).toMatchObject({ status: 200, body: 'the next version' });
});
