import { useCallback, useEffect } from 'react';
import { signOutUser } from '../account/authSession';
import type { SessionLink } from '../account/sessionLink';
import { onAppResume } from '../platform/appResume';
import { hasBackend } from '../platform/backend';
import { flushToolUsage, recordToolUsage } from '../platform/usageLog';
import { getUserScope } from '../platform/userScope';
import { type App, changeSignInBack, goTo, nameCompany } from './appState';
import type { SwitchUserScope } from './openProject/useUserScope';
import type { SessionLinkQuestionProps } from './SessionLinkQuestion';
import { type KnownUser, useKnownUser } from './useKnownUser';
import { type SessionKnown, useSession } from './useSession';
import { useSessionLink } from './useSessionLink';

/** Who is signed in, and what the screens around the account do. */
export interface Account {
  user: KnownUser;
  isSignedIn: boolean;
  /** What keeps the program from being used: a backend is there, and nobody is signed in or the account is blocked. */
  barrier: 'sign-in' | 'blocked' | undefined;
  /** Asks the backend again for all that is known of the user. */
  refresh: () => Promise<void>;
  /** Opens the records of another user, or of nobody. */
  changeScope: (userId: string | null) => void;
  openAccountOrLogin: () => void;
  signOutAndReset: () => Promise<void>;
  linkQuestion: SessionLinkQuestionProps | undefined;
}

function findBarrier(sessionKnown: SessionKnown, { isBlocked, isAdmin }: KnownUser): Account['barrier'] {
  if (sessionKnown === 'no') return 'sign-in';
  return sessionKnown === 'yes' && isBlocked && !isAdmin ? 'blocked' : undefined;
}

/** The profile's company may have been typed on another device: documents made here name it too. */
function useProfileCompany({ update }: App, { identity, profile }: KnownUser): void {
  const { company } = profile;
  const userId = identity?.userId;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next user has documents of his own
  useEffect(() => {
    if (company) update((state) => nameCompany(state, '', company));
  }, [update, company, userId]);
}

export function useAccount(
  app: App,
  switchUserScope: SwitchUserScope,
  foreignLink: SessionLink | null,
): Account {
  const user = useKnownUser();
  const { refreshAccountIdentity, refreshProfileAndStatus, forget, fillIn } = user;
  const linkQuestion = useSessionLink(app, foreignLink);

  const refresh = useCallback(async () => {
    await refreshAccountIdentity();
    await refreshProfileAndStatus();
  }, [refreshAccountIdentity, refreshProfileAndStatus]);

  const changeScope = useCallback(
    (userId: string | null) => {
      if (getUserScope() !== userId) forget();
      switchUserScope(userId);
      fillIn(userId);
    },
    [switchUserScope, forget, fillIn],
  );

  const sessionKnown = useSession(app, changeScope, refresh);

  useEffect(
    () =>
      onAppResume(() => {
        if (hasBackend()) void refresh();
      }),
    [refresh],
  );

  useProfileCompany(app, user);

  const isSignedIn = hasBackend() && user.identity !== null;
  useEffect(() => {
    if (isSignedIn) void flushToolUsage();
  }, [isSignedIn]);

  return {
    user,
    isSignedIn,
    barrier: hasBackend() ? findBarrier(sessionKnown, user) : undefined,
    refresh,
    changeScope,
    linkQuestion,

    openAccountOrLogin() {
      if (isSignedIn) {
        recordToolUsage('account', 'open_account', 'open', { label: 'Abrir conta' });
        goTo(app, 'account');
        return;
      }
      const redirect = app.latest().step;
      recordToolUsage('account', 'open_login', 'open', { label: 'Abrir login' });
      recordToolUsage('auth', 'login_gate', 'open', { label: 'Abrir login', metadata: { redirect } });
      changeSignInBack(app, redirect);
      goTo(app, 'login');
    },

    async signOutAndReset() {
      recordToolUsage('auth', 'sign_out', 'submit', { label: 'Sair da conta' });
      changeScope(null);
      await signOutUser();
      goTo(app, 'home');
    },
  };
}
