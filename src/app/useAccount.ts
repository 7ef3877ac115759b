import { useCallback, useEffect, useRef, useState } from 'react';
import type { AuthResult } from '../account/authResult';
import {
  fetchCurrentUser,
  followAuthEvents,
  getAuthSession,
  mayHaveSession,
  openSessionLink,
  screenForAuthEvent,
  signOutUser,
} from '../account/authSession';
import type { SessionLink } from '../account/sessionLink';
import type { UserProfile } from '../account/userProfile';
import { onAppResume } from '../platform/appResume';
import { hasBackend, hasStoredAuthToken, readStoredUser } from '../platform/backend';
import { flushToolUsage, recordToolUsage } from '../platform/usageLog';
import { getUserScope } from '../platform/userScope';
import { type AccountForms, accountForms } from './accountForms';
import { type App, goTo, nameCompany } from './appState';
import type { Persistence } from './openProject/usePersistence';
import type { AppStep } from './steps';
import { type AccountIdentity, useKnownUser } from './useKnownUser';

export interface Account extends AccountForms {
  identity: AccountIdentity | null;
  isSignedIn: boolean;
  profile: UserProfile;
  isAdmin: boolean;
  /** The sign-in screen covers the program: a backend is there and nobody is signed in. */
  needsLogin: boolean;
  isBlocked: boolean;
  /** The user followed a link to another account and hasn't said yet whether to change. */
  sessionLink: SessionLink | null;
  acceptSessionLink: (link: SessionLink) => Promise<AuthResult>;
  refuseSessionLink: () => void;
  refresh: () => Promise<void>;
  openAccountOrLogin: () => void;
  returnFromAuth: () => void;
  finishPasswordReset: () => Promise<void>;
  restartPasswordReset: () => void;
  signOutAndReset: () => Promise<void>;
}

/** The user whose records are open while a session is stored but the backend hasn't confirmed it. */
const readStoredScope = () =>
  hasStoredAuthToken() ? (getUserScope() ?? readStoredUser()?.id ?? null) : null;

/** Whether somebody is signed in, as far as the backend has said. It follows each sign-in and sign-out. */
function useSession(
  app: App,
  changeScope: (userId: string | null) => void,
  refresh: () => Promise<void>,
): 'unknown' | 'yes' | 'no' {
  // A user who is signed out sees the sign-in at once, without a moment in which the screen under it could be tapped.
  const [sessionKnown, setSessionKnown] = useState<'unknown' | 'yes' | 'no'>(() =>
    mayHaveSession() ? 'unknown' : 'no',
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: followed once, for the life of the program
  useEffect(() => {
    if (!hasBackend()) return;
    let isEnded = false;
    void getAuthSession().then((session) => {
      if (isEnded) return;
      const known = session !== null || hasStoredAuthToken();
      setSessionKnown(known ? 'yes' : 'no');
      changeScope(session?.user.id ?? readStoredScope());
      if (known) void refresh();
    });
    const stop = followAuthEvents((event, session) => {
      const screen = screenForAuthEvent(event);
      if (screen) {
        goTo(app, screen);
      } else if (session) {
        const isRenewed = event === 'TOKEN_REFRESHED' && getUserScope() === session.user.id;
        changeScope(session.user.id);
        setSessionKnown('yes');
        if (!isRenewed) void refresh();
      } else {
        setSessionKnown(hasStoredAuthToken() ? 'yes' : 'no');
        changeScope(readStoredScope());
      }
    });
    return () => {
      isEnded = true;
      stop();
    };
  }, []);

  return sessionKnown;
}

export function useAccount(app: App, persistence: Persistence, foreignLink: SessionLink | null): Account {
  const { switchUserScope } = persistence;
  const user = useKnownUser();
  const { identity, profile, isAdmin } = user;
  const { refreshAccountIdentity, refreshProfileAndStatus, forget, fillIn } = user;
  const [sessionLink, setSessionLink] = useState(foreignLink);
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
    sessionLink,
    refuseSessionLink: () => setSessionLink(null),

    async acceptSessionLink(link) {
      const result = await openSessionLink(link);
      if (!result.ok) return result;
      setSessionLink(null);
      if (link.isRecovery) goTo(app, 'reset-password');
      return result;
    },

    openAccountOrLogin() {
      const tool = isSignedIn ? 'open_account' : 'open_login';
      recordToolUsage('account', tool, 'open', { label: isSignedIn ? 'Abrir conta' : 'Abrir login' });
      if (isSignedIn) {
        goTo(app, 'account');
        return;
      }
      const redirect = app.latest().step;
      recordToolUsage('auth', 'login_gate', 'open', { label: 'Abrir login', metadata: { redirect } });
      returnStep.current = redirect;
      goTo(app, 'login');
    },

    ...accountForms({ app, profile, refresh, changeProfile: user.changeProfile, returnFromAuth }),

    async finishPasswordReset() {
      history.replaceState(history.state, '', '/');
      const signedIn = await fetchCurrentUser().catch(() => null);
      if (signedIn) changeScope(signedIn.id);
      user.setIdentity(signedIn);
      if (signedIn) await refreshProfileAndStatus();
      returnStep.current = null;
      goTo(app, signedIn ? 'account' : 'login');
    },

    restartPasswordReset() {
      history.replaceState(history.state, '', '/');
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
