import { useMemo } from 'react';
import { fetchAccountStatus, fetchIsAdmin } from '../../account/accountStatus';
import { fetchCurrentUser } from '../../account/authSession';
import {
  emptyUserProfile,
  fetchUserProfile,
  profileFromUserMetadata,
  type UserProfile,
} from '../../account/profile/userProfile';
import { readStoredUser } from '../../platform/backend/storedSession';
import { isOnline } from '../../platform/network/connectivity';
import { getUserScope } from '../../platform/store/userScope';
import { useLatestState } from '../../ui/hooks/useLatestState';

interface AccountIdentity {
  userId: string;
  email: string | null;
}

interface UserFacts {
  identity: AccountIdentity | null;
  profile: UserProfile;
  isAdmin: boolean;
  isBlocked: boolean;
}

const nobody: UserFacts = { identity: null, profile: emptyUserProfile, isAdmin: false, isBlocked: false };

interface UserActions {
  changeProfile: (change: (known: UserProfile) => UserProfile) => void;
  setIdentity: (user: { id: string; email: string | null } | null) => void;
  /** Asks the backend again who is signed in. What it doesn't answer stays as it was, here and below. */
  refreshAccountIdentity: () => Promise<void>;
  /** Asks the backend again for the profile, the rights and whether the account is blocked. */
  refreshProfileAndStatus: () => Promise<void>;
  forget: () => void;
  /** Fills in what the stored session says of its user, until the backend answers. */
  fillIn: (userId: string | null) => void;
}

export type KnownUser = UserFacts & UserActions;

/** What is known of the signed-in user. An answer that arrives when another one has signed in is dropped. */
export function useKnownUser(): KnownUser {
  const { value, update } = useLatestState<UserFacts>(() => ({
    ...nobody,
    identity: readStoredIdentity(getUserScope()),
  }));
  const actions = useMemo((): UserActions => {
    const change = (facts: Partial<UserFacts>) => update((known) => ({ ...known, ...facts }));
    const setIdentity: UserActions['setIdentity'] = (user) =>
      change({ identity: user && { userId: user.id, email: user.email } });
    return {
      setIdentity,
      changeProfile: (edit) => update((known) => ({ ...known, profile: edit(known.profile) })),
      async refreshAccountIdentity() {
        if (!isOnline()) return;
        const scope = getUserScope();
        try {
          const user = await fetchCurrentUser();
          if (getUserScope() === scope) setIdentity(user);
        } catch {
          // The previous identity stands.
        }
      },
      async refreshProfileAndStatus() {
        if (!isOnline()) return;
        const scope = getUserScope();
        try {
          const profile = await fetchUserProfile();
          if (getUserScope() !== scope) return;
          if (profile) change({ profile });
          const status = await fetchAccountStatus();
          const isAdmin = await fetchIsAdmin();
          if (getUserScope() !== scope) return;
          if (status) change({ isBlocked: status.blocked });
          if (isAdmin !== null) change({ isAdmin });
        } catch {
          // The previous state stands.
        }
      },
      forget: () => update(() => nobody),
      fillIn(userId) {
        const stored = readStoredIdentity(userId);
        if (!stored) return;
        update((known) => ({
          ...known,
          identity: known.identity ?? stored,
          profile:
            known.profile === emptyUserProfile
              ? profileFromUserMetadata({ user_metadata: readStoredUser()?.metadata ?? {} })
              : known.profile,
        }));
      },
    };
  }, [update]);
  return { ...value, ...actions };
}

/** The stored session knows its user also without a network; what the backend says comes later. */
function readStoredIdentity(userId: string | null): AccountIdentity | null {
  const stored = readStoredUser();
  return userId && stored?.id === userId ? { userId, email: stored.email } : null;
}
