import type { SupabaseClient } from '@supabase/supabase-js';
import { readText } from './keyValueStore';
import { settings } from './settings';

/** Key under which the client keeps its session on this device. */
export const authStorageKey = 'velunor:auth:v1';

/** True when the build was configured with a backend. */
export function hasBackend(): boolean {
  return settings.backendUrl !== '' && settings.backendPublicKey !== '';
}

let client: Promise<SupabaseClient> | undefined;

/** The backend client, loaded on first use; undefined without a backend. */
export function getBackend(): Promise<SupabaseClient> | undefined {
  if (!hasBackend()) return undefined;
  client ??= import('@supabase/supabase-js').then(({ createClient }) =>
    createClient(settings.backendUrl, settings.backendPublicKey, {
      auth: { storageKey: authStorageKey, persistSession: true, autoRefreshToken: true },
    }),
  );
  return client;
}

/** Whether a session token is stored on the device: an offline start keeps its user by it. */
export function hasStoredAuthToken(): boolean {
  return hasBackend() && !!readText(authStorageKey);
}
