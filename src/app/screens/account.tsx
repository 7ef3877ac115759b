import { AccountScreen } from '../../account/AccountScreen';
import { settings } from '../../platform/settings';
import { goTo, type StepProps } from '../appState';

export function Screen({ app, account }: StepProps) {
  const { parsedData, orderedVertices } = app.value.project;
  return (
    account.identity && (
      <AccountScreen
        user={{ email: account.identity.email }}
        profile={account.profile}
        onSaveProfile={account.forms.submitProfile}
        onSignOut={account.signOutAndReset}
        onBack={() => goTo(app, parsedData && orderedVertices.length >= 3 ? 'export' : 'home')}
        onSupport={() => window.open(`mailto:${settings.supportEmail}`, '_blank', 'noopener')}
        onOpenAdmin={account.isAdmin ? () => goTo(app, 'admin-devices') : undefined}
      />
    )
  );
}
