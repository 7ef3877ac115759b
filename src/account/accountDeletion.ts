/*
 * Writes the deletion request as a mailto link with subject and body filled in, leaving out the
 * lines for an empty name or company.
 */
import { settings } from '../platform/settings';
import { accountDeletionPolicyUrl } from './legalPages';
import type { UserProfile } from './userProfile';

/** The mail by which the user asks for the deletion of the account. */
export function buildAccountDeletionMailto(email: string | null | undefined, profile: UserProfile): string {
  const lines = [
    'Solicito a exclusão da minha conta Velunor e dos dados associados.',
    '',
    `E-mail da conta: ${email || '(não informado)'}`,
    ...(profile.name ? [`Nome: ${profile.name}`] : []),
    ...(profile.company ? [`Empresa: ${profile.company}`] : []),
    '',
    'Estou ciente de que alguns dados podem ser retidos por obrigação legal ou fiscal, para segurança e prevenção a fraudes ou para o exercício regular de direitos.',
    '',
    `Política de exclusão: ${accountDeletionPolicyUrl}`,
  ];
  const subject = encodeURIComponent('Exclusão de conta Velunor');
  // Encoding keeps an "&" or "#" in a name from ending the body early, and turns line breaks into
  // %0A and spaces into %20.
  return `mailto:${settings.supportEmail}?subject=${subject}&body=${encodeURIComponent(lines.join('\n'))}`;
}
