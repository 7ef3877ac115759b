import { isRecord } from '../../core/checks';
import { readJson, readText, removeKey, writeJson, writeText } from './keyValueStore';

const scopeKey = 'velunor:user-scope:v1';

interface WindowUser {
  /** The signed-in user, or null. */
  scope: string | null;
  /** Whose records are open: while nobody is signed in those of the last user, as in the middle of a walk. */
  owner?: string;
}

/** Known once for this window: who signs in or out in another one must not move this one's records. */
let windowUser: WindowUser | undefined;

function readWindowUser(): WindowUser {
  if (!windowUser) {
    const scope = readText(scopeKey) || null;
    windowUser = { scope, owner: scope ?? readOwners().last };
  }
  return windowUser;
}

/** The signed-in user, or null. It outlasts a restart. */
export const getUserScope = (): string | null => readWindowUser().scope;

export function setUserScope(userId: string | null | undefined): void {
  const { scope: leaving, owner } = readWindowUser();
  // Signed in since before records had owners.
  if (leaving && !readOwners().first) noteOwner(leaving);
  const scope = userId?.trim() || null;
  windowUser = { scope, owner: scope ?? owner };
  if (!scope) {
    removeKey(scopeKey);
    return;
  }
  writeText(scopeKey, scope);
  noteOwner(scope);
  for (const listener of signInListeners) listener();
}

const signInListeners = new Set<() => void>();

/** For what outlives the screens: the records of whoever signs in take the place of the others'. */
export function onSignIn(listener: () => void): void {
  signInListeners.add(listener);
}

/**
 * Tracks, lots and watched farms stood once a device under names without a user. Those names are the first user's for
 * good; who signs in later has names of his own. Nobody's records move.
 */
interface RecordOwners {
  first?: string;
  /** Whose records a start without a signed-in user opens. */
  last?: string;
}

const ownersKey = 'velunor:record-owners:v1';

function readOwners(): RecordOwners {
  const stored = readJson(ownersKey);
  return isRecord(stored) ? stored : {};
}

function noteOwner(userId: string): void {
  const { first = userId, last } = readOwners();
  if (last !== userId) writeJson(ownersKey, { first, last: userId } satisfies RecordOwners);
}

/** The name of the current user's record, or database, of a kind that is named without a user. */
export function userKey(base: string): string {
  const { first } = readOwners();
  const { owner } = readWindowUser();
  return !owner || !first || owner === first ? base : `${base}:user=${encodeURIComponent(owner)}`;
}
