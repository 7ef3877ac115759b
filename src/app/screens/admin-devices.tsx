/*
 * Shows the admin console to a signed-in admin; for other users this step draws nothing.
 */
import { AdminConsoleScreen } from '../../account/console/AdminConsoleScreen';
import { goTo } from '../appState';
import type { StepProps } from '../stepProps';

export function Screen({ app, account }: StepProps) {
  return (
    account.user.identity &&
    account.user.isAdmin && (
      <AdminConsoleScreen currentEmail={account.user.identity.email} onBack={() => goTo(app, 'account')} />
    )
  );
}
