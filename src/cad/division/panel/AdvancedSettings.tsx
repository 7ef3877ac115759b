/*
 * Renders the panel's less used controls: unit, mode, an input for each lot, road, cut direction,
 * proportion, fill and lot colour. No component here keeps state of its own. Values are read from
 * the `panel` prop, and an edit goes back as a setter's result handed to `panel.change`, except
 * the mode, which goes through `panel.chooseMode`, and the end of colouring, which calls
 * `panel.pickLot`. The current settings decide which controls appear, so one edit can bring in or
 * remove others. Notes about typed areas come from comparing the settings with the total in
 * `outcome.preview`.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { formatDecimal } from '../../../core/format/format';
import { Button } from '../../../ui/Button';
import { Choice } from '../../../ui/fields/Choice';
import { RangeInput } from '../../../ui/fields/RangeInput';
import type { AreaUnit, DivisionMode, LotFillStyle } from '../divisionRecords';
import { alqueireUnits, describeScaledAreas, unitSymbols } from '../divisionUnits';
import { previewLotColor } from '../lots';
import styles from './DivisionPanel.module.css';
import {
  cycleFrontEdge,
  paintLot,
  setAreaTarget,
  setAzimuth,
  setFillStyle,
  setInput,
  setMinFront,
  setSplit,
  setUnit,
  splitPercents,
  toggleFront,
} from './divisionSettings';
import { LotSwatches } from './LotSwatches';
import { NumberInput } from './NumberInput';
import type { LotPanel } from './useLotPanel';

/**
 * Typed as a full Record, so a mode added to `DivisionMode` does not compile until it has a label
 * here. The same holds for the two tables below.
 */
const modes: Record<DivisionMode, string> = {
  equal: 'Iguais',
  percent: '%',
  custom: 'Áreas',
  fixed: 'Fixa',
  areafront: 'Área+frente',
};
const units: Record<AreaUnit, string> = { alqueire: 'Alqueire', hectare: 'Hectare', m2: 'm²' };
const fillStyles: Record<LotFillStyle, string> = { hatch: 'Hachura', solid: 'Sólido', outline: 'Contorno' };

/** What few need: other units, other ways to cut, the road, colours. */
export function AdvancedSettings({ panel }: { panel: LotPanel }) {
  const { settings, change } = panel;
  const { mode, inputs } = settings;
  // The proportion matters only for two equal-mode lots in a single row. With two rows the share
  // no longer decides the areas, so the slider would move nothing.
  const isInTwo = mode === 'equal' && settings.parts === 2 && settings.rows <= 1;
  // The share is kept as a fraction and shown in whole percent: 0.3 gives 30 and the text "30/70".
  // Rounding also removes floating-point residue, since 0.29 * 100 comes out just below 29. The
  // slider divides by 100 on the way back.
  const firstPercent = Math.round(settings.split * 100);
  return (
    <div className={styles.advanced}>
      <UnitSettings panel={panel} />
      <Choice
        className={styles.choice}
        label="Modo:"
        options={modes}
        value={mode}
        onChange={panel.chooseMode}
      />
      {inputs.length > 0 && <LotInputs panel={panel} />}
      {mode === 'areafront' && (
        <div className={styles.fields}>
          <NumberInput
            label={`Área/lote (${unitSymbols[settings.unit]})`}
            value={settings.areaTarget}
            isGrouped={settings.unit === 'm2'}
            onChange={(area) => change(setAreaTarget(area))}
          />
          <LeastFront panel={panel} />
        </div>
      )}
      <RoadSettings panel={panel} />
      {!settings.frontEnabled && (
        <Slider
          text={`Azimute ${settings.az}°`}
          name="Azimute das linhas de corte"
          value={settings.az}
          range={[0, 179]}
          onChange={(az) => change(setAzimuth(az))}
        />
      )}
      {isInTwo && (
        <Slider
          text={`Proporção ${firstPercent}/${100 - firstPercent}`}
          name="Proporção entre os dois lotes (move a divisa)"
          value={firstPercent}
          range={splitPercents}
          onChange={(percent) => change(setSplit(percent / 100))}
        />
      )}
      <Choice
        className={styles.choice}
        label="Preenchimento"
        options={fillStyles}
        value={settings.fillStyle}
        onChange={(fillStyle) => change(setFillStyle(fillStyle))}
      />
      <LotColors panel={panel} />
    </div>
  );
}

/**
 * `text` is the visible caption, which can carry the current value. `name` is the accessible name,
 * which says what the slider does.
 */
interface SliderProps {
  text: string;
  name: string;
  value: number;
  /**
   * Lower bound first; `Slider` unpacks the pair by position. The azimuth stops at 179 because a
   * cutting line at 180° has the same direction as one at 0°.
   */
  range: readonly [least: number, most: number];
  onChange: (value: number) => void;
}

function Slider({ text, name, value, range: [min, max], onChange }: SliderProps) {
  return (
    <div className={styles.slider}>
      <span>{text}</span>
      <RangeInput aria-label={name} min={min} max={max} value={value} onChange={onChange} />
    </div>
  );
}

/**
 * The region is asked for only with the alqueire, whose size differs between regions. Unit and
 * region both go through `setUnit`, each as a partial change that names just its own field.
 */
function UnitSettings({ panel: { settings, change } }: { panel: LotPanel }) {
  return (
    <>
      <Choice
        className={styles.choice}
        label="Unidade:"
        options={units}
        value={settings.unit}
        onChange={(unit) => change(setUnit({ unit }))}
      />
      {settings.unit === 'alqueire' && (
        <label className={styles.region}>
          Região do alqueire
          <select
            value={settings.regionId}
            onChange={({ target }) => {
              // The select hands back a plain string. Looking it up yields an id of the type that
              // `setUnit` takes, and a value that is not in the list changes nothing.
              const region = alqueireUnits.find(({ id }) => id === target.value);
              if (region) change(setUnit({ regionId: region.id }));
            }}
          >
            {alqueireUnits.map(({ id, label }) => (
              <option key={id} value={id}>
                {label}
              </option>
            ))}
          </select>
        </label>
      )}
    </>
  );
}

/** The colour of the lot whose label was tapped. */
function LotColors({ panel: { lots, pickedLot, change, pickLot } }: { panel: LotPanel }) {
  // `pickedLot` is an index, so it is compared with undefined: 0 is the first lot and must count
  // as picked. If the division now has fewer lots than the index needs, the lookup gives undefined
  // and the hint is shown instead.
  const lot = pickedLot === undefined ? undefined : lots[pickedLot];
  if (pickedLot === undefined || !lot) {
    return (
      <p className={styles.note}>
        Toque num lote para mudar a cor. Arraste as alças amarelas nas divisas para ajustar as áreas (ao vivo,
        offline).
      </p>
    );
  }
  // Choosing a colour leaves the lot picked, so several can be tried in turn. The button calls
  // `pickLot` without an index, which ends the picking.
  return (
    <div className={styles.colors}>
      <span>Cor: {lot.name}</span>
      <LotSwatches
        current={lot.color}
        nameOf={(color) => `Pintar lote de ${color}`}
        onChoose={(color) => change(paintLot(pickedLot, color))}
      />
      <Button onClick={() => pickLot()}>ok</Button>
    </div>
  );
}

/** Which side of the tract is the road that all lots have to reach. */
export function RoadSettings({ panel }: { panel: LotPanel }) {
  // `toggleFront` is itself a change function and is passed uncalled, while `cycleFrontEdge` first
  // takes a step of -1 or 1 and returns one.
  const { settings, change, ring } = panel;
  // In `areafront` mode the road switch is disabled, so the road cannot be turned off from here.
  // The edge index counts from 0 and is wrapped by the number of corners before 1 is added: on a
  // ring of four, index 3 reads "lado 4" and index 5 reads "lado 2".
  const { mode, frontEnabled, frontEdgeIdx } = settings;
  return (
    <>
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
            <span>via: lado {(frontEdgeIdx % ring.length) + 1}</span>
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
      {frontEnabled && mode !== 'areafront' && (
        <div className={styles.fields}>
          <LeastFront panel={panel} />
        </div>
      )}
    </>
  );
}

/**
 * Used beside the area field in `areafront` mode and under the road switch in the other modes. The
 * two conditions exclude each other, so the field appears once. A minimum of 0 is shown as an
 * empty field, and emptying the field sets it back to 0.
 */
export function LeastFront({ panel: { settings, change } }: { panel: LotPanel }) {
  return (
    <NumberInput
      label="Frente mín (m)"
      value={settings.minFront}
      emptyValue={0}
      placeholder="0"
      onChange={(metres) => change(setMinFront(metres))}
    />
  );
}

/** A field a lot, for its share or its area. */
export function LotInputs({ panel: { settings, change, outcome } }: { panel: LotPanel }) {
  const { mode, inputs, unit } = settings;
  const symbol = unitSymbols[unit];
  // Text for the case that typed areas will not be what the lots get, or undefined when there is
  // nothing to say, in which case no paragraph is rendered.
  const scaled = describeScaledAreas(settings, outcome.preview.totalM2);
  // Partial, because `equal` and `areafront` have no caption here. In `fixed` mode 0 means "share
  // the rest equally", which is why the fields below show 0 as empty with the placeholder "rest.".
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
      {mode === 'percent' && <PercentSum percents={inputs} />}
      {scaled && <p className={styles.scaled}>{scaled}</p>}
    </>
  );
}

/** Percentages that were rounded may miss the whole by as much. */
const roundingPercent = 0.5;

function PercentSum({ percents }: { percents: readonly number[] }) {
  // Three fields of 33.3 add up to 99.9, which is 0.1 off and still counts as whole. A sum of 98
  // is 2 off and brings up the note that the shares will be normalised.
  const sum = percents.reduce((a, b) => a + b, 0);
  const isWhole = Math.abs(sum - 100) <= roundingPercent;
  return (
    <p className={isWhole ? styles.fine : styles.scaled}>
      Soma: {formatDecimal(sum, 1)}% {isWhole ? '✓' : '(será normalizado para 100%)'}
    </p>
  );
}
