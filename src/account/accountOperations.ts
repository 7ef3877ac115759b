import type { AuthError } from '@supabase/supabase-js';
import { getBackend } from '../platform/backend/backend';
import { settings } from '../platform/settings';
import { type AuthResult, linkRefusal, noAnswer, refusal, unavailable } from './authResult';
import type { SessionLink } from './sessionLink';

const appPublicAddress = settings.siteUrl.replace(/\/+$/, '');

/** Where the reset e-mail's link leads. */
export const passwordResetUrl = `${appPublicAddress}/auth/redefinir-senha`;

const missingCredentials: AuthResult = { ok: false, message: 'Informe e-mail e senha.' };

export async function signInWithEmail(email: string, password: string): Promise<AuthResult> {
  const backend = await getBackend();
  if (!backend) return unavailable('Conta');
  const address = email.trim();
  if (!address || !password) return missingCredentials;
  const { error } = await backend.auth.signInWithPassword({ email: address, password });
  if (error) return refusal(error);
  return { ok: true, message: 'Bem-vindo de volta!', hasSession: true };
}

export interface SignUpRequest {
  name: string;
  email: string;
  password: string;
}

export async function signUpWithEmail(request: SignUpRequest): Promise<AuthResult> {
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
  return isAboutLink(error) ? linkRefusal : refusal(error);
}

/** Without the link's session no password can be set; the backend says so in several ways. */
function isAboutLink({ message }: AuthError): boolean {
  const text = message.toLowerCase();
  return /session|expired|token/.test(text) || (text.includes('invalid') && !text.includes('password'));
}

/** Opens the session of a mailed link in the place of the one that stands. */
export async function openSessionLink({ accessToken, refreshToken }: SessionLink): Promise<AuthResult> {
  try {
    const backend = await getBackend();
    if (!backend) return linkRefusal;
    const { error } = await backend.auth.setSession({
      access_token: accessToken,
      refresh_token: refreshToken,
    });
    if (!error) return { ok: true, message: '', hasSession: true };
    // A backend that is out of reach, failing or busy says nothing about the link.
    const { status = 0 } = error;
    return status >= 400 && status < 500 && status !== 429 ? linkRefusal : refusal(error);
  } catch {
    return noAnswer();
  }
}
