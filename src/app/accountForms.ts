/*
 * Builds the submit handlers for the account forms: each calls an account operation and hands its
 * AuthResult back to the form. Only after a success do they touch the app, by refreshing the
 * account, changing the known profile or moving to another screen. They read the step through
 * app.latest() after waiting, since the user may have moved on meanwhile.
 */
import {
  requestPasswordReset,
  signInWithEmail,
  signUpWithEmail,
  updatePassword,
} from '../account/accountOperations';
import { type AuthResult, linkRefusal } from '../account/authResult';
import { isRefusedLink } from '../account/recoveryUrl';
import { saveUserProfile, type UserProfile } from '../account/userProfile';
import { recordToolUsage } from '../platform/usageLog';
import { type App, goTo, nameCompany } from './appState';

/** What the forms around an account do when they are sent. */
export interface AccountForms {
  submitSignIn: (email: string, password: string) => Promise<AuthResult>;
  submitSignUp: (request: { name: string; email: string; password: string }) => Promise<AuthResult>;
  submitResetRequest: (email: string) => Promise<AuthResult>;
  submitProfile: (profile: UserProfile) => Promise<AuthResult>;
  submitNewPassword: (password: string) => Promise<AuthResult>;
}

interface FormContext {
  app: App;
  profile: UserProfile;
  refresh: () => Promise<void>;
  /**
   * Takes a function instead of a profile, so that a change builds on the profile known at that
   * moment.
   */
  changeProfile: (change: (known: UserProfile) => UserProfile) => void;
  returnFromAuth: () => void;
}

export function accountForms({
  app,
  profile,
  refresh,
  changeProfile,
  returnFromAuth,
}: FormContext): AccountForms {
  return {
    async submitSignIn(email, password) {
      recordToolUsage('auth', 'sign_in_password', 'submit', { label: 'Login por senha' });
      const result = await signInWithEmail(email, password);
      if (result.ok) {
        await refresh();
        // A change of user has already led to the home screen: this only returns from the sign-in screen itself.
        if (app.latest().step === 'login') returnFromAuth();
      }
      return result;
    },

    async submitSignUp(request) {
      recordToolUsage('auth', 'sign_up_password', 'submit', { label: 'Cadastro por senha' });
      const result = await signUpWithEmail(request);
      // A sign-up can succeed without a session. Then nobody is signed in yet, so profile and
      // screen stay as they are and the form only gets the result.
      if (result.ok && result.hasSession) {
        await refresh();
        // Runs once refresh has finished and replaces just the name, keeping the other fields of
        // the profile known by then.
        changeProfile((known) => ({ ...known, name: request.name.trim() }));
        // Someone who left the sign-up screen during the wait isn't pulled into the onboarding.
        if (app.latest().step === 'signup') goTo(app, 'onboarding');
      }
      return result;
    },

    submitResetRequest(email) {
      recordToolUsage('auth', 'password_reset_request', 'submit', {
        label: 'Solicitar recuperacao de senha',
      });
      return requestPasswordReset(email);
    },

    async submitProfile(next) {
      const result = await saveUserProfile(next);
      if (result.ok) {
        changeProfile(() => next);
        // Here profile is still the one accountForms was called with, so its company is the former
        // name. If that was "A" and the documents say "A" or nothing, they now get the new name
        // "B"; if they say "C", "C" stays.
        app.update((state) => nameCompany(state, profile.company, next.company));
      }
      return result;
    },

    async submitNewPassword(password) {
      // An expired link signs nobody in: the password would be changed for whoever is signed in on this device.
      if (isRefusedLink(location)) return linkRefusal;
      return updatePassword(password);
    },
  };
}
