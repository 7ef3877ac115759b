/*
 * Shows the sheet from which the user asks for the deletion of the account, and composes the mail
 * for it. The mail is a mailto link, built at each render from the e-mail and profile given, so
 * the request needs no call to the backend.
 */
import { settings } from '../../platform/settings';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';
import { accountDeletionPolicyUrl } from '../legalPages';
import screen from './AccountScreen.module.css';
import styles from './DeletionSheet.module.css';
import type { UserProfile } from './userProfile';

interface DeletionSheetProps {
  email: string | null;
  profile: UserProfile;
  onClose: () => void;
}

/** Hands the deletion request to the device's mail program; nothing is sent from here. */
export function DeletionSheet({ email, profile, onClose }: DeletionSheetProps) {
  // The mail link closes the sheet on click but doesn't prevent the default, so the mail program
  // is still opened.
  return (
    <Dialog title="Solicitar exclusão de conta" place="sheet" onClose={onClose}>
      <p className={screen.soft}>
        Sua solicitação será enviada para <strong>{settings.supportEmail}</strong>.
      </p>
      <a className={styles.policy} href={accountDeletionPolicyUrl} target="_blank" rel="noopener noreferrer">
        Ver política de exclusão de conta
      </a>
      <div className={styles.sheetActions}>
        <Button onClick={onClose}>Cancelar</Button>
        <a className={styles.mail} href={buildAccountDeletionMailto(email, profile)} onClick={onClose}>
          Enviar solicitação por e-mail
        </a>
      </div>
    </Dialog>
  );
}

/** The mail by which the user asks for the deletion of the account. */
export function buildAccountDeletionMailto(email: string | null | undefined, profile: UserProfile): string {
  // The e-mail line is there even without an address, whereas an empty name or company leaves its
  // line out.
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
  // Subject and body are encoded separately, so that a character such as & in a company name can't
  // end the body early: 'Silva & Filhos' becomes 'Silva%20%26%20Filhos', and a line break becomes
  // %0A.
  const subject = encodeURIComponent('Exclusão de conta Velunor');
  return `mailto:${settings.supportEmail}?subject=${subject}&body=${encodeURIComponent(lines.join('\n'))}`;
}
