import { useState } from 'react';
import type { AuthResult } from '../account/authResult';
import { openSessionLink } from '../account/authSession';
import type { SessionLink } from '../account/sessionLink';
import { type App, goTo } from './appState';

export interface LinkQuestion {
  /** The user followed a link to another account and hasn't said yet whether to change. */
  sessionLink: SessionLink | null;
  acceptSessionLink: (link: SessionLink) => Promise<AuthResult>;
  refuseSessionLink: () => void;
}

export function useSessionLink(app: App, followedLink: SessionLink | null): LinkQuestion {
  const [sessionLink, setSessionLink] = useState(followedLink);
  return {
    sessionLink,
    refuseSessionLink: () => setSessionLink(null),
    async acceptSessionLink(link) {
      const result = await openSessionLink(link);
      if (!result.ok) return result;
      setSessionLink(null);
      if (link.isRecovery) goTo(app, 'reset-password');
      return result;
    },
  };
}
