import { OnboardingProfileScreen } from '../../account/OnboardingProfileScreen';
import type { StepProps } from '../appState';

export function Screen({ account }: StepProps) {
  return (
    <OnboardingProfileScreen
      email={account.identity?.email ?? null}
      initialProfile={account.profile}
      onSave={async (profile) => {
        const result = await account.forms.submitProfile(profile);
        if (result.ok) account.forms.returnFromAuth();
        return result;
      }}
      onSkip={account.forms.returnFromAuth}
    />
  );
}
