import { SignupScreen } from '../../account/SignupScreen';
import { goTo, type StepProps } from '../appState';

export function Screen({ app, account }: StepProps) {
  return (
    <SignupScreen
      onSignUp={account.forms.submitSignUp}
      onLogin={() => goTo(app, 'login')}
      onBack={account.forms.returnFromAuth}
    />
  );
}
