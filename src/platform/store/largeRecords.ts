import { databaseOpener } from './database';
import { protectWork } from './storageRoom';

/**
 * Records of some hundred kilobytes and more. In the store of small records they would take the room of the projects.
 * Nothing here throws: what can't be read counts as absent.
 */
const table = 'records';

const openRecords = databaseOpener('velunor-large-records', {
  version: 1,
  upgrade: (database) => {
    database.createObjectStore(table);
  },
});

async function beginWriting() {
  protectWork();
  return (await openRecords()).transaction(table, 'readwrite', { durability: 'strict' });
}

export async function readLargeRecord(key: string): Promise<unknown> {
  try {
    return await (await openRecords()).get(table, key);
  } catch {
    return undefined;
  }
}

/** False when the device refuses, which leaves what was stored before. */
export async function writeLargeRecord(key: string, value: unknown): Promise<boolean> {
  try {
    const change = await beginWriting();
    const request = change.store.put(value, key);
    // The page may be gone before the answer comes.
    change.commit();
    await Promise.all([request, change.done]);
    return true;
  } catch {
    return false;
  }
}

type Blocks<Item> = readonly (readonly Item[])[];

/** What this window last read or wrote under a key. Blocks still made of the same items need no writing. */
const seen = new Map<string, { stamp: number; blocks: Blocks<unknown> }>();

/**
 * Writes a record whose long list stands beside it, cut into blocks. One changed item then costs its block and not
 * the whole list, and no frame waits for more than one of them. False leaves what was stored before.
 */
export async function writeLargeList(key: string, head: unknown, blocks: Blocks<object>): Promise<boolean> {
  try {
    const { store, done } = await beginWriting();
    const write = async () => {
      const stored = await store.get([key]);
      const last = seen.get(key);
      // Another window may have written since: its blocks must not be mixed with ours.
      const known = last && last.stamp === stored ? last.blocks : [];
      const stamp = Math.random();
      await store.put(stamp, [key]);
      await store.put(head, key);
      for (const [index, block] of blocks.entries()) {
        if (!isSameBlock(block, known[index])) await store.put(block, [key, index]);
      }
      await store.delete(IDBKeyRange.bound([key, blocks.length], [key, Infinity]));
      return stamp;
    };
    const [stamp] = await Promise.all([write(), done]);
    seen.set(key, { stamp, blocks });
    return true;
  } catch {
    return false;
  }
}

function isSameBlock(block: readonly unknown[], known: readonly unknown[] | undefined): boolean {
  return block.length === known?.length && block.every((item, index) => item === known[index]);
}

export async function readLargeList(
  key: string,
): Promise<{ head: unknown; blocks: unknown[][] } | undefined> {
  try {
    const { store } = (await openRecords()).transaction(table);
    const head = await store.get(key);
    const stamp = await store.get([key]);
    const blocks: unknown[][] = [];
    // One by one, so that no frame waits for all of them.
    for (let block = await store.get([key, 0]); block; block = await store.get([key, blocks.length])) {
      blocks.push(block);
    }
    seen.set(key, { stamp, blocks });
    return { head, blocks };
  } catch {
    return undefined;
  }
}
