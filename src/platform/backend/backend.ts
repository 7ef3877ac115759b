import type { SupabaseClient } from '@supabase/supabase-js';
import { settings } from '../settings';
import { listKeys, readText, removeKey, writeText } from '../store/keyValueStore';
import { whenRestored } from '../store/restoreWrites';

/** True when the build was configured with a backend. */
export function hasBackend(): boolean {
  return settings.backendUrl !== '' && settings.backendPublicKey !== '';
}

let loading: Promise<SupabaseClient> | undefined;
let client: SupabaseClient | undefined;
const awaitingClient = new Set<(client: SupabaseClient) => void>();

/** The backend client, loaded on first use; undefined without a backend. */
export function getBackend(): Promise<SupabaseClient> | undefined {
  if (!hasBackend()) return undefined;
  loading ??= Promise.all([import('@supabase/supabase-js'), import('./backendFetch')]).then(
    async ([{ createClient }, { fetchFromBackend }]) => {
      // Waits for the store, since errors that wait to be sent load the client at once: after a flat battery an old
      // session would stand there, and renewing one that was renewed long ago counts as theft.
      await whenRestored();
      client = createClient(settings.backendUrl, settings.backendPublicKey, {
        auth: { persistSession: true, autoRefreshToken: true, storage: sessionStore },
        global: { fetch: fetchFromBackend },
      });
      for (const callback of awaitingClient) callback(client);
      awaitingClient.clear();
      return client;
    },
    (error) => {
      loading = undefined; // the next use tries again
      throw error;
    },
  );
  return loading;
}

/** Calls back once with the client when anything first loads it; loads nothing itself. */
export function onBackendLoaded(callback: (client: SupabaseClient) => void): () => void {
  if (client) callback(client);
  else awaitingClient.add(callback);
  return () => awaitingClient.delete(callback);
}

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
