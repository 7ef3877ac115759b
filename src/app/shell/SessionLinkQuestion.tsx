/*
 * Asks whether to follow a link that belongs to another account, naming both accounts. Accepting
 * opens the link's session and reports success to the owner through onOpened; a failure leaves the
 * dialog open with its message, and the user may try again or refuse.
 */
import { useState } from 'react';
import { openSessionLink } from '../../account/accountOperations';
import type { SessionLink } from '../../account/sessionLink';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';
import { Notice } from '../../ui/Notice';

export interface SessionLinkQuestionProps {
  link: SessionLink;
  /** The other account is open. */
  onOpened: () => void;
  /**
   * Called by the button that keeps the current account and also when the dialog is closed, so
   * closing never switches accounts.
   */
  onRefuse: () => void;
}

/** Asked when an e-mail link that was opened would sign the user in to another account. */
export function SessionLinkQuestion({ link, onOpened, onRefuse }: SessionLinkQuestionProps) {
  // While the session is being opened both buttons are disabled and the dialog is held, so a
  // second answer can't cross the first.
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const accept = async () => {
    setBusy(true);
    const result = await openSessionLink(link);
    // Released before the result is looked at, so that the buttons work again after a failure.
    setBusy(false);
    if (result.ok) onOpened();
    else setError(result.message);
  };
  return (
    <Dialog
      title="Trocar de conta?"
      onClose={onRefuse}
      isHeld={isBusy}
      actions={
        <>
          <Button variant="primary" disabled={isBusy} onClick={onRefuse}>
            Continuar na minha conta
          </Button>
          <Button disabled={isBusy} onClick={accept}>
            {isBusy ? 'Entrando…' : 'Entrar na outra conta'}
          </Button>
        </>
      }
    >
      <p>
        O link que você abriu é da conta <strong>{link.email ?? 'de outra pessoa'}</strong>
        {link.isRecovery && ' e serve para trocar a senha'}. Neste aparelho está aberta a conta{' '}
        <strong>{link.currentEmail ?? 'de outro usuário'}</strong>.
      </p>
      <p>Se você não pediu este link, continue na sua conta: novos projetos iriam para a outra.</p>
      {error && <Notice tone="error">{error}</Notice>}
    </Dialog>
  );
}
