import type { Session } from '@supabase/supabase-js';
import { readBackendUser } from '../platform/backend/askBackend';
import { getBackend, onBackendLoaded } from '../platform/backend/backend';
import { hasStoredAuthToken, removeStoredSession } from '../platform/backend/storedSession';
import { isOnline } from '../platform/network/connectivity';

/** The backend client's own session; only the user's id and e-mail are read. */
export type AuthSession = Session;

/** What the backend writes into the address when one of its e-mail links is followed. */
const authAnswerInAddress = /[#?&](access_token|code|error|error_code|error_description|type=recovery)\b/;

/** Whether anybody can be signed in, as far as the device and the address tell. */
export function mayHaveSession(): boolean {
  return hasStoredAuthToken() || authAnswerInAddress.test(location.search + location.hash);
}

/** The current session. The client is loaded only when there can be one. */
export async function getAuthSession(): Promise<AuthSession | null> {
  // Without a network an expired session cannot be renewed, and asking would take half a minute.
  if (!mayHaveSession() || !isOnline()) return null;
  try {
    const answer = await (await getBackend())?.auth.getSession();
    return answer?.data.session ?? null;
  } catch {
    return null; // the client itself could not be loaded
  }
}

/** Reports session events from the moment anything loads the client; answers the function that stops it. */
export function followAuthEvents(callback: (event: string, session: AuthSession | null) => void): () => void {
  let ended = false;
  let stopFollowing: (() => void) | undefined;
  const stopWaiting = onBackendLoaded(({ auth }) => {
    const { data } = auth.onAuthStateChange((event, session) => {
      // The client waits for its listeners, so one that calls the client gets its turn afterwards.
      setTimeout(() => {
        if (!ended) callback(event, session);
      });
    });
    stopFollowing = () => data.subscription.unsubscribe();
  });
  return () => {
    ended = true;
    stopWaiting();
    stopFollowing?.();
  };
}

export async function fetchCurrentUser(): Promise<{ id: string; email: string | null } | null> {
  const user = await readBackendUser();
  return user && { id: user.id, email: user.email ?? null };
}

/** The step a session event asks for. */
export function screenForAuthEvent(event: string): 'reset-password' | null {
  return event === 'PASSWORD_RECOVERY' ? 'reset-password' : null;
}

/** Ends this device's session, also when the backend cannot be reached. */
export async function signOutUser(): Promise<void> {
  const accessToken = removeStoredSession();
  try {
    const backend = await getBackend();
    await backend?.auth.signOut({ scope: 'local' });
    if (accessToken) void backend?.auth.admin.signOut(accessToken, 'local');
  } catch {
    // The client itself could not be loaded; what it had stored is gone.
  }
}
