import type { AuthError } from '@supabase/supabase-js';
import { isOnline } from '../platform/connectivity';
import { translateAuthError } from './translateAuthError';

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
