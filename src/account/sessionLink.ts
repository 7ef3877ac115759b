import { readStoredUser } from '../platform/backend';
import { isPasswordRecoveryUrl } from './recoveryUrl';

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
 * Takes a session out of the address while another one stands: whoever sends such a link would get the next
 * projects. The user is asked first. The backend client opens all other links by itself.
 */
export function takeForeignLink(): SessionLink | null {
  const answer = new URLSearchParams(location.hash.slice(1));
  const accessToken = answer.get('access_token');
  if (!accessToken) return null;
  const current = readStoredUser();
  const claims = readClaims(accessToken);
  if (!current || current.id === claims.sub) {
    // By the server's clock; the device reckons from the token's life instead.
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
