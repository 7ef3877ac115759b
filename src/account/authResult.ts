import type { AuthError } from '@supabase/supabase-js';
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

export const linkRefusal: Refused = { ok: false, message: invalidRecoveryLinkMessage, isLinkRefused: true };

export const unavailable = (what: string): Refused => ({
  ok: false,
  message: `${what} indisponível — backend não configurado.`,
});

export const refusal = ({ message, status }: AuthError): Refused => ({
  ok: false,
  message: translateAuthError(message, status),
});
