/*
 * Applies the previewed lots and tells the owner afterwards. If applying would cost existing work,
 * a click first opens a question, and the same apply step runs once it is confirmed. The button is
 * disabled while the outcome can't be applied. The division object says what would be lost and
 * whether the ground is a whole tract or a single lot, which also decides the wording.
 */
import { useState } from 'react';
import { countOf } from '../../core/format';
import { Button } from '../../ui/Button';
import { ConfirmDialog } from '../../ui/ConfirmDialog';
import { SpokenOnly } from '../../ui/SpokenOnly';
import { countLots } from './appliedLots';
import { type DivisionOutcome, isApplicable } from './recomputeDivision';
import type { Division } from './useDivision';

/**
 * The outcome is passed separately from the division, so the caller has to have one before it can
 * draw this button.
 */
interface ApplyButtonProps {
  division: Division;
  outcome: DivisionOutcome;
  onApplied: () => void;
}

/** Puts the lots on the map, after a question when others would leave it. */
export function ApplyButton({ division, outcome, onApplied }: ApplyButtonProps) {
  const [isAsking, setAsking] = useState(false);
  // loses is empty when nothing would be lost; otherwise it carries the reason, which the dialog
  // turns into its text.
  const { loses, ground } = division;
  const lotCount = outcome.preview.parcels.length;
  // Both ways, the direct click and the confirmed question, end here, so onApplied follows
  // division.apply in either case.
  const apply = () => {
    division.apply();
    onApplied();
  };
  return (
    <>
      <Button
        variant="primary"
        disabled={!isApplicable(outcome)}
        onClick={() => (loses ? setAsking(true) : apply())}
      >
        {ground.kind === 'lot'
          ? `✓ Aplicar — substituir lote por ${lotCount}`
          : `✓ Aplicar — ${countOf(lotCount, 'lote')} ao projeto`}
        <SpokenOnly>Aplicar a subdivisão ao projeto (fica no mapa como camada editável)</SpokenOnly>
      </Button>
      {loses && isAsking && (
        <ReplaceDialog division={division} onKeep={() => setAsking(false)} onReplace={apply} />
      )}
    </>
  );
}

/**
 * Keeping changes nothing in the division; replacing runs the pending apply.
 */
interface ReplaceDialogProps {
  division: Division;
  onKeep: () => void;
  onReplace: () => void;
}

/**
 * One reason has its own text, the loss of another tract's division; any other reason gets the
 * text about lots divided again or marked as remainder. The explicit space after the expression is
 * needed because JSX drops the line break before the next sentence.
 */
function ReplaceDialog({ division: { layer, loses }, onKeep, onReplace }: ReplaceDialogProps) {
  const count = layer ? countOf(countLots(layer), 'lote') : '';
  return (
    <ConfirmDialog
      title="Substituir a subdivisão aplicada?"
      verb="Substituir"
      wayBack="Manter"
      onClose={onKeep}
      onConfirm={onReplace}
    >
      <p>
        {loses === 'other-tract'
          ? `O mapa guarda uma subdivisão por vez: a da outra área (${count}) sai dele.`
          : `A subdivisão aplicada (${count}) tem lotes subdivididos de novo ou marcados como remanescente. A nova divisão da gleba inteira apaga esse trabalho.`}{' '}
        Os projetos já criados a partir desses lotes são mantidos.
      </p>
    </ConfirmDialog>
  );
}
