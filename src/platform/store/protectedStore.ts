import { isNativeApp } from '../native';
import { databaseOpener } from './database';

/**
 * Where a user's secrets for other services are kept: the phone's keychain; in a browser, encrypted with a key that
 * no script can take out of it. Nothing here throws: what can't be read counts as absent.
 */

const secretsTable = 'secrets';
const keysTable = 'keys';
const keyName = 'own';

interface Secret {
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

const openSecrets = databaseOpener('velunor-protected-v1', {
  version: 1,
  upgrade(database) {
    database.createObjectStore(secretsTable);
    database.createObjectStore(keysTable);
  },
});

type Secrets = Awaited<ReturnType<typeof openSecrets>>;

async function loadKey(secrets: Secrets): Promise<CryptoKey> {
  const kept: CryptoKey | undefined = await secrets.get(keysTable, keyName);
  if (kept) return kept;
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  // Meanwhile another write may have made one, and have used it.
  const { store, done } = secrets.transaction(keysTable, 'readwrite');
  const first: CryptoKey | undefined = await store.get(keyName);
  if (!first) await store.put(made, keyName);
  await done;
  return first ?? made;
}

async function loadPhoneStore() {
  const { SecureStorage } = await import('@aparajita/capacitor-secure-storage');
  return SecureStorage;
}

export async function readSecret(name: string): Promise<string | undefined> {
  try {
    if (isNativeApp()) {
      const value = await (await loadPhoneStore()).get(name);
      return typeof value === 'string' ? value : undefined;
    }
    const secrets = await openSecrets();
    const secret: Secret | undefined = await secrets.get(secretsTable, name);
    if (!secret) return undefined;
    const cipher = { name: 'AES-GCM', iv: secret.iv };
    return new TextDecoder().decode(await crypto.subtle.decrypt(cipher, await loadKey(secrets), secret.data));
  } catch {
    return undefined;
  }
}

/** False when the device keeps no secrets. */
export async function writeSecret(name: string, text: string): Promise<boolean> {
  try {
    if (isNativeApp()) {
      await (await loadPhoneStore()).set(name, text);
      return true;
    }
    const secrets = await openSecrets();
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const key = await loadKey(secrets);
    const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(text));
    await secrets.put(secretsTable, { iv, data } satisfies Secret, name);
    return true;
  } catch {
    return false;
  }
}

/** False while it is still there. */
export async function removeSecret(name: string): Promise<boolean> {
  try {
    if (isNativeApp()) await (await loadPhoneStore()).remove(name);
    else await (await openSecrets()).delete(secretsTable, name);
    return true;
  } catch {
    // A device that keeps no secrets has none to remove.
    return (await readSecret(name)) === undefined;
  }
}
