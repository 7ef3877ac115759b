import { updatePassword } from '../../account/accountOperations';
import { isRefusedLink } from '../../account/sessionLink';
import { ResetPasswordScreen } from '../../account/signIn/ResetPasswordScreen';
import { accountForms } from '../session/accountForms';
import type { StepProps } from '../stepProps';

export function Screen({ app, account }: StepProps) {
  const forms = accountForms(app, account);
  return (
    <ResetPasswordScreen
      // Such a link signs nobody in: a new password would be set for whoever is signed in on this device.
      isLinkRefused={isRefusedLink(location)}
      onSubmit={updatePassword}
      onDone={forms.finishPasswordReset}
      onRequestNewReset={forms.restartPasswordReset}
    />
  );
}
