import { readJson, readText, removeKey, writeJson, writeText } from './keyValueStore';

const scopeKey = 'velunor:user-scope:v1';

/** Known once for this window: another window that signs out must not move this one's records. */
let userScope: string | null | undefined;

/** The signed-in user, or null. It outlasts a restart. */
export function getUserScope(): string | null {
  if (userScope === undefined) userScope = readText(scopeKey) || null;
  return userScope;
}

export function setUserScope(userId: string | null | undefined): void {
  const leaving = getUserScope();
  // Signed in since before records had owners.
  if (leaving && !readOwners().first) noteOwner(leaving);
  userScope = userId?.trim() || null;
  if (!userScope) {
    removeKey(scopeKey);
    return;
  }
  writeText(scopeKey, userScope);
  noteOwner(userScope);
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
  /** Whose records are open while nobody is signed in, as between two sign-ins in the middle of a walk. */
  last?: string;
}

const ownersKey = 'velunor:record-owners:v1';

function readOwners(): RecordOwners {
  const stored = readJson(ownersKey) as RecordOwners | null | undefined;
  return stored && typeof stored === 'object' ? stored : {};
}

function noteOwner(userId: string): void {
  const { first = userId, last } = readOwners();
  if (last !== userId) writeJson(ownersKey, { first, last: userId } satisfies RecordOwners);
}

/** The name of the current user's record, or database, of a kind that is named without a user. */
export function userKey(base: string): string {
  const { first, last } = readOwners();
  const owner = getUserScope() ?? last;
  return !owner || !first || owner === first ? base : `${base}:user=${encodeURIComponent(owner)}`;
}
