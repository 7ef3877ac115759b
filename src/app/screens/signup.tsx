/*
 * Shows the sign-up form; submitting is left to the account forms, which also decide where a new
 * user goes next.
 */
import { SignupScreen } from '../../account/signIn/SignupScreen';
import { goTo } from '../appState';
import { accountForms } from '../session/accountForms';
import type { StepProps } from '../stepProps';

export function Screen({ app, account }: StepProps) {
  const forms = accountForms(app, account);
  return (
    <SignupScreen
      onSignUp={forms.submitSignUp}
      onLogin={() => goTo(app, 'login')}
      onBack={forms.returnFromAuth}
    />
  );
}
