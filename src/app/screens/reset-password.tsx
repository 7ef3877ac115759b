import { ResetPasswordScreen } from '../../account/ResetPasswordScreen';
import type { StepProps } from '../appState';

export function Screen({ account }: StepProps) {
  return (
    <ResetPasswordScreen
      onSubmit={account.submitNewPassword}
      onDone={account.finishPasswordReset}
      onRequestNewReset={account.restartPasswordReset}
    />
  );
}
