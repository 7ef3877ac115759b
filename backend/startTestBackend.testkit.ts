import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient } from '@supabase/supabase-js';
import { createBackend } from './server.ts';
import type { ServiceOptions } from './service.ts';

const publicKey = 'test-public-key';

// The client wants this class, which Node 20 lacks; no test opens a socket.
globalThis.WebSocket ??= class {} as never;

/** The backend over real HTTP, with an empty database unless a folder is given. */
export async function startTestBackend(
  dataDir = mkdtempSync(join(tmpdir(), 'backend-')),
  settings: Partial<Pick<ServiceOptions, 'adminEmail' | 'needsConfirmation'>> = {},
) {
  const lines: string[] = [];
  const server = createServer((request, response) => void backend.handle(request, response));
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const backend = await createBackend({
    dataDir,
    siteUrl: `${origin}/`,
    adminEmail: '',
    needsConfirmation: false,
    ...settings,
    log: (line) => lines.push(line),
  });
  // Answered once the database is open.
  await fetch(`${origin}/backend/auth/v1/user`);

  const connect = () => createClient(`${origin}/backend`, publicKey, { auth: { autoRefreshToken: false } });

  return {
    dataDir,
    origin,
    lines,
    url: `${origin}/backend`,
    connect,
    /** The link of the last line that carries one. */
    lastLink: () => lines.findLast((line) => line.includes('http'))?.match(/http\S+/)?.[0] ?? '',
    /** Signs a new user up and answers the client that is signed in as them. */
    async signUp(email: string, data: Record<string, string> = {}) {
      const client = connect();
      const { data: answer, error } = await client.auth.signUp({
        email,
        password: 'senha segura 1',
        options: { data },
      });
      if (error) throw error;
      return { client, id: answer.user?.id ?? '' };
    },
    async close({ keepData = false } = {}) {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      await backend.close();
      if (!keepData) rmSync(dataDir, { recursive: true, force: true });
    },
  };
}

export type TestBackend = Awaited<ReturnType<typeof startTestBackend>>;
