import { ForgotPasswordScreen } from '../../account/ForgotPasswordScreen';
import { accountForms } from '../accountForms';
import { goTo, type StepProps } from '../appState';

export function Screen({ app, account }: StepProps) {
  const forms = accountForms(app, account);
  return (
    <ForgotPasswordScreen
      onSubmit={forms.submitResetRequest}
      onLogin={() => goTo(app, 'login')}
      onBack={forms.returnFromAuth}
    />
  );
}
