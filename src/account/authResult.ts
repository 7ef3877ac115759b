import type { AuthError } from '@supabase/supabase-js';
import { isOnline } from '../platform/network/connectivity';
import { minPasswordLengths } from './signIn/passwordLengths';

/** What an account operation answers; the screens show the message as it stands. */
export type AuthResult = Accepted | Refused;

interface Accepted {
  ok: true;
  message: string;
  /** After signing in or up: whether a session is open. */
  hasSession?: boolean;
}

interface Refused {
  ok: false;
  message: string;
  /** The mailed link that led here was used before or is too old: another try leads nowhere without a new one. */
  isLinkRefused?: boolean;
}

export const invalidRecoveryLinkMessage =
  'Link inválido ou expirado. Solicite uma nova recuperação de senha.';

export const weakPasswordMessage = 'Senha muito fraca. Misture letras e números ou use uma frase longa.';

export const linkRefusal: Refused = { ok: false, message: invalidRecoveryLinkMessage, isLinkRefused: true };

export const unavailable = (what: string): Refused => ({
  ok: false,
  message: `${what} indisponível — backend não configurado.`,
});

/** For a request that nobody has answered. */
export const noAnswer = (): Refused => ({
  ok: false,
  message: isOnline() ? translateAuthError('') : 'Sem internet. Tente de novo quando houver sinal.',
});

export function refusal(error: ServiceError): Refused {
  if (!error.status && !isOnline()) return noAnswer();
  return {
    ok: false,
    message: describePasswordRefusal(error) ?? translateAuthError(error.message, error.status),
  };
}

/** The hosted service may ask more of a password than this program does, and says by codes what it misses. */
type ServiceError = AuthError & { reasons?: readonly string[] };

function describePasswordRefusal({ code, reasons = [] }: ServiceError): string | undefined {
  if (code === 'same_password') return 'A nova senha é igual à atual. Escolha outra.';
  const isLongEnough = reasons.length > 0 && !reasons.includes('length');
  return code === 'weak_password' && isLongEnough ? weakPasswordMessage : undefined;
}

/** The Portuguese sentence for a backend error, whose own text is never shown. */
export function translateAuthError(message: string, status?: number): string {
  const text = message.toLowerCase();
  const has = (...parts: string[]) => parts.some((part) => text.includes(part));
  if (status === 429 || has('rate limit', 'too many')) {
    return 'Muitas tentativas. Aguarde alguns minutos antes de tentar novamente.';
  }
  if (has('invalid login', 'invalid credentials')) {
    return 'E-mail ou senha incorretos. Verifique e tente novamente.';
  }
  if (has('already registered', 'already been registered', 'user already')) {
    return 'Este e-mail já está cadastrado. Faça login ou recupere a senha.';
  }
  if (has('not confirmed')) {
    return 'Confirme seu e-mail antes de entrar — verifique sua caixa de entrada.';
  }
  if (has('password') && has('at least', 'should be', 'weak')) {
    return `A senha deve ter pelo menos ${minPasswordLengths.change} caracteres.`;
  }
  if (has('invalid') && has('email')) return 'E-mail inválido. Verifique o endereço e tente novamente.';
  return 'Não foi possível concluir agora. Tente novamente em instantes.';
}
