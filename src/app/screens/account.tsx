/*
 * Shows the signed-in user's account and connects it with the account forms and the session.
 * Without an identity nothing is drawn. The way to the admin console is handed over for admins
 * alone; for others the screen gets no handler.
 */
import { AccountScreen } from '../../account/profile/AccountScreen';
import { settings } from '../../platform/settings';
import { goTo } from '../appState';
import { accountForms } from '../session/accountForms';
import type { StepProps } from '../stepProps';
import { leaveAccount } from '../wayBack';

export function Screen({ app, account }: StepProps) {
  const { identity, profile, isAdmin } = account.user;
  const forms = accountForms(app, account);
  return (
    identity && (
      <AccountScreen
        user={{ email: identity.email }}
        profile={profile}
        onSaveProfile={forms.submitProfile}
        onSignOut={account.signOutAndReset}
        onBack={() => leaveAccount(app)}
        onSupport={() => window.open(`mailto:${settings.supportEmail}`, '_blank', 'noopener')}
        onOpenAdmin={isAdmin ? () => goTo(app, 'admin-devices') : undefined}
      />
    )
  );
}
