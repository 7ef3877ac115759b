/*
 * Asks for the user's profile and then returns to the step kept as the way back, whether the
 * profile was saved or skipped.
 */
import { OnboardingProfileScreen } from '../../account/profile/OnboardingProfileScreen';
import { accountForms } from '../session/accountForms';
import type { StepProps } from '../stepProps';

export function Screen({ app, account }: StepProps) {
  const forms = accountForms(app, account);
  return (
    <OnboardingProfileScreen
      email={account.user.identity?.email ?? null}
      initialProfile={account.user.profile}
      onSave={async (profile) => {
        const result = await forms.submitProfile(profile);
        // A failed save leaves the screen open, and the form gets the result either way.
        if (result.ok) forms.returnFromAuth();
        return result;
      }}
      onSkip={forms.returnFromAuth}
    />
  );
}
