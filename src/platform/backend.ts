import type { SupabaseClient } from '@supabase/supabase-js';
import { sessionStore } from './sessionStore';
import { settings } from './settings';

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
  loading ??= import('@supabase/supabase-js').then(
    ({ createClient }) => {
      client = createClient(settings.backendUrl, settings.backendPublicKey, {
        auth: { persistSession: true, autoRefreshToken: true, storage: sessionStore },
        global: { fetch: (input, init) => fetch(input, { ...init, body: toStorableJson(init?.body) }) },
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

/**
 * The backend's database refuses a whole record for one NUL or one half of a character that was cut in two.
 * Only those stand as such escapes in JSON; an escaped backslash is stepped over.
 */
function toStorableJson(body: BodyInit | null | undefined): BodyInit | null | undefined {
  if (typeof body !== 'string') return body;
  return body.replace(/\\(?:\\|u0000|ud[89a-f]..)/g, (found) => (found === '\\\\' ? found : '\ufffd'));
}

/** Calls back once with the client when anything first loads it; loads nothing itself. */
export function onBackendLoaded(callback: (client: SupabaseClient) => void): () => void {
  if (client) callback(client);
  else awaitingClient.add(callback);
  return () => awaitingClient.delete(callback);
}

/** Whether a session is stored on the device: an offline start keeps its user by it. */
export function hasStoredAuthToken(): boolean {
  return (
    hasBackend() &&
    sessionStore.sessionKeys().some((key) => sessionStore.getItem(key)?.includes('access_token'))
  );
}

/** Takes the stored session off the device and answers its access token. */
export function removeStoredSession(): string | undefined {
  let accessToken: string | undefined;
  for (const key of sessionStore.sessionKeys()) {
    accessToken ??= sessionStore.getItem(key)?.match(/"access_token":"([^"]+)"/)?.[1];
    sessionStore.removeItem(key);
  }
  return accessToken;
}
