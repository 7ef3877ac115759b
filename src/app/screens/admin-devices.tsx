import { AdminConsoleScreen } from '../../account/AdminConsoleScreen';
import { goTo, type StepProps } from '../appState';

export function Screen({ app, account }: StepProps) {
  return (
    account.user.identity &&
    account.user.isAdmin && (
      <AdminConsoleScreen currentEmail={account.user.identity.email} onBack={() => goTo(app, 'account')} />
    )
  );
}
