import { hasBackend } from './backend';
import { isOnline } from './connectivity';
import { readRecords, writeJson } from './keyValueStore';

/** Entries that wait on the device until the backend took them. Nothing here throws. */
interface LogQueue<Entry> {
  add: (entry: Entry) => void;
  /**
   * Sends the entries one at a time, oldest first, up to the first that fails. `connect` runs only when
   * something waits and there is a network; it answers what sends one entry, or nothing to leave them waiting.
   */
  flush: (connect: () => Promise<((entry: Entry) => Promise<boolean>) | undefined>) => Promise<void>;
}

/** Entries with the same identity count as one and leave the queue together. */
export function createLogQueue<Entry extends object>(
  key: string,
  maxEntries: number,
  identity: readonly (keyof Entry)[],
): LogQueue<Entry> {
  let sending = false;

  function read(): Entry[] {
    return readRecords(key).filter((entry): entry is Entry => typeof entry === 'object' && entry !== null);
  }

  return {
    add(entry) {
      writeJson(key, [...read(), entry].slice(-maxEntries));
    },
    async flush(connect) {
      if (sending || !hasBackend() || !isOnline() || read().length === 0) return;
      sending = true;
      try {
        const send = await connect();
        let [next] = read();
        while (send && next) {
          const sent = next;
          if (!(await send(sent))) return;
          const waiting = read().filter((entry) => identity.some((field) => entry[field] !== sent[field]));
          // A store that cannot forget the entry would have it sent for ever.
          if (!writeJson(key, waiting)) return;
          [next] = waiting;
        }
      } catch {
        // The entries wait for the next occasion.
      } finally {
        sending = false;
      }
    },
  };
}

/** The value's first characters, without what the backend's text columns refuse. */
export function cutText(value: unknown, maxLength: number): string {
  return String(value ?? '')
    .slice(0, maxLength)
    .replace(/\0|[\ud800-\udbff]$/g, '');
}

/** "apk" or "pwa" and the browser's own description. */
export function describePlatform(separator: string): string {
  const userAgent = typeof navigator === 'undefined' ? '' : (navigator.userAgent ?? '');
  const isApk =
    /Velunor|wv\)/.test(userAgent) ||
    (typeof document !== 'undefined' && document.documentElement.classList.contains('cap-native'));
  return `${isApk ? 'apk' : 'pwa'}${separator}${userAgent.slice(0, 120)}`;
}
