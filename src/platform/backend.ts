import type { SupabaseClient } from '@supabase/supabase-js';
import { isRecord } from '../core/isRecord';
import { whenRestored } from './restoreWrites';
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
    async ({ createClient }) => {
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

async function fetchFromBackend(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const response = await fetch(input, { ...init, body: toStorableJson(init?.body) });
  const address = input instanceof Request ? input.url : String(input);
  if (!/\/auth\/v1\/(token|signup|verify)\b/.test(address)) return response;
  const answer: unknown = await response
    .clone()
    .json()
    .catch(() => null);
  const isRenewal = address.includes('grant_type=refresh_token');
  if (isRenewal && !isAnswerToRenewal(response, answer)) return new Response(null, { status: 503 });
  return isRecord(answer) ? withoutServerTime(response, answer) : response;
}

/**
 * Whether an answer really accepts or refuses to renew a session. The client would sign the user out for any other
 * one too: from a backend that is asked too often, as by a whole town's phones that share one address, or from a
 * hotel's sign-in page.
 */
function isAnswerToRenewal({ ok, status }: Response, answer: unknown): boolean {
  return isRecord(answer) && (ok ? 'access_token' in answer : status < 429);
}

/**
 * Takes out the time at which a session ends, which is the server's: with a clock that is fast the session would be
 * renewed again and again, with a slow one never. Without it the client counts from how long the session lasts.
 */
function withoutServerTime(
  { status, statusText }: Response,
  { expires_at: _, ...answer }: Record<string, unknown>,
): Response {
  return Response.json(answer, { status, statusText });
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

interface StoredUser {
  id: string;
  email: string | null;
  metadata: Record<string, unknown>;
}

/** Whose session is stored on the device; it needs no network. */
export function readStoredUser(): StoredUser | null {
  if (!hasBackend()) return null;
  for (const key of sessionStore.sessionKeys()) {
    try {
      const session: unknown = JSON.parse(sessionStore.getItem(key) ?? '');
      if (!isRecord(session) || !session.access_token || !isRecord(session.user)) continue;
      const { id, email, user_metadata: metadata } = session.user;
      if (typeof id !== 'string') continue;
      return {
        id,
        email: typeof email === 'string' ? email : null,
        metadata: isRecord(metadata) ? metadata : {},
      };
    } catch {
      // No session of this program.
    }
  }
  return null;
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
