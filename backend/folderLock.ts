import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, realpathSync, rmSync } from 'node:fs';
import { connect, createServer, type ListenOptions, type Server } from 'node:net';
import { setTimeout } from 'node:timers/promises';

/**
 * Takes a folder for this process alone: two servers writing to one database would destroy it. The lock is a
 * local socket, which ends with its process however that ends. Answers the function that gives the folder back.
 */
export async function lockFolder(folder: string): Promise<() => void> {
  mkdirSync(folder, { recursive: true });
  const address = addressOf(folder);
  const turn = await takeTurn();
  try {
    if (await isAnswered(address)) {
      throw new Error(
        `Another running server uses the data in ${folder}. Stop it, then start this one again.`,
      );
    }
    // Left behind by a process that was killed. Windows leaves nothing.
    if (process.platform !== 'win32') rmSync(address, { force: true });
    const lock = await listen({ path: address });
    lock.unref();
    return () => lock.close();
  } finally {
    turn?.close();
  }
}

/**
 * The socket isn't in the folder itself, since its path may have only some 100 letters, nor in the folder for temporary
 * files, which two shells may have set differently.
 */
function addressOf(folder: string): string {
  const name = `velunor-${createHash('sha256').update(realpathSync(folder)).digest('hex').slice(0, 16)}`;
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : `/tmp/${name}.sock`;
}

const turnPort = 27_183;
const longestWaitMs = 3000;

/**
 * Waits until no other process is between asking for a lock and taking it: each would find nobody there, and remove the
 * socket of the other. A port is free again as soon as its process ends, and leaves nothing behind. A turn takes
 * milliseconds: if the port is still taken after seconds, some other program has it, and there are no turns.
 */
async function takeTurn(): Promise<Server | undefined> {
  const giveUpAt = Date.now() + longestWaitMs;
  while (Date.now() < giveUpAt) {
    try {
      return await listen({ host: '127.0.0.1', port: turnPort });
    } catch (error) {
      if (codeOf(error) !== 'EADDRINUSE') return undefined;
    }
    await setTimeout(20);
  }
  return undefined;
}

async function listen(options: ListenOptions): Promise<Server> {
  const server = createServer((socket) => socket.destroy()).listen(options);
  await once(server, 'listening');
  return server;
}

async function isAnswered(address: string): Promise<boolean> {
  const socket = connect(address);
  try {
    await once(socket, 'connect');
    return true;
  } catch (error) {
    if (['ENOENT', 'ECONNREFUSED'].includes(codeOf(error) ?? '')) return false;
    throw error;
  } finally {
    socket.destroy();
  }
}

const codeOf = (error: unknown) => (error as NodeJS.ErrnoException).code;
