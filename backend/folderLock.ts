import { createHash } from 'node:crypto';
import { mkdirSync, realpathSync, unlinkSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/**
 * Takes a folder for this process alone: two servers writing to one database would destroy it. The lock is a
 * local socket, which ends with its process however that ends. Answers the function that gives the folder back.
 */
export async function lockFolder(folder: string): Promise<() => void> {
  mkdirSync(folder, { recursive: true });
  const name = `velunor-${createHash('sha256').update(realpathSync(folder)).digest('hex').slice(0, 16)}`;
  const address = process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`);
  const lock = createServer((socket) => socket.destroy());
  const listen = () =>
    new Promise((resolve, reject) => {
      lock.once('error', reject);
      lock.listen(address, () => resolve(undefined));
    });
  try {
    await listen();
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
    if (await isAnswered(address)) {
      throw new Error(
        `Another running server uses the data in ${folder}. Stop it, then start this one again.`,
      );
    }
    unlinkSync(address); // left behind by a process that was killed
    await listen();
  }
  lock.unref();
  return () => lock.close();
}

function isAnswered(address: string) {
  return new Promise((resolve) => {
    const socket = connect(address);
    socket.once('connect', () => {
      socket.destroy();
      resolve(true);
    });
    socket.once('error', () => resolve(false));
  });
}
