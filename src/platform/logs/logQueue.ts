import { cutText as cutWholeText } from '../../core/texts';
import { hasBackend } from '../backend/backend';
import { isOnline } from '../network/connectivity';
import { waitAtMost } from '../network/limitTime';
import { readRecords, writeJson } from '../store/keyValueStore';

/** Sends one entry, and answers what the backend's client says to it. */
type SendEntry<Entry> = (entry: Entry) => PromiseLike<{ error: unknown; status: number }>;

/** Entries that wait on the device until the backend took them. Nothing here throws. */
interface LogQueue<Entry> {
  add: (entry: Entry) => void;
  /**
   * Sends the entries one at a time, oldest first, up to the first that fails. `connect` runs only when something waits
   * and there is a network; without an answer the entries stay.
   */
  flush: (connect: () => Promise<SendEntry<Entry> | undefined>) => Promise<void>;
}

const callTimeoutMs = 10_000;
/** What the backend answers to an entry that it can't read, and never will. */
const unreadableStatus = 400;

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
        const send = await answerInTime(connect());
        let [next] = read();
        while (send && next) {
          const sent = next;
          const { error, status } = await answerInTime(send(sent));
          if (error && status !== unreadableStatus) return;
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

function answerInTime<Answer>(answer: PromiseLike<Answer>): Promise<Awaited<Answer>> {
  return waitAtMost(callTimeoutMs, answer, () => {
    throw new Error('The backend keeps silent.');
  });
}

/** The value's first characters. */
export const cutText = (value: unknown, maxLength: number): string =>
  cutWholeText(String(value ?? ''), maxLength);

/** "apk" or "pwa" and the browser's own description. */
export function describePlatform(separator: string): string {
  const userAgent = typeof navigator === 'undefined' ? '' : (navigator.userAgent ?? '');
  const isApk =
    /Velunor|wv\)/.test(userAgent) ||
    (typeof document !== 'undefined' && document.documentElement.classList.contains('cap-native'));
  return `${isApk ? 'apk' : 'pwa'}${separator}${userAgent.slice(0, 120)}`;
}
