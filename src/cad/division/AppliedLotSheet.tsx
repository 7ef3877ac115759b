/*
 * Offers what can be done with an applied division: a sheet for the chosen lot and a bar for the
 * division as a whole. The sheet recolours the lot, divides it again, sends it on, or turns it
 * into a remainder and back; the bar edits, exports, plans or deletes the division. Both read the
 * layer and the selection from the division object and call its methods, so an edit shows up when
 * that object changes. Both also warn when the lots are outdated.
 */
import { ChevronDown, ChevronUp, FileText, Scissors } from 'lucide-react';
import { useState } from 'react';
import { countOf, formatHectares } from '../../core/format';
import { coverControls } from '../../surface/coverControls';
import { Button } from '../../ui/Button';
import { ConfirmDialog } from '../../ui/ConfirmDialog';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { spokenName } from '../../ui/spokenName';
import { Swatches } from './AdvancedSettings';
import styles from './AppliedLotSheet.module.css';
import { countLots, listAppliedLots } from './appliedLots';
import { lotName, type NamedLot } from './lots';
import type { Division } from './useDivision';

/**
 * Without onSendLot the button for sending a lot is not drawn; the rest of the sheet works the
 * same.
 */
interface AppliedLotSheetProps {
  division: Division;
  /** Begins a project of the lot alone. */
  onSendLot?: (lots: readonly NamedLot[], index: number) => void;
}

/** What can be done with the chosen lot of the applied division. */
export function AppliedLotSheet({ division, onSendLot }: AppliedLotSheetProps) {
  // With no selection the index falls back to -1, which finds no parcel. An index past the end
  // ends the same way, so the sheet closes when its lot is gone.
  const { layer, selectedLot = -1, editLot } = division;
  const lot = layer?.parcels[selectedLot];
  // Called before the early return so that the order of hooks stays fixed. While a lot is shown,
  // the back gesture does the same as the ok button; without a lot it is handed no action.
  useBackGesture(lot && (() => division.selectLot()));
  if (!layer || !lot) return null;
  // A parcel without the mark counts as a normal lot. A remainder keeps its swatches and the
  // button that restores it, but can be neither divided nor sent on. The mark is toggled through
  // editLot, so turning a lot into a remainder does not take its parcel out of the layer here. The
  // index that goes out with onSendLot is the position in layer.parcels.
  const { areaM2, color, remanescente = false } = lot;
  return (
    <section ref={coverControls} className={styles.sheet} aria-label={lotName(lot)} data-map-control>
      <header>
        <h2>
          {lotName(lot)} · {formatHectares(areaM2)}
        </h2>
        <Button onClick={() => division.selectLot()}>ok</Button>
      </header>
      {division.isOutdated && <OutdatedNote />}
      <Swatches
        current={color}
        nameOf={(name) => `Pintar de ${name}`}
        onChoose={(next) => editLot(selectedLot, { color: next })}
      />
      {!remanescente && (
        <>
          <Button
            icon={<Scissors size={18} aria-hidden />}
            aria-label="Subdividir este lote em mais partes"
            onClick={() => division.divideLot(selectedLot)}
          >
            Subdividir este lote
          </Button>
          {onSendLot && (
            <Button
              variant="primary"
              icon={<FileText size={18} aria-hidden />}
              aria-label={spokenName(
                'Enviar ao fluxo (planta / memorial)',
                'Enviar este lote ao fluxo de documentos (planta, memorial)',
              )}
              onClick={() => onSendLot(listAppliedLots(layer), selectedLot)}
            >
              Enviar ao fluxo (planta / memorial)
            </Button>
          )}
        </>
      )}
      <div className={styles.pair}>
        <Button onClick={() => editLot(selectedLot, { remanescente: !remanescente })}>
          {remanescente ? 'Restaurar como lote' : 'Apagar → remanescente'}
        </Button>
        <Button onClick={division.reopen}>Editar divisão</Button>
      </div>
    </section>
  );
}

/** The tract was corrected since: plan, files and memorials of these lots would still have its former corners. */
const OutdatedNote = () => (
  <p className={styles.outdated} role="status">
    Os lotes têm o contorno anterior da área: toque em "Editar".
  </p>
);

/**
 * Height in CSS pixels, compared with window.innerHeight. At exactly 700 the bar no longer folds,
 * as the test is strictly less.
 */
const leastHeightPx = 700;

/** Stands over the map while a division is applied. */
export function AppliedDivisionBar({ division, onPlan }: { division: Division; onPlan: () => void }) {
  // Both flags belong to the bar and not to the division, so reopening the app or mounting the bar
  // anew starts without a question and with the fold state taken from the screen height.
  const { layer } = division;
  const [isAsking, setAsking] = useState(false);
  // On a low screen it would lie over the surveyor's own position.
  const canFold = window.innerHeight < leastHeightPx;
  // The height gives just the starting state: a bar that can fold starts closed, one that can't
  // starts open. From then on the fold button decides.
  const [isOpen, setOpen] = useState(!canFold);
  // Stands below the hooks, which must run in the same order whether or not a layer exists.
  if (!layer) return null;
  // Serves both ways out of the question: closing it, and clearing the flag ahead of the deletion.
  const keep = () => setAsking(false);
  // While the question is open it takes the place of the bar, so the other actions can't be
  // reached at the same time.
  if (isAsking) {
    return (
      <ConfirmDialog
        title="Apagar a subdivisão?"
        verb="Apagar"
        wayBack="Manter"
        onClose={keep}
        onConfirm={() => {
          // Clears the flag before the layer goes. The bar may stay mounted without a layer, and a
          // flag still set would greet the next applied division with this question.
          keep();
          division.cancelLayer();
        }}
      >
        <p>
          A subdivisão aplicada ({countOf(countLots(layer), 'lote')}) sai do mapa e deste aparelho. Os
          projetos já criados a partir desses lotes são mantidos.
        </p>
      </ConfirmDialog>
    );
  }
  // Used in both forms of the bar: inside the fold button on a low screen, in a plain span
  // otherwise.
  const count = (
    <>
      <Scissors size={16} aria-hidden />
      {countOf(countLots(layer), 'lote')}
    </>
  );
  // The count stays readable when folded, and aria-expanded tells a screen reader whether the
  // actions are out.
  const fold = (
    <button type="button" className={styles.fold} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
      {count}
      {isOpen ? <ChevronUp size={18} aria-hidden /> : <ChevronDown size={18} aria-hidden />}
    </button>
  );
  return (
    <>
      <div className={styles.bar} role="toolbar" aria-label="Subdivisão aplicada" data-map-control>
        {canFold ? fold : <span>{count}</span>}
        {isOpen && <DivisionActions division={division} onPlan={onPlan} onCancel={() => setAsking(true)} />}
      </div>
      {isOpen && division.isOutdated && <OutdatedNote />}
    </>
  );
}

/**
 * onCancel merely asks; the deletion happens in the confirmed dialog.
 */
interface DivisionActionsProps {
  division: Division;
  onPlan: () => void;
  onCancel: () => void;
}

/**
 * The download is started and not waited for: void drops its result, so the click handler returns
 * nothing. The other buttons hand the click straight to their callback.
 */
function DivisionActions({ division, onPlan, onCancel }: DivisionActionsProps) {
  return (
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
      <button type="button" onClick={onCancel}>
        Cancelar
      </button>
    </>
  );
}
