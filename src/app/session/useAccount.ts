import { useCallback, useEffect, useState } from 'react';
import {
  type AuthSession,
  followAuthEvents,
  getAuthSession,
  mayHaveSession,
  screenForAuthEvent,
  signOutUser,
} from '../../account/authSession';
import type { SessionLink } from '../../account/sessionLink';
import { hasBackend } from '../../platform/backend/backend';
import { hasStoredAuthToken, readStoredUser } from '../../platform/backend/storedSession';
import { onAppResume } from '../../platform/device/appLeaving';
import { flushToolUsage, recordToolUsage } from '../../platform/logs/usageLog';
import { getUserScope } from '../../platform/store/userScope';
import { type App, changeSignInBack, goTo, nameCompany } from '../appState';
import type { SwitchUserScope } from '../openProject/useUserScope';
import type { SessionLinkQuestionProps } from '../shell/SessionLinkQuestion';
import { type KnownUser, useKnownUser } from './useKnownUser';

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

export function useAccount(
  app: App,
  switchUserScope: SwitchUserScope,
  foreignLink: SessionLink | null,
): Account {
  const user = useKnownUser();
  const { refreshAccountIdentity, refreshProfileAndStatus, forget, fillIn } = user;
  const linkQuestion = useSessionLink(app, foreignLink);

  const refresh = useCallback(async () => {
    await Promise.all([refreshAccountIdentity(), refreshProfileAndStatus()]);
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

/** The question that is open while the user followed a link to another account and hasn't said whether to change. */
export function useSessionLink(
  app: App,
  followedLink: SessionLink | null,
): SessionLinkQuestionProps | undefined {
  const [link, setLink] = useState(followedLink);
  if (!link) return undefined;
  return {
    link,
    onRefuse: () => setLink(null),
    onOpened() {
      setLink(null);
      if (link.isRecovery) goTo(app, 'reset-password');
    },
  };
}

/** Whether somebody is signed in, as far as the backend has said. */
export type SessionKnown = 'unknown' | 'yes' | 'no';

/** Follows each sign-in and sign-out. */
export function useSession(
  app: App,
  changeScope: (userId: string | null) => void,
  refresh: () => Promise<void>,
): SessionKnown {
  // A user who is signed out sees the sign-in at once, without a moment in which the screen under it could be tapped.
  const [sessionKnown, setSessionKnown] = useState<SessionKnown>(() => (mayHaveSession() ? 'unknown' : 'no'));

  // biome-ignore lint/correctness/useExhaustiveDependencies: followed once, for the life of the program
  useEffect(() => {
    if (!hasBackend()) return;
    let isEnded = false;
    /** Answers whether anybody is signed in. */
    const follow = (session: AuthSession | null): boolean => {
      const isKnown = session !== null || hasStoredAuthToken();
      changeScope(session?.user.id ?? readStoredScope());
      setSessionKnown(isKnown ? 'yes' : 'no');
      return isKnown;
    };
    void getAuthSession().then((session) => {
      // One that came back is reported as an event, too.
      if (!isEnded && follow(session) && !session) void refresh();
    });
    const stop = followAuthEvents((event, session) => {
      const screen = screenForAuthEvent(event);
      if (screen) return goTo(app, screen);
      const isRenewed = event === 'TOKEN_REFRESHED' && getUserScope() === session?.user.id;
      follow(session);
      if (session && !isRenewed) void refresh();
    });
    return () => {
      isEnded = true;
      stop();
    };
  }, []);

  return sessionKnown;
}

/** The user whose records are open while a session is stored but the backend hasn't confirmed it. */
const readStoredScope = () =>
  hasStoredAuthToken() ? (getUserScope() ?? readStoredUser()?.id ?? null) : null;

/** The profile's company may have been typed on another device: documents made here name it too. */
function useProfileCompany({ update }: App, { identity, profile }: KnownUser): void {
  const { company } = profile;
  const userId = identity?.userId;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next user has documents of his own
  useEffect(() => {
    if (company) update((state) => nameCompany(state, '', company));
  }, [update, company, userId]);
}

function findBarrier(sessionKnown: SessionKnown, { isBlocked, isAdmin }: KnownUser): Account['barrier'] {
  if (sessionKnown === 'no') return 'sign-in';
  return sessionKnown === 'yes' && isBlocked && !isAdmin ? 'blocked' : undefined;
}
