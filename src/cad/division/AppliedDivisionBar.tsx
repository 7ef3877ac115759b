/*
 * Shows the number of applied lots over the map with the actions for them: edit, download as KML,
 * plan, and delete after a question. It draws nothing without a layer. Two local flags steer it:
 * one swaps the whole bar for the deletion question, the other folds the actions away on low
 * screens. The work itself is done by the division object and the onPlan callback.
 */
import { ChevronDown, ChevronUp, Scissors } from 'lucide-react';
import { useState } from 'react';
import { countOf } from '../../core/format';
import { ConfirmDialog } from '../../ui/ConfirmDialog';
import styles from './AppliedDivisionBar.module.css';
import { countLots } from './appliedLots';
import { OutdatedNote } from './OutdatedNote';
import type { Division } from './useDivision';

/**
 * The plan is opened by the owner of the bar; the other actions are calls on the division.
 */
interface AppliedDivisionBarProps {
  division: Division;
  onPlan: () => void;
}

/**
 * Below this window height the bar can be folded and starts folded: at 640 it shows just the
 * count, at 800 the actions stand open and there is no fold button.
 */
const leastHeightPx = 700;

/** Stands over the map while a division is applied. */
export function AppliedDivisionBar({ division, onPlan }: AppliedDivisionBarProps) {
  const { layer } = division;
  const [isAsking, setAsking] = useState(false);
  // On a low screen it would lie over the surveyor's own position.
  const canFold = window.innerHeight < leastHeightPx;
  const [isOpen, setOpen] = useState(!canFold);
  // Has to come after the hooks, because React needs the same hooks in the same order at each
  // render, with or without a layer.
  if (!layer) return null;
  const lotCount = countOf(countLots(layer), 'lote');
  if (isAsking) {
    return <DeletionQuestion lotCount={lotCount} division={division} onClose={() => setAsking(false)} />;
  }
  return (
    <>
      <div className={styles.bar} role="toolbar" aria-label="Subdivisão aplicada" data-map-control>
        {canFold ? (
          <button
            type="button"
            className={styles.fold}
            aria-expanded={isOpen}
            onClick={() => setOpen(!isOpen)}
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
            <button type="button" onClick={division.reopen}>
              Editar
            </button>
            <button type="button" onClick={() => void division.downloadKml()}>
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
      {isOpen && division.isOutdated && <OutdatedNote />}
    </>
  );
}

interface DeletionQuestionProps {
  lotCount: string;
  division: Division;
  onClose: () => void;
}

/**
 * Confirming is the single way from here to cancelLayer; keeping the lots just closes the
 * question.
 */
function DeletionQuestion({ lotCount, division, onClose }: DeletionQuestionProps) {
  return (
    <ConfirmDialog
      title="Apagar a subdivisão?"
      verb="Apagar"
      wayBack="Manter"
      onClose={onClose}
      onConfirm={() => {
        // The question is closed first because its flag lives in the bar, not in the layer. Left
        // set, it would bring the question up again as soon as another division is applied while
        // the bar is still mounted.
        onClose();
        division.cancelLayer();
      }}
    >
      <p>
        A subdivisão aplicada ({lotCount}) sai do mapa e deste aparelho. Os projetos já criados a partir
        desses lotes são mantidos.
      </p>
    </ConfirmDialog>
  );
}
