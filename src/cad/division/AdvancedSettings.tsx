/*
 * Edits the less common settings of a land division: unit, mode, target per lot, road side, cut
 * direction, fill style and lot colours. Nothing here keeps state of its own: values come from the
 * division object, and an edit goes back as a function from the current settings to the next ones
 * through its change call; the mode alone goes through chooseMode. The mode and the road switch
 * decide which fields are drawn, so one edit can make others appear or go. Choice, Slider and
 * Swatches are plain controls that know nothing of divisions.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { formatDecimal } from '../../core/format';
import { Button } from '../../ui/Button';
import { RangeInput } from '../../ui/RangeInput';
import styles from './DivisionPanel.module.css';
import {
  cycleFrontEdge,
  type DivisionChange,
  setAreaTarget,
  setAzimuth,
  setInput,
  setMinFront,
  setSplit,
  setUnit,
  toggleFront,
  wrapIndex,
} from './divisionSettings';
import type { AlqueireRegion, AreaUnit, DivisionMode, LotFillStyle } from './divisionStore';
import { alqueireUnits, unitSymbols } from './divisionUnits';
import { lotColorPalette } from './lots';
import { NumberInput } from './NumberInput';
import { previewLotColor } from './previewLots';
import { describeScaledAreas } from './scaledAreas';
import type { Division } from './useDivision';

/**
 * Labels in the order in which the buttons stand, since Choice lists the keys as written here. The
 * Record type makes a mode without a label a type error.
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
export function AdvancedSettings({ division }: { division: Division }) {
  // Edits are passed as functions of the current settings, not as finished settings built from
  // this render. The fill style shows the pattern: it spreads the settings it is handed and
  // replaces one field, so the others survive.
  const { settings, change } = division;
  const { mode, inputs } = settings;
  // A single proportion describes the cut only when there are two parts and no further rows; with
  // three parts, or two parts in two rows, the slider is left out.
  const isInTwo = mode === 'equal' && settings.parts === 2 && settings.rows <= 1;
  // The split is stored as a fraction and shown in whole percent: 0.6 reads "60/40", and dragging
  // to 65 stores 65 / 100 = 0.65. The slider stops at 5 and 95, so neither lot can be dragged down
  // to nothing.
  const firstPercent = Math.round(settings.split * 100);
  return (
    <div className={styles.advanced}>
      <UnitSettings division={division} />
      <Choice label="Modo:" options={modes} value={mode} onChange={division.chooseMode} />
      {inputs.length > 0 && <LotInputs division={division} />}
      {mode === 'areafront' && (
        <div className={styles.fields}>
          <NumberInput
            label={`Área/lote (${unitSymbols[settings.unit]})`}
            value={settings.areaTarget}
            isGrouped={settings.unit === 'm2'}
            onChange={(area) => change(setAreaTarget(area))}
          />
          <LeastFront division={division} />
        </div>
      )}
      <RoadSettings division={division} />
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
          text={`Proporção ${firstPercent}/${Math.round((1 - settings.split) * 100)}`}
          name="Proporção entre os dois lotes (move a divisa)"
          value={firstPercent}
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
 * Unit and region go through the same setUnit, each call naming just the part that changes. The
 * region is asked for only with the alqueire, whose size depends on it; hectare and m² need no
 * such choice.
 */
function UnitSettings({ division: { settings, change } }: { division: Division }) {
  return (
    <>
      <Choice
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
    </>
  );
}

/**
 * Shared by two places that exclude each other: beside the target area in the area-and-front mode,
 * and under the road switch in the other modes. An emptied field counts as 0, which the
 * placeholder shows too.
 */
function LeastFront({ division: { settings, change } }: { division: Division }) {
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

/** Which side of the tract is the road that all lots have to reach. */
function RoadSettings({ division }: { division: Division }) {
  // In the area-and-front mode the switch is disabled, so the road can't be turned off or on
  // there, though its side can still be changed. The side is stored as an index that wrapIndex
  // fits to the number of corners; adding 1 makes index 0 read "lado 1". Elsewhere toggleFront is
  // passed uncalled, being itself a change, while cycleFrontEdge(-1) and cycleFrontEdge(1) return
  // one.
  const { settings, change, ring } = division;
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
            <span>via: lado {wrapIndex(frontEdgeIdx, ring.length) + 1}</span>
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
          <LeastFront division={division} />
        </div>
      )}
    </>
  );
}

/**
 * One field for each entry of inputs; what an entry means depends on the mode: a percentage, a
 * target area or a fixed area. The fields are keyed by position, so a field keeps its focus while
 * the number in it changes. Keyed by value, it would be replaced at each keystroke.
 */
function LotInputs({ division: { settings, change, outcome } }: { division: Division }) {
  const { mode, inputs, unit } = settings;
  const symbol = unitSymbols[unit];
  const sum = inputs.reduce((a, b) => a + b, 0);
  // Half a percent of slack lets rounded entries pass: 33.3 three times gives 99.9, which is 0.1
  // off and gets the tick. A sum of 99.4 is 0.6 off and shows the note on scaling instead.
  const isWhole = Math.abs(sum - 100) <= 0.5;
  // Without an outcome the total counts as 0 m². An empty answer leaves the line out.
  const scaled = describeScaledAreas(settings, outcome?.preview.totalM2 ?? 0);
  // Partial because the equal and area-and-front modes have no caption here; a missing one renders
  // as an empty paragraph.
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
  // With nothing picked the index becomes -1, which finds no lot. The same happens when the pick
  // lies past the end, say index 5 after the division went down to four lots; both cases show the
  // hint instead of the swatches.
  const lot = lots[pickedLot ?? -1];
  if (pickedLot === undefined || !lot) {
    return (
      <p className={styles.note}>
        Toque num lote para mudar a cor. Arraste as alças amarelas nas divisas para ajustar as áreas (ao vivo,
        offline).
      </p>
    );
  }
  // Colours are kept by lot index, not on the lot itself. Both the settings and the colour map are
  // copied, so the settings handed in stay untouched and the other lots keep their colours.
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
 * The caller words the spoken name, because the same palette serves lots of the preview and lots
 * already applied.
 */
interface SwatchesProps {
  current: string;
  nameOf: (color: string) => string;
  onChoose: (color: string) => void;
}

/**
 * The pressed swatch is found by comparing strings exactly, so a current colour outside the
 * palette, or the same one spelled differently, leaves them all unpressed. The choice is only
 * reported; the mark moves when the caller passes the new current colour.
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
 * Value is inferred from the options, so onChange receives one of their keys and not just any
 * string.
 */
interface ChoiceProps<Value extends string> {
  label: string;
  options: Record<Value, string>;
  value: Value;
  onChange: (value: Value) => void;
}

/**
 * Holds no state: the pressed button follows value, and a click merely reports the key.
 * Object.keys is typed as string[], hence the cast back to Value. Pressing the button that is
 * already pressed reports its key again.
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
 * The text is what the eye sees, with the current value in it; the name is what a screen reader
 * says for the control.
 */
interface SliderProps {
  text: string;
  name: string;
  value: number;
  range: readonly [least: number, most: number];
  onChange: (value: number) => void;
}

/**
 * The value is expected in the unit of the range: the caller turns a fraction into percent before
 * and back after. For the azimuth the range ends at 179, since a line at 180° runs the same way as
 * one at 0°.
 */
function Slider({ text, name, value, range: [min, max], onChange }: SliderProps) {
  return (
    <div className={styles.slider}>
      <span>{text}</span>
      <RangeInput aria-label={name} min={min} max={max} value={value} onChange={onChange} />
    </div>
  );
}
