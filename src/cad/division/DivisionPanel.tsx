/*
 * Lets the user set up a division and see at once what it gives: summary, steppers, advanced
 * settings, problems, and the ways to export or apply it. The division object holds the settings
 * and the outcome computed from them; controls send changes to it, and the panel is drawn again
 * from the new outcome. Local state covers just what belongs to the screen: the open section, a
 * refusal text and the pending question. Without an outcome nothing is shown. Applying passes
 * through a question when earlier work would be lost, and onApplied follows it.
 */
import {
  ChevronDown,
  ChevronLeft,
  ChevronRight,
  ChevronUp,
  Download,
  FolderOpen,
  Scissors,
} from 'lucide-react';
import { type ReactNode, useLayoutEffect, useState } from 'react';
import { countOf, formatDecimal } from '../../core/format';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { RangeInput } from '../../ui/RangeInput';
import { countLots } from './appliedLots';
import styles from './DivisionPanel.module.css';
import {
  cycleFrontEdge,
  type DivisionChange,
  setAreaTarget,
  setAzimuth,
  setInput,
  setMinFront,
  setParts,
  setRows,
  setSplit,
  setUnit,
  toggleFront,
  wrapIndex,
} from './divisionSettings';
import type { AlqueireRegion, AreaUnit, DivisionMode, LotFillStyle } from './divisionStore';
import { alqueireUnits, formatSecondArea, formatUnitArea, unitSymbols } from './divisionUnits';
import { describeLotsInParts, lotColorPalette, type NamedLot } from './lots';
import { NumberInput } from './NumberInput';
import {
  type DivisionOutcome,
  describeScaledAreas,
  frontEdgeOf,
  isApplicable,
  previewLotColor,
} from './recomputeDivision';
import type { FrontLine } from './roadLots';
import type { Division } from './useDivision';

/**
 * Opening the lots as projects is optional: without onOpenLots that button stays disabled.
 */
interface DivisionPanelProps {
  division: Division;
  /** Makes a project of each lot. Answers why it could not. */
  onOpenLots?: (lots: readonly NamedLot[], road: FrontLine | undefined) => string | undefined;
  /**
   * Called right after the division was applied, whether directly or through the question.
   */
  onApplied: () => void;
}

/**
 * The order here is the order of the buttons. A new DivisionMode does not compile until it has a
 * caption.
 */
const modes: Record<DivisionMode, string> = {
  equal: 'Iguais',
  percent: '%',
  custom: 'Áreas',
  fixed: 'Fixa',
  areafront: 'Área+frente',
};
/**
 * Captions for the buttons; the short symbols beside numbers come from unitSymbols instead.
 */
const units: Record<AreaUnit, string> = { alqueire: 'Alqueire', hectare: 'Hectare', m2: 'm²' };
const fillStyles: Record<LotFillStyle, string> = { hatch: 'Hachura', solid: 'Sólido', outline: 'Contorno' };

/** Settings of the division under the lots that they give. */
export function DivisionPanel({ division, onOpenLots, onApplied }: DivisionPanelProps) {
  // These hooks, and the back gesture below, stand before the early return because React needs
  // them called in the same order at each render.
  const [isAdvanced, setAdvanced] = useState(false);
  const [refusal, setRefusal] = useState<string>();
  const [isAsking, setAsking] = useState(false);
  const { settings, outcome, lots, loses, change, ring, source } = division;
  // Back leaves the division while the panel is shown. Without an outcome no action is registered,
  // so the gesture is not taken for a panel that isn't there.
  useBackGesture(outcome && division.exit);
  if (!outcome) return null;
  const { preview, error, frontageCheck } = outcome;
  const { parcels, totalM2 } = preview;
  // Shown only while the division can be applied; otherwise the problems box has the word.
  const warning = describeLotsInParts(lots);
  const canApply = isApplicable(outcome);
  // Only equal parts can have rows as well. The other modes cut in one direction, so a single
  // stepper labelled "Partes" is enough, and along a road in the area-and-front mode there is
  // none.
  const isGrid = settings.mode === 'equal';
  // Lots stand side by side only while the cuts run from north to south.
  const isTurned = Math.abs((preview.azimuthDeg % 180) - 90) < 45;
  // The names follow what is seen on the map. At azimuth 0 the distance to 90 is 90, so the parts
  // are columns; at 80 it is 10, so they are rows. At exactly 45 or 135 the distance is 45, which
  // is not below the limit, and the parts remain columns.
  const [partsName, rowsName] = isTurned ? ['Linhas', 'Colunas'] : ['Colunas', 'Linhas'];
  // Shared by the button and the question. The button opens the question when loses names a reason
  // and otherwise comes straight here. Elsewhere on the panel a lot index is compared with
  // undefined, since the first lot has index 0 and would fail a plain truth test.
  const apply = () => {
    division.apply();
    onApplied();
  };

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
        <Button onClick={division.exit}>Sair</Button>
      </header>
      <div className={styles.scroll}>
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
        {/* Along a road the lots' area says how many there are. */}
        {settings.mode !== 'areafront' && (
          <div className={styles.steppers}>
            <Stepper
              label={isGrid ? partsName : 'Partes'}
              names={namesOfSteps(isGrid ? partsName : 'Partes')}
              value={settings.parts}
              onChange={(parts) => change(setParts(parts))}
            />
            {isGrid && (
              <Stepper
                label={`× ${rowsName}`}
                names={namesOfSteps(rowsName)}
                value={settings.rows}
                onChange={(rows) => change(setRows(rows))}
              />
            )}
          </div>
        )}
        <button
          type="button"
          className={styles.more}
          aria-expanded={isAdvanced}
          onClick={() => setAdvanced(!isAdvanced)}
        >
          {isAdvanced ? 'Menos' : 'Avançado'}
          {isAdvanced ? <ChevronUp size={18} aria-hidden /> : <ChevronDown size={18} aria-hidden />}
        </button>
        {isAdvanced && <AdvancedSettings division={division} />}
        {settings.frontEnabled && !error && frontageCheck?.ok && (
          <p className={styles.fine}>✓ Todos os lotes têm frente para a via.</p>
        )}
        <div className={styles.pair}>
          <Button
            aria-label="Abrir no fluxo de documentos (opcional): cria os projetos e abre a tela de parcelas"
            icon={<FolderOpen size={18} aria-hidden />}
            disabled={!onOpenLots || !canApply || source?.lotIndex !== undefined}
            onClick={() => setRefusal(onOpenLots?.(lots, frontEdgeOf(ring, settings)))}
          >
            Abrir no fluxo
          </Button>
          <Button
            aria-label="Baixar as parcelas em KML"
            icon={<Download size={18} aria-hidden />}
            disabled={parcels.length < 2}
            onClick={() => void division.downloadKml()}
          >
            KML
          </Button>
        </div>
        <p className={styles.note}>
          <b>Aplicar</b> grava os lotes no projeto — ficam no mapa e você usa as outras ferramentas. "
          <b>Abrir no fluxo</b>" (opcional) gera os documentos; "<b>KML</b>" baixa as parcelas.
        </p>
      </div>
      <Problems outcome={outcome} />
      {warning && canApply && (
        <p className={styles.scaled} role="status">
          {warning}
        </p>
      )}
      {refusal && (
        <p className={styles.problems} role="alert">
          {refusal}
        </p>
      )}
      <Button
        variant="primary"
        aria-label="Aplicar a subdivisão ao projeto (fica no mapa como camada editável)"
        disabled={!canApply}
        onClick={() => (loses ? setAsking(true) : apply())}
      >
        {source?.lotIndex === undefined
          ? `✓ Aplicar — ${countOf(parcels.length, 'lote')} ao projeto`
          : `✓ Aplicar — substituir lote por ${parcels.length}`}
      </Button>
      {loses && isAsking && (
        <ReplaceDialog division={division} onKeep={() => setAsking(false)} onReplace={apply} />
      )}
    </section>
  );
}

/**
 * Spoken names for the minus and plus buttons, in that order: "Colunas" gives "Menos colunas" and
 * "Mais colunas".
 */
const namesOfSteps = (noun: string) => [`Menos ${noun.toLowerCase()}`, `Mais ${noun.toLowerCase()}`] as const;

/**
 * The dialog decides nothing itself: both answers are callbacks of the panel, which owns the flag
 * that shows it.
 */
interface ReplaceDialogProps {
  division: Division;
  onKeep: () => void;
  onReplace: () => void;
}

/**
 * The text depends on the reason: another tract's division leaving the map, or lots that were
 * divided again or marked as remainder. The space in braces is needed, as JSX would otherwise join
 * the two sentences.
 */
function ReplaceDialog({ division: { layer, loses }, onKeep, onReplace }: ReplaceDialogProps) {
  // The count describes the layer that would be lost, not the preview; without a layer it is left
  // blank.
  const count = layer ? countOf(countLots(layer), 'lote') : '';
  return (
    <Dialog
      title="Substituir a subdivisão aplicada?"
      onClose={onKeep}
      actions={
        <>
          <Button onClick={onKeep}>Manter</Button>
          <Button variant="danger" onClick={onReplace}>
            Substituir
          </Button>
        </>
      }
    >
      <p>
        {loses === 'other-tract'
          ? `O mapa guarda uma subdivisão por vez: a da outra área (${count}) sai dele.`
          : `A subdivisão aplicada (${count}) tem lotes subdivididos de novo ou marcados como remanescente. A nova divisão da gleba inteira apaga esse trabalho.`}{' '}
        Os projetos já criados a partir desses lotes são mantidos.
      </p>
    </Dialog>
  );
}

/**
 * Takes ready text. The average tile divides by at least 1, so a preview without lots shows the
 * total and not a division by zero; 100000 m² in 4 lots gives 25000 m² each.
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

/**
 * The names are what a screen reader says, as a bare minus or plus would not tell what is being
 * counted.
 */
interface StepperProps {
  label: string;
  names: readonly [less: string, more: string];
  value: number;
  onChange: (value: number) => void;
}

/**
 * Hands on the neighbouring number without checking limits: at 1 the minus button reports 0. The
 * number shown is the value passed in, so it moves only if the change was taken up.
 */
function Stepper({ label, names: [less, more], value, onChange }: StepperProps) {
  return (
    <div className={styles.stepper}>
      <span>{label}</span>
      <button type="button" aria-label={less} onClick={() => onChange(value - 1)}>
        −
      </button>
      <output>{value}</output>
      <button type="button" aria-label={more} onClick={() => onChange(value + 1)}>
        +
      </button>
    </div>
  );
}

/**
 * Keeps the box short when many lots miss the road; from a fifth issue on, they are not listed.
 */
const mostIssues = 4;

/**
 * A general error takes the place of the list of frontage issues, so the two are never shown
 * together.
 */
function Problems({ outcome: { error, frontageCheck } }: { outcome: DivisionOutcome }) {
  // Compared with false on purpose: without a frontage check the value is undefined, which is no
  // problem to report.
  const isShown = error !== undefined || frontageCheck?.ok === false;
  useLayoutEffect(() => {
    // The box takes room from the fields above it, so the one that is typed in has to come back into view.
    const field = document.activeElement;
    // Runs after the layout changed but before it is painted, so the field does not visibly jump.
    // "nearest" scrolls no further than needed, and not at all if the field is in view. As isShown
    // is the sole dependency, a change of message in an open box does not scroll again.
    if (isShown && field instanceof HTMLInputElement) field.scrollIntoView({ block: 'nearest' });
  }, [isShown]);
  // Follows the effect because hooks may not be skipped, even when there is nothing to show.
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

/**
 * The mode and the road switch decide what is drawn. The azimuth can be set only while no road
 * side is in use, and the proportion only for two equal-mode parts in a single row. Each edit is a
 * function of the current settings, so changing the fill style, for one, copies the rest
 * unchanged.
 */
function AdvancedSettings({ division }: { division: Division }) {
  const { settings, change, ring } = division;
  const { mode, unit, inputs, frontEnabled, minFront } = settings;
  const symbol = unitSymbols[unit];
  // Built once and placed in one of two spots: next to the target area in the area-and-front mode,
  // or below the road switch in other modes when it is on. The conditions exclude each other, so
  // the field never appears twice.
  const minFrontField = (
    <NumberInput
      label="Frente mín (m)"
      value={minFront}
      emptyValue={0}
      placeholder="0"
      onChange={(metres) => change(setMinFront(metres))}
    />
  );
  return (
    <div className={styles.advanced}>
      <Choice
        label="Unidade:"
        options={units}
        value={unit}
        onChange={(next) => change(setUnit({ unit: next }))}
      />
      {unit === 'alqueire' && (
        <label className={styles.region}>
          Região do alqueire
          <select
            value={settings.regionId}
            onChange={({ target }) => change(setUnit({ regionId: target.value as AlqueireRegion }))}
          >
            {alqueireUnits.map(({ id, label }) => (
              <option key={id} value={id}>
                {label}
              </option>
            ))}
          </select>
        </label>
      )}
      <Choice label="Modo:" options={modes} value={mode} onChange={division.chooseMode} />
      {inputs.length > 0 && <LotInputs division={division} />}
      {mode === 'areafront' && (
        <div className={styles.fields}>
          <NumberInput
            label={`Área/lote (${symbol})`}
            value={settings.areaTarget}
            isGrouped={unit === 'm2'}
            onChange={(area) => change(setAreaTarget(area))}
          />
          {minFrontField}
        </div>
      )}
      <div className={styles.front}>
        <button
          type="button"
          className={styles.switch}
          aria-pressed={frontEnabled}
          disabled={mode === 'areafront'}
          onClick={() => change(toggleFront)}
        >
          Frente p/ via
        </button>
        {frontEnabled && (
          <>
            <button
              type="button"
              aria-label="Aresta anterior da via"
              onClick={() => change(cycleFrontEdge(-1))}
            >
              <ChevronLeft size={18} aria-hidden />
            </button>
            <span>via: lado {wrapIndex(settings.frontEdgeIdx, ring.length) + 1}</span>
            <button
              type="button"
              aria-label="Próxima aresta da via"
              onClick={() => change(cycleFrontEdge(1))}
            >
              <ChevronRight size={18} aria-hidden />
            </button>
          </>
        )}
      </div>
      {frontEnabled && mode !== 'areafront' && <div className={styles.fields}>{minFrontField}</div>}
      {!frontEnabled && (
        <Slider
          text={`Azimute ${settings.az}°`}
          name="Azimute das linhas de corte"
          value={settings.az}
          range={[0, 179]}
          onChange={(az) => change(setAzimuth(az))}
        />
      )}
      {mode === 'equal' && settings.parts === 2 && settings.rows <= 1 && (
        <Slider
          text={`Proporção ${Math.round(settings.split * 100)}/${Math.round((1 - settings.split) * 100)}`}
          name="Proporção entre os dois lotes (move a divisa)"
          value={Math.round(settings.split * 100)}
          range={[5, 95]}
          onChange={(percent) => change(setSplit(percent / 100))}
        />
      )}
      <Choice
        label="Preenchimento"
        options={fillStyles}
        value={settings.fillStyle}
        onChange={(fillStyle) => change((current) => ({ ...current, fillStyle }))}
      />
      <LotColors division={division} />
    </div>
  );
}

/**
 * Drawn only when there are inputs. Position links everything: entry 0 is labelled L1, takes the
 * preview colour of lot 0 and is written back by setInput(0, …). The position is the key as well,
 * so typing does not replace the field and lose the focus.
 */
function LotInputs({ division: { settings, change, outcome } }: { division: Division }) {
  const { mode, inputs, unit } = settings;
  const symbol = unitSymbols[unit];
  // Has a meaning only for percentages; in the area modes it is not shown.
  const sum = inputs.reduce((a, b) => a + b, 0);
  // Entries of 40, 40 and 20.5 make 100.5, which is just within the limit and gets the tick; 101
  // does not, and the user is told that the shares will be scaled.
  const isWhole = Math.abs(sum - 100) <= 0.5;
  // The total is in m², whatever unit is chosen, and is taken as 0 while there is no outcome. No
  // text means no line below the fields.
  const scaled = describeScaledAreas(settings, outcome?.preview.totalM2 ?? 0);
  // Covers the three modes that are worded here; for another one the lookup gives undefined and
  // the caption stays empty.
  const captions: Partial<Record<DivisionMode, string>> = {
    percent: 'Percentual por lote (%)',
    custom: `Área-alvo por lote (${symbol})`,
    fixed: `Área fixa por lote (${symbol}) — vazio = restante igual`,
  };
  return (
    <>
      <p className={styles.caption}>{captions[mode]}</p>
      <div className={styles.fields}>
        {inputs.map((value, i) => (
          <NumberInput
            key={i}
            label={`L${i + 1}`}
            value={value}
            style={{ color: previewLotColor(i, settings) }}
            isGrouped={unit === 'm2' && mode !== 'percent'}
            emptyValue={mode === 'fixed' ? 0 : undefined}
            placeholder={mode === 'fixed' ? 'rest.' : undefined}
            onChange={(next) => change(setInput(i, next))}
          />
        ))}
      </div>
      {mode === 'percent' && (
        <p className={isWhole ? styles.fine : styles.scaled}>
          Soma: {formatDecimal(sum, 1)}% {isWhole ? '✓' : '(será normalizado para 100%)'}
        </p>
      )}
      {scaled && <p className={styles.scaled}>{scaled}</p>}
    </>
  );
}

/** The colour of the lot whose label was tapped. */
function LotColors({ division: { lots, pickedLot, change, pickLot } }: { division: Division }) {
  // Index -1 stands for no pick and finds nothing. A pick beyond the last lot finds nothing
  // either, so after a reduction in lots the hint comes back instead of a failure on lot.name.
  const lot = lots[pickedLot ?? -1];
  if (pickedLot === undefined || !lot) {
    return (
      <p className={styles.note}>
        Toque num lote para mudar a cor. Arraste as alças amarelas nas divisas para ajustar as áreas (ao vivo,
        offline).
      </p>
    );
  }
  // Returns a change rather than making one. It writes the colour under the index of the picked
  // lot, in copies of the settings and of the colour map, so painting lot 2 leaves an earlier
  // colour of lot 0 in place.
  const paint = (color: string): DivisionChange => {
    return (current) => ({ ...current, colors: { ...current.colors, [pickedLot]: color } });
  };
  return (
    <div className={styles.colors}>
      <span>Cor: {lot.name}</span>
      <Swatches
        current={lot.color}
        nameOf={(color) => `Pintar lote de ${color}`}
        onChoose={(color) => change(paint(color))}
      />
      <Button onClick={() => pickLot()}>ok</Button>
    </div>
  );
}

/**
 * nameOf gets the colour string and makes the spoken name, which a button showing nothing but a
 * background needs.
 */
interface SwatchesProps {
  current: string;
  nameOf: (color: string) => string;
  onChoose: (color: string) => void;
}

/**
 * Offers the fixed palette. A lot whose colour is not in it, letter for letter, shows no swatch as
 * pressed, yet can still be given one.
 */
export function Swatches({ current, nameOf, onChoose }: SwatchesProps) {
  return (
    <div className={styles.swatches}>
      {lotColorPalette.map((color) => (
        <button
          key={color}
          type="button"
          aria-label={nameOf(color)}
          aria-pressed={color === current}
          style={{ background: color }}
          onClick={() => onChoose(color)}
        />
      ))}
    </div>
  );
}

/**
 * The type parameter ties the three together: value and the reported key are both keys of options.
 */
interface ChoiceProps<Value extends string> {
  label: string;
  options: Record<Value, string>;
  value: Value;
  onChange: (value: Value) => void;
}

/**
 * The caller owns the selection; a click reports a key and changes nothing by itself. The cast is
 * needed because Object.keys forgets the key type.
 */
function Choice<Value extends string>({ label, options, value, onChange }: ChoiceProps<Value>) {
  return (
    <fieldset className={styles.choice}>
      <legend>{label}</legend>
      {(Object.keys(options) as Value[]).map((option) => (
        <button key={option} type="button" aria-pressed={option === value} onClick={() => onChange(option)}>
          {options[option]}
        </button>
      ))}
    </fieldset>
  );
}

/**
 * The range is a pair, lowest first; swapped ends would reach the input as min and max unchecked.
 */
interface SliderProps {
  text: string;
  name: string;
  value: number;
  range: readonly [least: number, most: number];
  onChange: (value: number) => void;
}

/**
 * The visible text is composed by the caller and includes the value, as in "Proporção 70/30" for a
 * split of 0.7. The input itself works on the whole number 70 and reports whole percent, which the
 * caller divides by 100.
 */
function Slider({ text, name, value, range: [min, max], onChange }: SliderProps) {
  return (
    <div className={styles.slider}>
      <span>{text}</span>
      <RangeInput aria-label={name} min={min} max={max} value={value} onChange={onChange} />
    </div>
  );
}
