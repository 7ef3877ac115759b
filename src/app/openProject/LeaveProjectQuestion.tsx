/*
 * Asks for confirmation before a project is left, and words the warning and the button by whether
 * its changes would be lost.
 */
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';

interface LeaveProjectQuestionProps {
  /** The device refused to store the project. */
  isUnsaved: boolean;
  /**
   * Runs for “Cancelar” and also when the dialog is closed in its own way, so dismissing the
   * question leaves nothing.
   */
  onStay: () => void;
  onLeave: () => void;
}

export function LeaveProjectQuestion({ isUnsaved, onStay, onLeave }: LeaveProjectQuestionProps) {
  return (
    <Dialog
      title="Sair deste projeto?"
      onClose={onStay}
      actions={
        <>
          <Button onClick={onStay}>Cancelar</Button>
          <Button variant={isUnsaved ? 'danger' : 'primary'} onClick={onLeave}>
            {isUnsaved ? 'Descartar' : 'Sair do projeto'}
          </Button>
        </>
      }
    >
      <p>
        {isUnsaved
          ? 'A memória do aparelho está cheia: o que mudou neste projeto não foi salvo e será descartado.'
          : 'Ele continua salvo: você o encontra em “Abrir projeto salvo”.'}
      </p>
    </Dialog>
  );
}
