/*
 * Shows the lot count and the actions for an applied division, and asks before the division is
 * deleted. Two local states steer it: one swaps the bar for the question, the other unfolds the
 * bar on a low screen. Editing, KML and deletion go straight to the functions of the applied
 * division, while the plan is left to the caller. The note about former corners depends on an open
 * bar, so a folded one does not show it.
 */
import { ChevronDown, ChevronUp, Scissors } from 'lucide-react';
import { useState } from 'react';
import { countOf } from '../../../core/format/format';
import { isLowScreen } from '../../../surface/freeGround';
import { ConfirmDialog } from '../../../ui/ConfirmDialog';
import { countLots } from '../appliedLots';
import type { AppliedDivision } from '../useDivision';
import styles from './AppliedDivisionBar.module.css';

interface AppliedDivisionBarProps {
  applied: AppliedDivision;
  onPlan: () => void;
}

/** Stands over the map while a division is applied. */
export function AppliedDivisionBar({ applied, onPlan }: AppliedDivisionBarProps) {
  const [isAsking, setAsking] = useState(false);
  // On a low screen it would lie over the surveyor's own position.
  const canFold = isLowScreen();
  // Starts folded, and counts for nothing while canFold is false, because isOpen is then true
  // anyway.
  const [isUnfolded, setUnfolded] = useState(false);
  // A phone that is turned upright has room for all of it.
  const isOpen = !canFold || isUnfolded;
  const lotCount = countOf(countLots(applied.layer), 'lote');
  // The question takes the place of the bar and its note. Both useState calls have to stay above
  // this return, since React needs the same hooks in each render; isUnfolded therefore survives a
  // "Manter".
  if (isAsking) {
    return <DeletionQuestion lotCount={lotCount} onKeep={() => setAsking(false)} onDelete={applied.remove} />;
  }
  return (
    <>
      <div className={styles.bar} role="toolbar" aria-label="Subdivisão aplicada" data-map-control>
        {canFold ? (
          <button
            type="button"
            className={styles.fold}
            aria-expanded={isOpen}
            onClick={() => setUnfolded(!isUnfolded)}
          >
            <Scissors size={16} aria-hidden />
            {lotCount}
            {isOpen ? <ChevronUp size={18} aria-hidden /> : <ChevronDown size={18} aria-hidden />}
          </button>
        ) : (
          <span>
            <Scissors size={16} aria-hidden />
            {lotCount}
          </span>
        )}
        {isOpen && (
          <>
            <button type="button" onClick={applied.reopen}>
              Editar
            </button>
            <button type="button" onClick={() => void applied.downloadKml()}>
              KML
            </button>
            <button type="button" onClick={onPlan}>
              Planta
            </button>
            <button type="button" onClick={() => setAsking(true)}>
              Cancelar
            </button>
          </>
        )}
      </div>
      {isOpen && applied.isOutdated && <OutdatedNote />}
    </>
  );
}

interface DeletionQuestionProps {
  /**
   * Ready text with its noun, as it stands inside a sentence of the dialog.
   */
  lotCount: string;
  /**
   * Bound to the dialog's onClose, so closing without confirming leaves the division as it is.
   */
  onKeep: () => void;
  onDelete: () => void;
}

function DeletionQuestion({ lotCount, onKeep, onDelete }: DeletionQuestionProps) {
  return (
    <ConfirmDialog
      title="Apagar a subdivisão?"
      verb="Apagar"
      wayBack="Manter"
      onClose={onKeep}
      onConfirm={onDelete}
    >
      <p>
        A subdivisão aplicada ({lotCount}) sai do mapa e deste aparelho. Os projetos já criados a partir
        desses lotes são mantidos.
      </p>
    </ConfirmDialog>
  );
}

/** The tract was corrected since: plan, files and memorials of these lots would still have its former corners. */
export const OutdatedNote = () => (
  <p className={styles.outdated} role="status">
    Os lotes têm o contorno anterior da área: toque em "Editar".
  </p>
);
