import { isRecord } from '../../core/checks';
import { hasBackend, sessionStore } from './backend';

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
