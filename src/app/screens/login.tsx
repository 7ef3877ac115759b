import { LoginScreen } from '../../account/LoginScreen';
import { goTo, type StepProps } from '../appState';

/** Also the cover over everything else. */
export function Screen({ app, account }: Pick<StepProps, 'app' | 'account'>) {
  return (
    <LoginScreen
      onSignIn={account.submitSignIn}
      onForgot={() => goTo(app, 'forgot-password')}
      onSignup={() => goTo(app, 'signup')}
      onBack={app.value.step === 'login' ? account.returnFromAuth : undefined}
    />
  );
}
