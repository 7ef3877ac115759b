import type { DBSchema, IDBPDatabase, StoreNames } from 'idb';
import { isRecord } from '../../core/checks';
import { databaseOpener } from '../../platform/store/database';
import {
  type HeldPackages,
  isOfflinePackage,
  type LookupEntry,
  type OfflineEntry,
  type OfflinePackage,
} from './offlineRecords';

interface OfflineSchema extends DBSchema {
  entries: { key: string; value: OfflineEntry; indexes: { byPackage: string } };
  packages: { key: string; value: OfflinePackage };
  lookup: { key: string; value: { packageId: string; entries: LookupEntry[] } };
}

const databaseName = 'velunor-offline';

/**
 * What the map and the property search need without a network. Where the device has no object database, nothing is
 * stored and every read says so; only writing and deleting fail.
 */
export class OfflineStore {
  private readonly connect = databaseOpener<OfflineSchema>(databaseName, {
    version: 1,
    upgrade(database) {
      const stores = database.objectStoreNames;
      if (!stores.contains('entries')) {
        const entries = database.createObjectStore('entries', { keyPath: 'key' });
        entries.createIndex('byPackage', 'packageIds', { multiEntry: true });
      }
      if (!stores.contains('packages')) database.createObjectStore('packages', { keyPath: 'id' });
      if (!stores.contains('lookup')) database.createObjectStore('lookup', { keyPath: 'packageId' });
    },
  });
  /** Spares a look into the database for every file that is read while nothing is stored. */
  private hasEntries: boolean | undefined;
  /** Tells the other pages and workers of the program that something was stored. */
  private readonly channel = typeof BroadcastChannel === 'undefined' ? undefined : openChannel();

  constructor() {
    this.channel?.addEventListener('message', () => {
      this.hasEntries = undefined;
    });
  }

  openDb(): Promise<IDBPDatabase<OfflineSchema> | undefined> {
    return this.connect().catch(() => undefined);
  }

  private async read<Value>(
    work: (database: IDBPDatabase<OfflineSchema>) => Promise<Value>,
    otherwise: Value,
  ): Promise<Value> {
    try {
      const database = await this.openDb();
      return database ? await work(database) : otherwise;
    } catch {
      return otherwise;
    }
  }

  private async put<Name extends StoreNames<OfflineSchema>>(
    name: Name,
    value: OfflineSchema[Name]['value'],
  ): Promise<void> {
    await (await this.requireDb()).put(name, value);
  }

  private async requireDb(): Promise<IDBPDatabase<OfflineSchema>> {
    const database = await this.openDb();
    if (!database) throw new Error('OfflineStore indisponível neste ambiente.');
    return database;
  }

  private async delete(name: StoreNames<OfflineSchema>, key: string): Promise<void> {
    await (await this.requireDb()).delete(name, key);
  }

  getEntry(key: string): Promise<OfflineEntry | undefined> {
    return this.read((database) => database.get('entries', key), undefined);
  }

  async hasEntry(key: string): Promise<boolean> {
    return (await this.read((database) => database.getKey('entries', key), undefined)) !== undefined;
  }

  /** Stores a file for one more package; answers its size. */
  async holdEntry(
    key: string,
    content: string | ArrayBuffer,
    packageId: string,
    contentType = 'application/json',
  ): Promise<number> {
    const database = await this.requireDb();
    const body = typeof content === 'string' ? new TextEncoder().encode(content).slice().buffer : content;
    // Read and written in one transaction: another download or a deletion may change the same file.
    const { store, done } = database.transaction('entries', 'readwrite');
    const holders = (await store.get(key))?.packageIds ?? [];
    const packageIds = [...new Set([...holders, packageId])];
    const sizeBytes = body.byteLength;
    // A full device may be noticed only when the transaction ends.
    await Promise.all([
      store.put({ key, body, sizeBytes, savedAt: Date.now(), contentType, packageIds }),
      done,
    ]);
    if (!this.hasEntries) this.channel?.postMessage('stored');
    this.hasEntries = true;
    return sizeBytes;
  }

  /** The package needs the file no more; without any other that does, it is deleted. */
  async releaseEntry(key: string, packageId: string): Promise<void> {
    const database = await this.openDb();
    if (!database) return;
    const { store, done } = database.transaction('entries', 'readwrite');
    const entry = await store.get(key);
    const packageIds = entry?.packageIds.filter((id) => id !== packageId) ?? [];
    const isHeld = entry !== undefined && packageIds.length > 0;
    await Promise.all([isHeld ? store.put({ ...entry, packageIds }) : store.delete(key), done]);
    this.hasEntries = undefined;
  }

  listEntryKeys(packageId: string): Promise<string[]> {
    return this.read((database) => database.getAllKeysFromIndex('entries', 'byPackage', packageId), []);
  }

  async hasAnyEntries(): Promise<boolean> {
    this.hasEntries ??= await this.read<boolean | undefined>(
      async (database) => (await database.count('entries')) > 0,
      undefined,
    );
    return this.hasEntries ?? false;
  }

  async getPackage(id: string): Promise<OfflinePackage | undefined> {
    const held = await this.read((database) => database.get('packages', id), undefined);
    return isOfflinePackage(held) ? held : undefined;
  }

  putPackage(record: OfflinePackage): Promise<void> {
    return this.put('packages', record);
  }

  deletePackage(id: string): Promise<void> {
    return this.delete('packages', id);
  }

  /** Fails when the device doesn't answer: then nobody knows what it holds. */
  async readPackages(): Promise<HeldPackages> {
    const records: unknown[] = await (await this.requireDb()).getAll('packages');
    return {
      packages: records.filter(isOfflinePackage).sort((a, b) => b.createdAt - a.createdAt),
      unreadableIds: records.flatMap((held) =>
        isRecord(held) && !isOfflinePackage(held) ? [String(held.id)] : [],
      ),
    };
  }

  /** The packages that can be used now, the newest first. */
  async listPackages(): Promise<OfflinePackage[]> {
    return this.readPackages().then(
      ({ packages }) => packages,
      () => [],
    );
  }

  putLookupIndex(packageId: string, entries: LookupEntry[]): Promise<void> {
    return this.put('lookup', { packageId, entries });
  }

  /** Fails when the device doesn't answer. */
  async getLookupIndex(packageId: string): Promise<LookupEntry[]> {
    const index = await (await this.requireDb()).get('lookup', packageId);
    return index?.entries ?? [];
  }

  deleteLookupIndex(packageId: string): Promise<void> {
    return this.delete('lookup', packageId);
  }
}

function openChannel(): BroadcastChannel {
  const channel = new BroadcastChannel(databaseName);
  // In Node an open channel would keep the process alive.
  (channel as unknown as { unref?: () => void }).unref?.();
  return channel;
}

let store: OfflineStore | undefined;

export function getOfflineStore(): OfflineStore {
  store ??= new OfflineStore();
  return store;
}
