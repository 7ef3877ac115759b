import { useCallback } from 'react';
import { forgetTypedEmail } from '../../account/signIn/useTypedEmail';
import { emptyCompanyInfo } from '../../core/records';
import { loadManualDraft } from '../../manual/manualDraft';
import { getUserScope, setUserScope } from '../../platform/store/userScope';
import { loadCompanyProfile } from '../../project/companyProfile';
import { type App, closeProject, noToolStarts } from '../appState';
import type { AppStep } from '../steps';
import type { AutoSave } from './keeping/useAutoSave';
import type { CloudSync } from './keeping/useSyncSchedule';

/**
 * The steps that stay open when the user changes; all others lead home. A recovery link signs the user in before the
 * new password is typed, and a new account goes on from its sign-up to its profile.
 */
const stepsAcrossUsers: readonly AppStep[] = ['reset-password', 'signup'];

export type SwitchUserScope = (userId: string | null | undefined) => void;

/** Changes whose projects and company data are worked on; those of the user who leaves stay stored. */
export function useUserScope(
  { update }: App,
  { saveNow }: AutoSave,
  { setSyncUser }: CloudSync,
): SwitchUserScope {
  return useCallback(
    (userId) => {
      const target = userId?.trim() || null;
      if (getUserScope() !== target) {
        // What was typed last still belongs to the user who leaves.
        saveNow();
        setUserScope(target);
        if (target) forgetTypedEmail();
        const companyProfile = (target && loadCompanyProfile()) || emptyCompanyInfo;
        update((state) => ({
          ...closeProject(state),
          step: stepsAcrossUsers.includes(state.step) ? state.step : 'home',
          pointsListBack: 'import',
          signInBack: 'home',
          tools: noToolStarts,
          companyInfo: companyProfile,
          companyProfile,
          manualDraft: loadManualDraft(),
        }));
      }
      setSyncUser(target);
    },
    [update, saveNow, setSyncUser],
  );
}
