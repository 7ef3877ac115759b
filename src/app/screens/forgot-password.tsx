import { ForgotPasswordScreen } from '../../account/signIn/ForgotPasswordScreen';
import { accountForms } from '../accountForms';
import { goTo } from '../appState';
import type { StepProps } from '../stepProps';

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
