/*
 * Shows one lot of the applied division with its name and area, and offers to paint it, divide it
 * again, send it on or turn it into the remainder. It keeps no state of its own: each action goes
 * through the applied division or the caller's callback, and the sheet shows what the layer then
 * holds. A remainder can be painted and restored, but neither divided nor sent.
 */
import { FileText, Scissors } from 'lucide-react';
import { formatAsHectares } from '../../../core/format/format';
import { coverControls } from '../../../surface/coverControls';
import { Button } from '../../../ui/Button';
import { useBackGesture } from '../../../ui/hooks/useBackGesture';
import { spokenName } from '../../../ui/spokenName';
import { listAppliedLots } from '../appliedLots';
import { type NamedLot, nameLots } from '../lots';
import { LotSwatches } from '../panel/LotSwatches';
import type { AppliedDivision } from '../useDivision';
import { OutdatedNote } from './AppliedDivisionBar';
import styles from './AppliedLotSheet.module.css';

interface AppliedLotSheetProps {
  applied: AppliedDivision;
  /** Which of the lots. */
  index: number;
  /** Begins a project of the lot alone. */
  onSendLot?: (lots: readonly NamedLot[], index: number) => void;
}

/** What can be done with the chosen lot of the applied division. */
export function AppliedLotSheet({ applied, index, onSendLot }: AppliedLotSheetProps) {
  const { layer, editLot } = applied;
  // The index has to lie within parcels: the mark only quiets the compiler, and a missing lot
  // would throw in the next line. The same index goes to editLot, divideLot and the list given to
  // onSendLot, so all of them rely on the order of parcels.
  const lot = layer.parcels[index]!;
  // A lot without the flag counts as an ordinary one. The default also makes the toggle below send
  // true the first time, as !false.
  const { areaM2, color, remanescente = false } = lot;
  const name = nameLots(layer.parcels)[index];
  // Passes no index, unlike a tap on a label, which passes that of its lot. The ok button and the
  // back gesture share it.
  const close = () => applied.selectLot();
  useBackGesture(close);
  return (
    <section ref={coverControls} className={styles.sheet} aria-label={name} data-map-control>
      <header>
        <h2>
          {name} · {formatAsHectares(areaM2)}
        </h2>
        <Button onClick={close}>ok</Button>
      </header>
      {applied.isOutdated && <OutdatedNote />}
      <LotSwatches
        current={color}
        nameOf={(name) => `Pintar de ${name}`}
        onChoose={(next) => editLot(index, { color: next })}
      />
      {!remanescente && (
        <>
          <Button
            icon={<Scissors size={18} aria-hidden />}
            aria-label="Subdividir este lote em mais partes"
            onClick={() => applied.divideLot(index)}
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
              onClick={() => onSendLot(listAppliedLots(layer), index)}
            >
              Enviar ao fluxo (planta / memorial)
            </Button>
          )}
        </>
      )}
      <div className={styles.pair}>
        <Button onClick={() => editLot(index, { remanescente: !remanescente })}>
          {remanescente ? 'Restaurar como lote' : 'Apagar → remanescente'}
        </Button>
        <Button onClick={applied.reopen}>Editar divisão</Button>
      </div>
    </section>
  );
}
