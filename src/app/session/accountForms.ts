/*
 * Holds the actions behind the account screens: each sends its request, brings the user's data up
 * to date on success and then moves to the next step. Failures of signing in, signing up and
 * saving a profile come back as a result for the form to show, without a change of step. The way
 * back is the step stored as signInBack, which is reset to home once used.
 */
import {
  requestPasswordReset,
  type SignUpRequest,
  signInWithEmail,
  signUpWithEmail,
} from '../../account/accountOperations';
import type { AuthResult } from '../../account/authResult';
import { fetchCurrentUser } from '../../account/authSession';
import { saveUserProfile } from '../../account/profile/saveUserProfile';
import type { UserProfile } from '../../account/profile/userProfile';
import { forgetLink } from '../../account/sessionLink';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { type App, changeSignInBack, goTo, nameCompany } from '../appState';
import type { Account } from './useAccount';

/** What the forms around an account do when they are sent, and where they lead. */
export function accountForms(app: App, { user, refresh, changeScope }: Account) {
  /** Leads back to where the user was before. */
  const returnFromAuth = () => {
    // The stored step is read before it is reset; in the other order the user would always land at
    // home.
    goTo(app, app.latest().signInBack);
    changeSignInBack(app, 'home');
  };
  return {
    returnFromAuth,

    async submitSignIn(email: string, password: string): Promise<AuthResult> {
      recordToolUsage('auth', 'sign_in_password', 'submit', { label: 'Login por senha' });
      const result = await signInWithEmail(email, password);
      if (result.ok) {
        // Awaited first, as the step may change meanwhile; the check below therefore reads the
        // latest state.
        await refresh();
        // A change of user has already led to the home screen: this only returns from the sign-in screen itself.
        if (app.latest().step === 'login') returnFromAuth();
      }
      return result;
    },

    async submitSignUp(request: SignUpRequest): Promise<AuthResult> {
      recordToolUsage('auth', 'sign_up_password', 'submit', { label: 'Cadastro por senha' });
      const result = await signUpWithEmail(request);
      // An account can be created without a session. Then nothing is refreshed, the step stays,
      // and the form gets the result.
      if (result.ok && result.hasSession) {
        await refresh();
        // Set after the refresh, so the trimmed name lies over the profile that it brought, and
        // the other fields are kept.
        user.changeProfile((known) => ({ ...known, name: request.name.trim() }));
        if (app.latest().step === 'signup') goTo(app, 'onboarding');
      }
      return result;
    },

    async submitProfile(next: UserProfile): Promise<AuthResult> {
      const result = await saveUserProfile(next);
      if (result.ok) {
        // The known profile and the documents' company change just after a successful save, so a
        // failed one leaves both as they were.
        user.changeProfile(() => next);
        app.update((state) => nameCompany(state, user.profile.company, next.company));
      }
      return result;
    },

    submitResetRequest(email: string): Promise<AuthResult> {
      recordToolUsage('auth', 'password_reset_request', 'submit', {
        label: 'Solicitar recuperacao de senha',
      });
      return requestPasswordReset(email);
    },

    async finishPasswordReset(): Promise<void> {
      forgetLink();
      // A failed request counts as nobody signed in, and so the user ends at the sign-in instead
      // of an error.
      const signedIn = await fetchCurrentUser().catch(() => null);
      // changeScope forgets the known user when the scope differs, so it has to run before the new
      // identity is set.
      if (signedIn) changeScope(signedIn.id);
      user.setIdentity(signedIn);
      if (signedIn) await user.refreshProfileAndStatus();
      // The step stored before the reset no longer applies, so a later return leads home.
      changeSignInBack(app, 'home');
      goTo(app, signedIn ? 'account' : 'login');
    },

    restartPasswordReset(): void {
      forgetLink();
      goTo(app, 'forgot-password');
    },
  };
}
