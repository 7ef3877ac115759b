import { useCallback, useEffect, useRef } from 'react';
import { fetchCurrentUser, signOutUser } from '../account/authSession';
import { forgetLink } from '../account/recoveryUrl';
import type { SessionLink } from '../account/sessionLink';
import type { UserProfile } from '../account/userProfile';
import { onAppResume } from '../platform/appResume';
import { hasBackend } from '../platform/backend';
import { flushToolUsage, recordToolUsage } from '../platform/usageLog';
import { getUserScope } from '../platform/userScope';
import { type AccountForms, accountForms } from './accountForms';
import { type App, goTo, nameCompany } from './appState';
import type { Persistence } from './openProject/usePersistence';
import type { AppStep } from './steps';
import { type AccountIdentity, useKnownUser } from './useKnownUser';
import { useSession } from './useSession';
import { type LinkQuestion, useSessionLink } from './useSessionLink';

/** Who is signed in, and what the screens around the account do. */
export interface Account extends AccountForms, LinkQuestion {
  identity: AccountIdentity | null;
  isSignedIn: boolean;
  profile: UserProfile;
  isAdmin: boolean;
  /** The sign-in screen covers the program: a backend is there and nobody is signed in. */
  needsLogin: boolean;
  isBlocked: boolean;
  refresh: () => Promise<void>;
  openAccountOrLogin: () => void;
  returnFromAuth: () => void;
  finishPasswordReset: () => Promise<void>;
  restartPasswordReset: () => void;
  signOutAndReset: () => Promise<void>;
}

export function useAccount(app: App, persistence: Persistence, foreignLink: SessionLink | null): Account {
  const { switchUserScope } = persistence;
  const user = useKnownUser();
  const { identity, profile, isAdmin } = user;
  const { refreshAccountIdentity, refreshProfileAndStatus, forget, fillIn } = user;
  const linkQuestion = useSessionLink(app, foreignLink);
  const returnStep = useRef<AppStep | null>(null);

  const refresh = useCallback(async () => {
    await refreshAccountIdentity();
    await refreshProfileAndStatus();
  }, [refreshAccountIdentity, refreshProfileAndStatus]);

  const changeScope = useCallback(
    (userId: string | null) => {
      if (getUserScope() !== userId) {
        returnStep.current = null;
        forget();
      }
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

  // The profile's company may have been typed on another device: documents made here name it too.
  const { update } = app;
  const { company } = profile;
  useEffect(() => {
    if (company) update((state) => nameCompany(state, '', company));
  }, [update, company]);

  const isSignedIn = hasBackend() && identity !== null;
  useEffect(() => {
    if (isSignedIn) void flushToolUsage();
  }, [isSignedIn]);

  const returnFromAuth = () => {
    goTo(app, returnStep.current ?? 'home');
    returnStep.current = null;
  };

  return {
    identity,
    isSignedIn,
    profile,
    isAdmin,
    needsLogin: hasBackend() && sessionKnown === 'no',
    isBlocked: hasBackend() && sessionKnown === 'yes' && !isAdmin && user.isBlocked,
    refresh,
    returnFromAuth,

    openAccountOrLogin() {
      if (isSignedIn) {
        recordToolUsage('account', 'open_account', 'open', { label: 'Abrir conta' });
        goTo(app, 'account');
        return;
      }
      const redirect = app.latest().step;
      recordToolUsage('account', 'open_login', 'open', { label: 'Abrir login' });
      recordToolUsage('auth', 'login_gate', 'open', { label: 'Abrir login', metadata: { redirect } });
      returnStep.current = redirect;
      goTo(app, 'login');
    },

    ...linkQuestion,
    ...accountForms({ app, profile, refresh, changeProfile: user.changeProfile, returnFromAuth }),

    async finishPasswordReset() {
      forgetLink();
      const signedIn = await fetchCurrentUser().catch(() => null);
      if (signedIn) changeScope(signedIn.id);
      user.setIdentity(signedIn);
      if (signedIn) await refreshProfileAndStatus();
      returnStep.current = null;
      goTo(app, signedIn ? 'account' : 'login');
    },

    restartPasswordReset() {
      forgetLink();
      goTo(app, 'forgot-password');
    },

    async signOutAndReset() {
      recordToolUsage('auth', 'sign_out', 'submit', { label: 'Sair da conta' });
      changeScope(null);
      await signOutUser();
      goTo(app, 'home');
    },
  };
}
