/*
 * Tells the user that the account is blocked and offers to ask for the status again or to sign
 * out. It decides nothing itself: the shell shows it in place of the step while its barrier is
 * 'blocked', and both actions come in as props.
 */
import { useState } from 'react';
import { Button } from '../../ui/Button';
import { MobileFrame } from '../../ui/MobileFrame';
import styles from './RecoveryScreen.module.css';

interface AccountBlockedScreenProps {
  onRefresh: () => Promise<void>;
  onSignOut: () => Promise<void>;
}

export function AccountBlockedScreen({ onRefresh, onSignOut }: AccountBlockedScreenProps) {
  // Disables the refresh button alone, so signing out stays possible while the status is being
  // asked.
  const [isBusy, setBusy] = useState(false);
  const refresh = async () => {
    setBusy(true);
    await onRefresh();
    setBusy(false);
  };
  return (
    <MobileFrame>
      <main className={styles.screen}>
        <h1>Conta temporariamente bloqueada</h1>
        <p>Esta conta está bloqueada. Entre em contato com o suporte Velunor para liberar o acesso.</p>
        <Button variant="primary" block disabled={isBusy} onClick={refresh}>
          Atualizar status
        </Button>
        <Button block onClick={onSignOut}>
          Sair desta conta
        </Button>
      </main>
    </MobileFrame>
  );
}
