import type { AuthError, Session, User } from '@supabase/supabase-js';
import { getBackend, hasStoredAuthToken, onBackendLoaded, removeStoredSession } from '../platform/backend';
import { readBackendUser } from '../platform/backendUser';
import { isOnline } from '../platform/connectivity';
import { settings } from '../platform/settings';
import type { SessionLink } from './sessionLink';
import { translateAuthError } from './translateAuthError';

/** What an account operation answers; the screens show the message as it stands. */
export interface AuthResult {
  ok: boolean;
  message: string;
  /** After signing in or up: whether a session is open. */
  hasSession?: boolean;
}

export interface UserProfile {
  name: string;
  company: string;
  phone: string;
  role: string;
  city: string;
  /** State abbreviation. */
  uf: string;
}

export const emptyUserProfile: UserProfile = {
  name: '',
  company: '',
  phone: '',
  role: '',
  city: '',
  uf: '',
};

/** The backend client's own session; only the user's id and e-mail are read. */
export type AuthSession = Session;

const appPublicAddress = settings.siteUrl.replace(/\/+$/, '');

/** Where the reset e-mail's link leads. */
export const passwordResetUrl = `${appPublicAddress}/auth/redefinir-senha`;

export const invalidRecoveryLinkMessage =
  'Link inválido ou expirado. Solicite uma nova recuperação de senha.';

const unavailable = (what: string): AuthResult => ({
  ok: false,
  message: `${what} indisponível — backend não configurado.`,
});

const refusal = ({ message, status }: AuthError): AuthResult => ({
  ok: false,
  message: translateAuthError(message, status),
});

const missingCredentials: AuthResult = { ok: false, message: 'Informe e-mail e senha.' };

/** What the backend writes into the address when one of its e-mail links is followed. */
const authAnswerInAddress = /[#?&](access_token|code|error|error_code|error_description|type=recovery)\b/;

/** Whether anybody can be signed in, as far as the device and the address tell. */
export function mayHaveSession(): boolean {
  return hasStoredAuthToken() || authAnswerInAddress.test(location.search + location.hash);
}

/** The current session. The client is loaded only when there can be one. */
export async function getAuthSession(): Promise<AuthSession | null> {
  // Without a network an expired session cannot be renewed, and asking would take half a minute.
  if (!mayHaveSession() || !isOnline()) return null;
  try {
    const answer = await (await getBackend())?.auth.getSession();
    return answer?.data.session ?? null;
  } catch {
    return null; // the client itself could not be loaded
  }
}

/** Reports session events from the moment anything loads the client; answers the function that stops it. */
export function followAuthEvents(callback: (event: string, session: AuthSession | null) => void): () => void {
  let ended = false;
  let stopFollowing: (() => void) | undefined;
  const stopWaiting = onBackendLoaded(({ auth }) => {
    const { data } = auth.onAuthStateChange((event, session) => {
      // The client waits for its listeners, so one that calls the client gets its turn afterwards.
      setTimeout(() => {
        if (!ended) callback(event, session);
      });
    });
    stopFollowing = () => data.subscription.unsubscribe();
  });
  return () => {
    ended = true;
    stopWaiting();
    stopFollowing?.();
  };
}

/** Opens the session of a mailed link in the place of the one that stands. */
export async function openSessionLink({ accessToken, refreshToken }: SessionLink): Promise<AuthResult> {
  const failure = { ok: false, message: invalidRecoveryLinkMessage };
  try {
    const backend = await getBackend();
    const answer = await backend?.auth.setSession({ access_token: accessToken, refresh_token: refreshToken });
    return answer && !answer.error ? { ok: true, message: '', hasSession: true } : failure;
  } catch {
    return failure;
  }
}

/** Ends this device's session, also when the backend cannot be reached. */
export async function signOutUser(): Promise<void> {
  const accessToken = removeStoredSession();
  try {
    const backend = await getBackend();
    await backend?.auth.signOut({ scope: 'local' });
    if (accessToken) void backend?.auth.admin.signOut(accessToken, 'local');
  } catch {
    // The client itself could not be loaded; what it had stored is gone.
  }
}

export async function signInWithEmail(email: string, password: string): Promise<AuthResult> {
  const backend = await getBackend();
  if (!backend) return unavailable('Conta');
  const address = email.trim();
  if (!address || !password) return missingCredentials;
  const { error } = await backend.auth.signInWithPassword({ email: address, password });
  if (error) return refusal(error);
  return { ok: true, message: 'Bem-vindo de volta!', hasSession: true };
}

export async function signUpWithEmail(request: {
  name: string;
  email: string;
  password: string;
}): Promise<AuthResult> {
  const backend = await getBackend();
  if (!backend) return unavailable('Cadastro');
  const email = request.email.trim();
  if (!email || !request.password) return missingCredentials;
  const { data, error } = await backend.auth.signUp({
    email,
    password: request.password,
    options: { data: { full_name: request.name.trim() }, emailRedirectTo: appPublicAddress },
  });
  if (error) return refusal(error);
  if (data.session) return { ok: true, message: 'Conta criada com sucesso!', hasSession: true };
  return {
    ok: true,
    message: 'Conta criada! Enviamos um e-mail de confirmação — confirme para acessar.',
    hasSession: false,
  };
}

/** Answers the same for every address, so that nobody learns which ones have an account. */
export async function requestPasswordReset(email: string): Promise<AuthResult> {
  const backend = await getBackend();
  if (!backend) return unavailable('Recuperação');
  const address = email.trim();
  if (!address) return { ok: false, message: 'Informe um e-mail válido.' };
  const { error } = await backend.auth.resetPasswordForEmail(address, { redirectTo: passwordResetUrl });
  // Without a network no mail was asked for, so the user is told. This answer is the same for every address.
  if (error?.status === 0) return refusal(error);
  return {
    ok: true,
    message: 'Se este e-mail estiver cadastrado, enviaremos as instruções de redefinição de senha.',
  };
}

/** Sets the password of whoever followed a reset link. */
export async function updatePassword(password: string): Promise<AuthResult> {
  const backend = await getBackend();
  if (!backend) return unavailable('Atualização');
  if (!password) return { ok: false, message: 'Informe a nova senha.' };
  const { error } = await backend.auth.updateUser({ password });
  if (!error) return { ok: true, message: 'Senha atualizada com sucesso.' };
  const text = error.message.toLowerCase();
  const isLinkAtFault =
    /session|expired|token/.test(text) || (text.includes('invalid') && !text.includes('password'));
  return isLinkAtFault ? { ok: false, message: invalidRecoveryLinkMessage } : refusal(error);
}

export async function saveUserProfile(profile: UserProfile): Promise<AuthResult> {
  const backend = await getBackend();
  if (!backend) return unavailable('Perfil');
  const { error } = await backend.auth.updateUser({
    data: {
      full_name: profile.name.trim(),
      company: profile.company.trim(),
      phone: profile.phone.trim(),
      role: profile.role.trim(),
      city: profile.city.trim(),
      uf: profile.uf.trim(),
    },
  });
  if (error) return refusal(error);
  return { ok: true, message: 'Perfil atualizado!' };
}

export function profileFromUserMetadata(user: Pick<User, 'user_metadata'> | null | undefined): UserProfile {
  const text = (key: string) => {
    const value: unknown = user?.user_metadata?.[key];
    return typeof value === 'string' ? value : '';
  };
  return {
    name: text('full_name') || text('name'),
    company: text('company'),
    phone: text('phone'),
    role: text('role'),
    city: text('city'),
    uf: text('uf'),
  };
}

export async function fetchUserProfile(): Promise<UserProfile | null> {
  const user = await readBackendUser();
  return user && profileFromUserMetadata(user);
}

export async function fetchCurrentUser(): Promise<{ id: string; email: string | null } | null> {
  const user = await readBackendUser();
  return user && { id: user.id, email: user.email ?? null };
}

/** The step a session event asks for. */
export function screenForAuthEvent(event: string): 'reset-password' | null {
  return event === 'PASSWORD_RECOVERY' ? 'reset-password' : null;
}
