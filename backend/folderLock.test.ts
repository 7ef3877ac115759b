/*
 * Checks with a real killed process and with overlapping calls that a folder has one holder at a
 * time and can be taken again afterwards.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { lockFolder } from './folderLock.ts';

test('of several servers that start at once after a killed one, only one gets the folder', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lock-'));
  const source = JSON.stringify(new URL('folderLock.ts', import.meta.url).href);
  // Has to be a process of its own, since the kill must leave its socket behind. `writeSync` gets
  // the word out before the kill.
  const killed = spawnSync(process.execPath, [
    ...['--import', '@oxc-node/core/register', '--input-type=module', '--eval'],
    `const { lockFolder } = await import(${source});
    const { writeSync } = await import('node:fs');
    await lockFolder(${JSON.stringify(folder)});
    writeSync(1, 'locked');
    process.kill(process.pid, 'SIGKILL');`,
  ]);
  expect(`${killed.stdout}`).toBe('locked');

  // `allSettled` waits for the refused attempts too, instead of stopping at the first.
  const attempts = await Promise.allSettled(Array.from({ length: 4 }, () => lockFolder(folder)));
  const unlocks = attempts.flatMap((attempt) => (attempt.status === 'fulfilled' ? attempt.value : []));
  const refusals = attempts.flatMap((attempt) => (attempt.status === 'rejected' ? `${attempt.reason}` : []));
  expect(unlocks).toHaveLength(1);
  for (const refusal of refusals) expect(refusal).toContain('Another running server uses the data');

  // Gives the folder back, without which the next lock would be refused.
  unlocks[0]!();
  const unlockAgain = await lockFolder(folder);
  unlockAgain();
  rmSync(folder, { recursive: true });
});
