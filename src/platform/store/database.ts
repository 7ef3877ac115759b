import { type IDBPDatabase, openDB } from 'idb';

/** Some phones' databases never answer again after an update: the program goes on without them. */
const patienceMs = 6000;

interface DatabaseShape<Schema> {
  version: number;
  upgrade: (database: IDBPDatabase<Schema>) => void;
}

/**
 * Answers one connection for the program. It is opened again after the system has closed it, and refused when the
 * database doesn't answer or another window holds an older form of it.
 */
export function databaseOpener<Schema = unknown>(
  name: string | (() => string),
  shape: DatabaseShape<Schema>,
): () => Promise<IDBPDatabase<Schema>> {
  let current: { name: string; connection: Promise<IDBPDatabase<Schema>> } | undefined;
  return () => {
    const wanted = typeof name === 'string' ? name : name();
    if (current?.name === wanted) return current.connection;
    const own = { name: wanted, connection: openDatabase(wanted, shape, () => forget()) };
    const forget = () => {
      if (current === own) current = undefined;
    };
    own.connection.catch(forget);
    current = own;
    return own.connection;
  };
}

function openDatabase<Schema>(
  name: string,
  { version, upgrade }: DatabaseShape<Schema>,
  onClosed: () => void,
): Promise<IDBPDatabase<Schema>> {
  return new Promise((resolve, reject) => {
    let isGivenUp = false;
    const giveUp = () => {
      isGivenUp = true;
      reject(new Error('O armazenamento deste aparelho não responde.'));
    };
    const timer = setTimeout(giveUp, patienceMs);
    openDB<Schema>(name, version, {
      upgrade,
      blocked: giveUp,
      // A newer version of the program in another window waits for this one to let go.
      blocking: (_current, _blocked, event) => {
        (event.target as IDBDatabase).close();
        onClosed();
      },
      terminated: onClosed,
    }).then(
      (database) => {
        clearTimeout(timer);
        if (isGivenUp) database.close();
        else resolve(database);
      },
      (error) => {
        clearTimeout(timer);
        reject(error);
      },
    );
  });
}
