/*
 * Shows the form for requesting a password reset. Submitting and going back are left to
 * accountForms; just the way to the login is set here.
 */
import { ForgotPasswordScreen } from '../../account/signIn/ForgotPasswordScreen';
import { goTo } from '../appState';
import { accountForms } from '../session/accountForms';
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
