/*
 * Picks the account screen for the current step and wires its callbacks to the account object or
 * to goTo. The screens get their actions as props, so changes of step are decided here or in the
 * account's methods. Steps that belong to other parts of the program give null.
 */
import { settings } from '../platform/settings';
import { goTo } from './appState';
import { lazyScreen } from './lazyScreen';
import type { StepProps } from './StepScreen';

/**
 * Each screen loads through its own dynamic import, so its code isn't needed until it is shown. An
 * import delivers a whole module; the second argument names the component wanted from it.
 */
const LoginScreen = lazyScreen(() => import('../account/LoginScreen'), 'LoginScreen');
const SignupScreen = lazyScreen(() => import('../account/SignupScreen'), 'SignupScreen');
const ForgotPasswordScreen = lazyScreen(
  () => import('../account/ForgotPasswordScreen'),
  'ForgotPasswordScreen',
);
const ResetPasswordScreen = lazyScreen(() => import('../account/ResetPasswordScreen'), 'ResetPasswordScreen');
const OnboardingProfileScreen = lazyScreen(
  () => import('../account/OnboardingProfileScreen'),
  'OnboardingProfileScreen',
);
const AccountScreen = lazyScreen(() => import('../account/AccountScreen'), 'AccountScreen');
const AdminConsoleScreen = lazyScreen(() => import('../account/AdminConsoleScreen'), 'AdminConsoleScreen');

/** The sign-in screen, as a step of its own and as the cover over everything else. */
export function LoginStep({ app, account }: Pick<StepProps, 'app' | 'account'>) {
  return (
    <LoginScreen
      onSignIn={account.submitSignIn}
      onForgot={() => goTo(app, 'forgot-password')}
      onSignup={() => goTo(app, 'signup')}
      onBack={account.returnFromAuth}
    />
  );
}

export function AccountStep({ app, account }: StepProps) {
  const { step, project } = app.value;
  // The step alone chooses the screen; the account's state is checked only inside the cases that
  // can't do without it.
  switch (step) {
    case 'login':
      return <LoginStep app={app} account={account} />;
    case 'signup':
      return (
        <SignupScreen
          onSignUp={account.submitSignUp}
          onLogin={() => goTo(app, 'login')}
          onBack={account.returnFromAuth}
        />
      );
    case 'forgot-password':
      return (
        <ForgotPasswordScreen
          onSubmit={account.submitResetRequest}
          onLogin={() => goTo(app, 'login')}
          onBack={account.returnFromAuth}
        />
      );
    case 'reset-password':
      return (
        <ResetPasswordScreen
          onSubmit={account.submitNewPassword}
          onDone={account.finishPasswordReset}
          onRequestNewReset={account.restartPasswordReset}
        />
      );
    case 'onboarding':
      return (
        <OnboardingProfileScreen
          initialProfile={account.profile}
          onSave={async (profile) => {
            // Only a successful save leaves the screen. After a failure the user stays with what
            // was typed, and the result goes back to the screen either way. Skipping leaves by the
            // same returnFromAuth, without saving.
            const result = await account.submitProfile(profile);
            if (result.ok) account.returnFromAuth();
            return result;
          }}
          onSkip={account.returnFromAuth}
        />
      );
    case 'account':
      // The screen needs the identity's e-mail, and the identity can be absent while this step is
      // current.
      if (!account.identity) return null;
      // Going back leads to the export only when the project has parsed data and at least 3
      // vertices, the fewest that enclose an area: with 2 it leads home. Without onOpenAdmin the
      // account has no way into the console from here.
      return (
        <AccountScreen
          user={{ email: account.identity.email }}
          profile={account.profile}
          onSaveProfile={account.submitProfile}
          onSignOut={account.signOutAndReset}
          onBack={() =>
            goTo(app, project.parsedData && project.orderedVertices.length >= 3 ? 'export' : 'home')
          }
          onSupport={() => window.open(`mailto:${settings.supportEmail}`, '_blank', 'noopener')}
          onOpenAdmin={account.isAdmin ? () => goTo(app, 'admin-devices') : undefined}
        />
      );
    case 'admin-devices':
      // Checked again on each render, so the console disappears if the account loses its identity
      // or its admin role while the step is still current.
      if (!account.identity || !account.isAdmin) return null;
      return <AdminConsoleScreen currentEmail={account.identity.email} onBack={() => goTo(app, 'account')} />;
    default:
      return null;
  }
}
