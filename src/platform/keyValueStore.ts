/**
 * The device's small-record store. Nothing here throws: an unreadable store reads as empty and a refused
 * write answers false with what was stored before left as it was.
 */
export function readText(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** False when the device refuses the program its store altogether. */
export function isStoreReadable(): boolean {
  try {
    return localStorage.length >= 0;
  } catch {
    return false;
  }
}

export function writeText(key: string, value: string): boolean {
  return tryWriteText(key, value) === 'written';
}

/** Says whether a refused write is a matter of room. */
export function tryWriteText(key: string, value: string): 'written' | 'full' | 'refused' {
  try {
    localStorage.setItem(key, value);
    return 'written';
  } catch (error) {
    return isFullStore(error) ? 'full' : 'refused';
  }
}

/** Browsers name it differently. */
export function isFullStore(error: unknown): boolean {
  const { name, code } = error as Partial<DOMException>;
  return name === 'QuotaExceededError' || name === 'NS_ERROR_DOM_QUOTA_REACHED' || code === 22;
}

export function removeKey(key: string): boolean {
  try {
    localStorage.removeItem(key);
    return true;
  } catch {
    return false;
  }
}

/** Every stored key that begins with the prefix. */
export function listKeys(prefix: string): string[] {
  try {
    const keys: string[] = [];
    for (let index = 0; index < localStorage.length; index += 1) {
      const key = localStorage.key(index);
      if (key?.startsWith(prefix)) keys.push(key);
    }
    return keys;
  } catch {
    return [];
  }
}

/** The stored JSON value, or undefined when there is none or it cannot be read. Callers check its shape. */
export function readJson(key: string): unknown {
  const text = readText(key);
  if (text === null) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export function writeJson(key: string, value: unknown): boolean {
  return writeText(key, JSON.stringify(value));
}
