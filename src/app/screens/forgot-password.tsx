import { ForgotPasswordScreen } from '../../account/ForgotPasswordScreen';
import { goTo, type StepProps } from '../appState';

export function Screen({ app, account }: StepProps) {
  return (
    <ForgotPasswordScreen
      onSubmit={account.submitResetRequest}
      onLogin={() => goTo(app, 'login')}
      onBack={account.returnFromAuth}
    />
  );
}
