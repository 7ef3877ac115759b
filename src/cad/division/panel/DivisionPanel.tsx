/*
 * Lays out the division panel: a summary, lot counters, the advanced settings, other outputs,
 * problems and the apply button. `settings`, `outcome` and `lots` all come from the `panel` prop,
 * and the steppers send their edits back through `panel.change`. State kept here concerns display
 * alone: whether the advanced part is open, the last refusal to open the lots, and whether the
 * replace question is showing. `isApplicable(outcome)` gates applying, opening the lots and the
 * warning about lots in parts, so these agree with each other.
 */
import { ChevronDown, ChevronUp, Download, FolderOpen, Scissors } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useState } from 'react';
import { countOf } from '../../../core/format/format';
import { Button } from '../../../ui/Button';
import { ConfirmDialog } from '../../../ui/ConfirmDialog';
import { useBackGesture } from '../../../ui/hooks/useBackGesture';
import { SpokenOnly } from '../../../ui/SpokenOnly';
import { frontEdgeOf } from '../cutting/cutAzimuth';
import { type DivisionOutcome, isApplicable } from '../cutting/recomputeDivision';
import type { DivisionSettings, FrontLine } from '../divisionRecords';
import type { DivisionLoss } from '../divisionState';
import { formatSecondArea, formatUnitArea } from '../divisionUnits';
import { describeLotsInParts, type NamedLot } from '../lots';
import { AdvancedSettings } from './AdvancedSettings';
import styles from './DivisionPanel.module.css';
import { setParts, setRows } from './divisionSettings';
import type { LotPanel } from './useLotPanel';

interface DivisionPanelProps {
  panel: LotPanel;
  /** Makes a project of each lot. Answers why it could not. */
  onOpenLots?: (lots: readonly NamedLot[], road: FrontLine | undefined) => string | undefined;
  /**
   * Called right after the panel has been told to apply the lots, either directly or through the
   * confirmation.
   */
  onApplied: () => void;
}

/** Settings of the division under the lots that they give. */
export function DivisionPanel({ panel, onOpenLots, onApplied }: DivisionPanelProps) {
  const [isAdvanced, setAdvanced] = useState(false);
  // Remembers the outcome that the refusal was about. The message is rendered only while that same
  // object is current, so a new outcome hides it without any effect to clear it. This relies on
  // the outcome keeping its identity between renders that change nothing.
  const [refusal, setRefusal] = useState<{ text?: string; of: DivisionOutcome }>();
  const { settings, outcome, lots, exit } = panel;
  const { error, frontageCheck } = outcome;
  // The back gesture is given the same `exit` as the "Sair" button.
  useBackGesture(exit);
  // False while the outcome cannot be applied, so the problems box is not joined by a second
  // message about the same lots.
  const warning = isApplicable(outcome) && describeLotsInParts(lots);
  return (
    <section className={styles.panel} aria-label="Subdividir lotes" data-map-control>
      <header className={styles.header}>
        <span className={styles.badge} aria-hidden="true">
          <Scissors size={20} />
        </span>
        <div>
          <h2>Subdividir lotes</h2>
          <p>offline · em tempo real</p>
        </div>
        <Button onClick={exit}>Sair</Button>
      </header>
      <div className={styles.scroll}>
        <Summary outcome={outcome} settings={settings} />
        {/* Along a road the lots' area says how many there are. */}
        {settings.mode !== 'areafront' && <LotCounts panel={panel} />}
        <button
          type="button"
          className={styles.more}
          aria-expanded={isAdvanced}
          onClick={() => setAdvanced(!isAdvanced)}
        >
          {isAdvanced ? 'Menos' : 'Avançado'}
          {isAdvanced ? <ChevronUp size={18} aria-hidden /> : <ChevronDown size={18} aria-hidden />}
        </button>
        {isAdvanced && <AdvancedSettings panel={panel} />}
        {settings.frontEnabled && !error && frontageCheck?.ok && (
          <p className={styles.fine}>✓ Todos os lotes têm frente para a via.</p>
        )}
        <OtherOutputs
          panel={panel}
          onOpenLots={onOpenLots}
          onRefusal={(text) => setRefusal({ text, of: outcome })}
        />
      </div>
      <Problems outcome={outcome} />
      {warning && (
        <p className={styles.scaled} role="status">
          {warning}
        </p>
      )}
      {refusal?.text && refusal.of === outcome && (
        <p className={styles.problems} role="alert">
          {refusal.text}
        </p>
      )}
      <ApplyButton panel={panel} onApplied={onApplied} />
    </section>
  );
}

function Summary({ outcome, settings }: { outcome: DivisionOutcome; settings: DivisionSettings }) {
  // The divisor is at least 1, so a preview without parcels shows the total as its average instead
  // of dividing by zero. With 10 ha in four parcels the average is 2.5 ha.
  const { parcels, totalM2 } = outcome.preview;
  return (
    <dl className={styles.summary}>
      <Tile
        name="Total"
        value={formatUnitArea(totalM2, settings)}
        note={formatSecondArea(totalM2, settings)}
      />
      <Tile name="Lotes" value={parcels.length} note="prévia" />
      <Tile
        name="Média"
        value={formatUnitArea(totalM2 / Math.max(1, parcels.length), settings)}
        note="por lote"
      />
    </dl>
  );
}

/**
 * One term and its description, grouped in a div as a `dl` allows. `value` is a node because the
 * lot count is passed as a number and the areas as text.
 */
function Tile({ name, value, note }: { name: string; value: ReactNode; note: string }) {
  return (
    <div>
      <dt>{name}</dt>
      <dd>
        <strong>{value}</strong>
        <small>{note}</small>
      </dd>
    </div>
  );
}

interface OtherOutputsProps extends Pick<DivisionPanelProps, 'panel' | 'onOpenLots'> {
  /**
   * Called after each attempt to open the lots. Undefined means that there was no refusal, and it
   * clears the text of an earlier one.
   */
  onRefusal: (refusal: string | undefined) => void;
}

/** What the lots can become without being applied. */
function OtherOutputs({ panel, onOpenLots, onRefusal }: OtherOutputsProps) {
  // The two outputs have different conditions. Opening the lots needs the callback, an applicable
  // outcome and a ground that is not itself a lot; the KML download asks just for two lots or
  // more, so it stays available for a division that cannot be applied.
  const { lots, ring, settings, ground, outcome } = panel;
  return (
    <>
      <div className={styles.pair}>
        <Button
          aria-label="Abrir no fluxo de documentos (opcional): cria os projetos e abre a tela de parcelas"
          icon={<FolderOpen size={18} aria-hidden />}
          disabled={!onOpenLots || !isApplicable(outcome) || ground.kind === 'lot'}
          onClick={() => onRefusal(onOpenLots?.(lots, frontEdgeOf(ring, settings)))}
        >
          Abrir no fluxo
        </Button>
        <Button
          aria-label="Baixar as parcelas em KML"
          icon={<Download size={18} aria-hidden />}
          disabled={lots.length < 2}
          onClick={() => void panel.downloadKml()}
        >
          KML
        </Button>
      </div>
      <p className={styles.note}>
        <b>Aplicar</b> grava os lotes no projeto — ficam no mapa e você usa as outras ferramentas. "
        <b>Abrir no fluxo</b>" (opcional) gera os documentos; "<b>KML</b>" baixa as parcelas.
      </p>
    </>
  );
}

/**
 * Upper limit on the listed issues. The box sits outside the scrolling part of the panel, so a
 * long list would take height from the fields.
 */
const mostIssues = 4;

function Problems({ outcome: { error, frontageCheck } }: { outcome: DivisionOutcome }) {
  // A missing `frontageCheck` does not count as a failure; only an explicit `ok: false` does. When
  // there is an error too, its text replaces the list of issues.
  const isShown = error !== undefined || frontageCheck?.ok === false;
  // A layout effect runs once the box is in the DOM and before the browser paints, so the field is
  // not seen jumping. Depending on `isShown` alone keeps a change of wording inside an open box
  // from scrolling again.
  useLayoutEffect(() => {
    // The box takes room from the fields above it, so the one that is typed in has to come back into view.
    const field = document.activeElement;
    // The `instanceof` test passes over null and focused buttons. `nearest` scrolls as little as
    // it can, and not at all when the field is already in view.
    if (isShown && field instanceof HTMLInputElement) field.scrollIntoView({ block: 'nearest' });
  }, [isShown]);
  // Has to stay below the effect: hooks must run in the same order on every render, also when
  // nothing is shown.
  if (!isShown) return null;
  return (
    <div className={styles.problems} role="alert">
      {error ?? (
        <>
          ⚠ Não pode aplicar:
          <ul>
            {frontageCheck?.issues.slice(0, mostIssues).map(({ index, message }) => (
              <li key={index}>{message}</li>
            ))}
          </ul>
        </>
      )}
    </div>
  );
}

/** Into how many lots the tract is cut, and of a grid into how many rows of them. */
export function LotCounts({ panel: { settings, change, outcome } }: { panel: LotPanel }) {
  // Rows exist in `equal` mode only; in the other modes the single stepper counts "Partes".
  const isGrid = settings.mode === 'equal';
  // Lots stand side by side only while the cuts run from north to south.
  const isTurned = Math.abs((outcome.preview.azimuthDeg % 180) - 90) < 45;
  // Azimuths within less than 45° of 90° count as turned. 60 gives 30 and swaps the names; 170
  // gives 80 and does not; exactly 45 does not either. The remainder by 180 makes 270 equal to 90,
  // as a line has no forward direction. Only the names change places: the first stepper still sets
  // `parts` and the second `rows`.
  const [partsName, rowsName] = isTurned ? ['Linhas', 'Colunas'] : ['Colunas', 'Linhas'];
  return (
    <div className={styles.steppers}>
      <Stepper
        noun={isGrid ? partsName : 'Partes'}
        value={settings.parts}
        onChange={(parts) => change(setParts(parts))}
      />
      {isGrid && (
        <Stepper sign="× " noun={rowsName} value={settings.rows} onChange={(rows) => change(setRows(rows))} />
      )}
    </div>
  );
}

interface StepperProps {
  /** Before the noun. */
  sign?: string;
  /** What there are more or fewer of. */
  noun: string;
  /**
   * Controlled by the parent: the stepper keeps no count, so the number moves only when the
   * settings do.
   */
  value: number;
  onChange: (value: number) => void;
}

/**
 * Asks for one more or one less without knowing any limit. The setters hold the range: a step
 * below 2 parts or 1 row, or above 20 of either, comes back as the limit itself.
 */
function Stepper({ sign = '', noun, value, onChange }: StepperProps) {
  return (
    <div className={styles.stepper}>
      <span>{sign + noun}</span>
      <button type="button" aria-label={`Menos ${noun.toLowerCase()}`} onClick={() => onChange(value - 1)}>
        −
      </button>
      <output>{value}</output>
      <button type="button" aria-label={`Mais ${noun.toLowerCase()}`} onClick={() => onChange(value + 1)}>
        +
      </button>
    </div>
  );
}

interface ApplyButtonProps {
  panel: LotPanel;
  onApplied: () => void;
}

/** Puts the lots on the map, after a question when others would leave it. */
export function ApplyButton({ panel, onApplied }: ApplyButtonProps) {
  // Set by a click while there is a loss and cleared by "Manter". Keeping the old subdivision
  // changes nothing else.
  const [isAsking, setAsking] = useState(false);
  const { loss, ground, outcome, lots } = panel;
  // Both routes end here, so whatever has to happen on applying belongs in this function and not
  // in the click handler.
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
  /**
   * What applying would remove. Its `what` picks between two explanations: the subdivision belongs
   * to another tract, or it holds later work on its lots.
   */
  loss: DivisionLoss;
  onKeep: () => void;
  onReplace: () => void;
}

function ReplaceDialog({ loss, onKeep, onReplace }: ReplaceDialogProps) {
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
