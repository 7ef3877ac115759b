import { useState } from 'react';
import type { SessionLink } from '../account/sessionLink';
import { type App, goTo } from './appState';
import type { SessionLinkQuestionProps } from './SessionLinkQuestion';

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
