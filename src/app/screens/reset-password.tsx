import { ResetPasswordScreen } from '../../account/ResetPasswordScreen';
import { isRefusedLink } from '../../account/recoveryUrl';
import { accountForms } from '../accountForms';
import type { StepProps } from '../stepProps';

export function Screen({ app, account }: StepProps) {
  const forms = accountForms(app, account);
  return (
    <ResetPasswordScreen
      isLinkRefused={isRefusedLink(location)}
      onSubmit={forms.submitNewPassword}
      onDone={forms.finishPasswordReset}
      onRequestNewReset={forms.restartPasswordReset}
    />
  );
}
