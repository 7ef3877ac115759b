import type { SupabaseClient } from '@supabase/supabase-js';
import { settings } from '../settings';
import { whenRestored } from '../store/restoreWrites';
import { sessionStore } from './sessionStore';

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
