import { useEffect, useState } from 'react';
import {
  type AuthSession,
  followAuthEvents,
  getAuthSession,
  mayHaveSession,
  screenForAuthEvent,
} from '../account/authSession';
import { hasBackend } from '../platform/backend';
import { hasStoredAuthToken, readStoredUser } from '../platform/storedSession';
import { getUserScope } from '../platform/userScope';
import { type App, goTo } from './appState';

/** The user whose records are open while a session is stored but the backend hasn't confirmed it. */
const readStoredScope = () =>
  hasStoredAuthToken() ? (getUserScope() ?? readStoredUser()?.id ?? null) : null;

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
      if (!isEnded && follow(session)) void refresh();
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
