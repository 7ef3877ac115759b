import { ForgotPasswordScreen } from '../../account/ForgotPasswordScreen';
import { goTo, type StepProps } from '../appState';

export function Screen({ app, account }: StepProps) {
  return (
    <ForgotPasswordScreen
      onSubmit={account.forms.submitResetRequest}
      onLogin={() => goTo(app, 'login')}
      onBack={account.forms.returnFromAuth}
    />
  );
}
