import { readStoredUser } from '../platform/backend/storedSession';

/** A mailed link to another account than the one that is open here. */
export interface SessionLink {
  accessToken: string;
  refreshToken: string;
  /** The other account's address, when the link tells it. */
  email: string | null;
  /** The account that is open here. */
  currentEmail: string | null;
  isRecovery: boolean;
}

/**
 * Takes the session of a mailed link out of the address when another user is signed in. Opened unasked, it would put
 * the user's next projects into the account of whoever sent the link, so the user is asked first. The backend client
 * opens all other links by itself.
 */
export function takeForeignLink(): SessionLink | null {
  const answer = new URLSearchParams(location.hash.slice(1));
  const accessToken = answer.get('access_token');
  if (!accessToken) return null;
  const current = readStoredUser();
  const claims = readClaims(accessToken);
  if (!current || current.id === claims.sub) {
    // This time is the server's; without it the client reckons with the token's life and the device's own clock.
    answer.delete('expires_at');
    history.replaceState(history.state, '', `#${answer}`);
    return null;
  }
  const isRecovery = isPasswordRecoveryUrl(location);
  history.replaceState(history.state, '', '/');
  return {
    accessToken,
    refreshToken: answer.get('refresh_token') ?? '',
    email: typeof claims.email === 'string' ? claims.email : null,
    currentEmail: current.email,
    isRecovery,
  };
}

/** What the token says of its user; nothing of it is trusted further than to word the question. */
function readClaims(token: string): { sub?: unknown; email?: unknown } {
  try {
    const content = token.split('.')[1]!.replace(/-/g, '+').replace(/_/g, '/');
    const bytes = Uint8Array.from(atob(content), (character) => character.charCodeAt(0));
    return JSON.parse(new TextDecoder().decode(bytes)) ?? {};
  } catch {
    return {};
  }
}

const recoveryPaths = ['/auth/redefinir-senha', '/reset-password'];

/** Whether the program was opened from a password-reset link. */
export function isPasswordRecoveryUrl({ pathname, hash }: Pick<Location, 'pathname' | 'hash'>): boolean {
  const path = pathname.replace(/\/+$/, '');
  return recoveryPaths.some((ending) => path.endsWith(ending)) || hash.includes('type=recovery');
}

/** Whether the followed link was expired or used already: it opened no session, but another one may be open. */
export function isRefusedLink({ hash }: Pick<Location, 'hash'>): boolean {
  return /[#&]error(_code|_description)?=/.test(hash);
}

/** Takes the followed link out of the address: a reload would follow it again. */
export function forgetLink(): void {
  history.replaceState(history.state, '', '/');
}
