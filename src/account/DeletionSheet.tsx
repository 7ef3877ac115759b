/*
 * Draws a sheet that names the receiving address, links the deletion policy and offers a mail link
 * made by buildAccountDeletionMailto from the e-mail and profile. Cancelling and sending both call
 * onClose, so the parent decides when the sheet goes.
 */
import { settings } from '../platform/settings';
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import screen from './AccountScreen.module.css';
import { buildAccountDeletionMailto } from './accountDeletion';
import styles from './DeletionSheet.module.css';
import { accountDeletionPolicyUrl } from './legalPages';
import type { UserProfile } from './userProfile';

interface DeletionSheetProps {
  email: string | null;
  profile: UserProfile;
  onClose: () => void;
}

/** Hands the deletion request to the device's mail program; nothing is sent from here. */
export function DeletionSheet({ email, profile, onClose }: DeletionSheetProps) {
  // The sending control is a link because following its mailto address is what opens the mail
  // program; onClose runs besides and does not prevent that. The policy opens in a new tab, so the
  // sheet stays.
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
