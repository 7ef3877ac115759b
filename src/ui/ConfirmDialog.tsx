import type { ReactNode } from 'react';
import { Button } from './Button';
import { Dialog } from './Dialog';

interface ConfirmDialogProps {
  /** The question. */
  title: string;
  /** On the button that goes through with it. */
  verb: string;
  /** On the button that leaves all as it is. */
  wayBack?: string;
  onClose: () => void;
  onConfirm: () => void;
  /** What is lost, and what isn't. */
  children?: ReactNode;
}

/** Asks before something is deleted or replaced that can't be brought back. */
export function ConfirmDialog({
  title,
  verb,
  wayBack = 'Cancelar',
  onClose,
  onConfirm,
  children,
}: ConfirmDialogProps) {
  return (
    <Dialog
      title={title}
      onClose={onClose}
      actions={
        <>
          <Button onClick={onClose}>{wayBack}</Button>
          <Button variant="danger" onClick={onConfirm}>
            {verb}
          </Button>
        </>
      }
    >
      {children}
    </Dialog>
  );
}
