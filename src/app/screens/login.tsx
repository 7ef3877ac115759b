import { useState } from 'react';
import { isRefusedLink } from '../../account/sessionLink';
import { LoginScreen } from '../../account/signIn/LoginScreen';
import { goTo } from '../appState';
import { accountForms } from '../session/accountForms';
import type { StepProps } from '../stepProps';

/** The sign-in, both as a step of its own and as the cover over every other step. */
export function Screen({ app, account }: Pick<StepProps, 'app' | 'account'>) {
  const [notice] = useState(takeRefusal);
  const forms = accountForms(app, account);
  return (
    <LoginScreen
      notice={notice}
      onSignIn={forms.submitSignIn}
      onForgot={() => goTo(app, 'forgot-password')}
      onSignup={() => goTo(app, 'signup')}
      onBack={app.value.step === 'login' ? forms.returnFromAuth : undefined}
    />
  );
}

/**
 * What is said when a confirmation link was too old, or had already been used up by a mail program that checks links.
 */
function takeRefusal(): string | undefined {
  if (!isRefusedLink(location)) return undefined;
  history.replaceState(history.state, '', location.pathname);
  return 'O link do e-mail expirou ou já foi usado. Entre com sua senha; se a conta ainda não estiver confirmada, crie-a de novo para receber outro link.';
}
