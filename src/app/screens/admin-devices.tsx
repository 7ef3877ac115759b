import { AdminConsoleScreen } from '../../account/AdminConsoleScreen';
import { goTo, type StepProps } from '../appState';

export function Screen({ app, account }: StepProps) {
  return (
    account.identity &&
    account.isAdmin && (
      <AdminConsoleScreen currentEmail={account.identity.email} onBack={() => goTo(app, 'account')} />
    )
  );
}
