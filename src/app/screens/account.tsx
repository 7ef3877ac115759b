import { AccountScreen } from '../../account/AccountScreen';
import { settings } from '../../platform/settings';
import { accountForms } from '../accountForms';
import { goTo } from '../appState';
import type { StepProps } from '../stepProps';
import { hasVerticesFor } from '../steps';

export function Screen({ app, account }: StepProps) {
  const { parsedData, orderedVertices } = app.value.project;
  const { identity, profile, isAdmin } = account.user;
  const forms = accountForms(app, account);
  return (
    identity && (
      <AccountScreen
        user={{ email: identity.email }}
        profile={profile}
        onSaveProfile={forms.submitProfile}
        onSignOut={account.signOutAndReset}
        onBack={() =>
          goTo(app, parsedData && hasVerticesFor('export', orderedVertices.length) ? 'export' : 'home')
        }
        onSupport={() => window.open(`mailto:${settings.supportEmail}`, '_blank', 'noopener')}
        onOpenAdmin={isAdmin ? () => goTo(app, 'admin-devices') : undefined}
      />
    )
  );
}
