import { noteWrite } from './journal';
import { isFullStore, readNote, writeInPlaceOfAnswers } from './smallStore';

/**
 * The device's small-record store. Nothing here throws: an unreadable store reads as empty and a refused
 * write answers false with what was stored before left as it was. What it took outlives a flat battery.
 */
export function readText(key: string): string | null {
  return readNote(key);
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

type WriteAnswer = 'written' | 'full' | 'refused';

/** Says whether a refused write is a matter of room. */
export function tryWriteText(key: string, value: string): WriteAnswer {
  try {
    localStorage.setItem(key, value);
  } catch (error) {
    if (!isFullStore(error)) return 'refused';
    if (!writeInPlaceOfAnswers(key, value)) return 'full';
  }
  noteWrite(key, value);
  return 'written';
}

const tryRemoveKey = (key: string): WriteAnswer => (removeKey(key) ? 'written' : 'refused');

/** Writes what belongs together: all of it or nothing. Null removes a record. */
export function writeTogether(changes: Readonly<Record<string, string | null>>): WriteAnswer {
  const before: [key: string, text: string | null][] = [];
  // Removals first: they make room.
  const ordered = Object.entries(changes).sort(([, a], [, b]) => Number(a !== null) - Number(b !== null));
  for (const [key, value] of ordered) {
    const text = readText(key);
    const answer = value === null ? tryRemoveKey(key) : tryWriteText(key, value);
    if (answer === 'written') {
      before.push([key, text]);
      continue;
    }
    // Removes everything that was written first, so that the former texts find room again.
    for (const [changed] of before) removeKey(changed);
    for (const [changed, former] of before) if (former !== null) writeText(changed, former);
    return answer;
  }
  return 'written';
}

export function removeKey(key: string): boolean {
  try {
    localStorage.removeItem(key);
    noteWrite(key, null);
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

/** The stored list; empty where there is none. Callers check its entries. */
export function readRecords(key: string): unknown[] {
  const stored = readJson(key);
  return Array.isArray(stored) ? stored : [];
}

export function writeJson(key: string, value: unknown): boolean {
  return writeText(key, JSON.stringify(value));
}

/** A note that lasts as long as the window. A browser that stores nothing has none. */
export function readSessionNote(key: string): string | null {
  try {
    return sessionStorage.getItem(key);
  } catch {
    return null;
  }
}

export function writeSessionNote(key: string, text: string): void {
  try {
    sessionStorage.setItem(key, text);
  } catch {
    // Whoever reads it next finds nothing noted.
  }
}
