import { type IDBPDatabase, openDB } from 'idb';

/**
 * Records of some hundred kilobytes and more that can be had again. In the store of small records they would take
 * the room of the projects. Nothing here throws: what can't be read counts as absent, a refused write is dropped.
 */
const table = 'records';

let opening: Promise<IDBPDatabase> | undefined;

function openRecords(): Promise<IDBPDatabase> {
  opening ??= openDB('velunor-large-records', 1, {
    upgrade: (database) => {
      database.createObjectStore(table);
    },
    terminated: forget,
  }).catch((reason) => {
    forget();
    throw reason;
  });
  return opening;
}

function forget(): void {
  opening = undefined;
}

export async function readLargeRecord(key: string): Promise<unknown> {
  try {
    return await (await openRecords()).get(table, key);
  } catch {
    return undefined;
  }
}

export async function writeLargeRecord(key: string, value: unknown): Promise<void> {
  try {
    await (await openRecords()).put(table, value, key);
  } catch {
    // It is asked for again next time.
  }
}
