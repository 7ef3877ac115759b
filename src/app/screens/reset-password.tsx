import { ResetPasswordScreen } from '../../account/ResetPasswordScreen';
import { isRefusedLink } from '../../account/recoveryUrl';
import type { StepProps } from '../appState';

export function Screen({ account }: StepProps) {
  return (
    <ResetPasswordScreen
      isLinkRefused={isRefusedLink(location)}
      onSubmit={account.forms.submitNewPassword}
      onDone={account.forms.finishPasswordReset}
      onRequestNewReset={account.forms.restartPasswordReset}
    />
  );
}
