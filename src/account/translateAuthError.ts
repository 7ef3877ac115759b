/*
 * Sorts a backend error into one of a few Portuguese sentences by looking for known fragments in
 * its lower-cased text. The first match wins, so the order of the checks matters, and an unknown
 * error ends in a general sentence.
 */
import { minPasswordLengths } from './passwordLengths';

/** The Portuguese sentence for a backend error, whose own text is never shown. */
export function translateAuthError(message: string, status?: number): string {
  const text = message.toLowerCase();
  // True when at least one fragment occurs; two calls joined with && demand one from each group.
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
  // The word "password" alone isn't enough: other errors may mention it without being about its
  // length or strength.
  if (has('password') && has('at least', 'should be', 'weak')) {
    return `A senha deve ter pelo menos ${minPasswordLengths.change} caracteres.`;
  }
  if (has('invalid') && has('email')) return 'E-mail inválido. Verifique o endereço e tente novamente.';
  return 'Não foi possível concluir agora. Tente novamente em instantes.';
}
