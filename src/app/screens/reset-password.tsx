import { ResetPasswordScreen } from '../../account/ResetPasswordScreen';
import { isRefusedLink } from '../../account/recoveryUrl';
import type { StepProps } from '../appState';

export function Screen({ account }: StepProps) {
  return (
    <ResetPasswordScreen
      isLinkRefused={isRefusedLink(location)}
      onSubmit={account.submitNewPassword}
      onDone={account.finishPasswordReset}
      onRequestNewReset={account.restartPasswordReset}
    />
  );
}
