/*
 * Renders the button that applies the lots and, when `panel.loss` is set, a confirmation first.
 * Without a loss a click applies at once; with one it only opens the dialog, whose confirmation
 * runs the same `apply`. The button stays disabled until `isApplicable` accepts the outcome.
 */
import { useState } from 'react';
import { countOf } from '../../../core/format';
import { Button } from '../../../ui/Button';
import { ConfirmDialog } from '../../../ui/ConfirmDialog';
import { SpokenOnly } from '../../../ui/SpokenOnly';
import { isApplicable } from '../cutting/recomputeDivision';
import type { DivisionLoss } from '../divisionState';
import type { LotPanel } from './useLotPanel';

interface ApplyButtonProps {
  panel: LotPanel;
  onApplied: () => void;
}

/** Puts the lots on the map, after a question when others would leave it. */
export function ApplyButton({ panel, onApplied }: ApplyButtonProps) {
  // The dialog needs this flag and a `loss` together, so it also goes away if the loss disappears
  // while the question is open.
  const [isAsking, setAsking] = useState(false);
  const { loss, ground, outcome, lots } = panel;
  // The one way to apply, shared by the click and the dialog. The parent is told after
  // `panel.apply` has been called, not before.
  const apply = () => {
    panel.apply();
    onApplied();
  };
  return (
    <>
      <Button
        variant="primary"
        disabled={!isApplicable(outcome)}
        onClick={() => (loss ? setAsking(true) : apply())}
      >
        {ground.kind === 'lot'
          ? `✓ Aplicar — substituir lote por ${lots.length}`
          : `✓ Aplicar — ${countOf(lots.length, 'lote')} ao projeto`}
        <SpokenOnly>Aplicar a subdivisão ao projeto (fica no mapa como camada editável)</SpokenOnly>
      </Button>
      {loss && isAsking && <ReplaceDialog loss={loss} onKeep={() => setAsking(false)} onReplace={apply} />}
    </>
  );
}

interface ReplaceDialogProps {
  loss: DivisionLoss;
  onKeep: () => void;
  onReplace: () => void;
}

function ReplaceDialog({ loss, onKeep, onReplace }: ReplaceDialogProps) {
  // Counts the lots that would be lost, not the new ones that take their place.
  const count = countOf(loss.lotCount, 'lote');
  return (
    <ConfirmDialog
      title="Substituir a subdivisão aplicada?"
      verb="Substituir"
      wayBack="Manter"
      onClose={onKeep}
      onConfirm={onReplace}
    >
      <p>
        {loss.what === 'another tract'
          ? `O mapa guarda uma subdivisão por vez: a da outra área (${count}) sai dele.`
          : `A subdivisão aplicada (${count}) tem lotes subdivididos de novo ou marcados como remanescente. A nova divisão da gleba inteira apaga esse trabalho.`}{' '}
        Os projetos já criados a partir desses lotes são mantidos.
      </p>
    </ConfirmDialog>
  );
}
