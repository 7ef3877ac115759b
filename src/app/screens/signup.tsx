import { SignupScreen } from '../../account/SignupScreen';
import { accountForms } from '../accountForms';
import { goTo, type StepProps } from '../appState';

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
