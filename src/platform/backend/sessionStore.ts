import { listKeys, readText, removeKey, writeText } from '../store/keyValueStore';

/** What a full device refused to store: it lasts as long as the page. */
const refused = new Map<string, string>();

/**
 * Where the backend client keeps its session. The client's own choice takes a full store for none at all, and the
 * user for signed out.
 */
export const sessionStore = {
  getItem: (key: string): string | null => refused.get(key) ?? readText(key),
  setItem(key: string, value: string) {
    if (writeText(key, value)) refused.delete(key);
    else refused.set(key, value);
  },
  removeItem(key: string) {
    refused.delete(key);
    removeKey(key);
  },
  /** "sb-<backend>-auth-token" for each backend that this device knows. */
  sessionKeys(): string[] {
    return [...new Set([...refused.keys(), ...listKeys('sb-')])].filter((key) => key.endsWith('-auth-token'));
  },
};
