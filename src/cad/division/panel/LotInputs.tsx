/*
 * Renders one number field for each entry of `settings.inputs`, with a caption and notes that
 * depend on the mode. An edit is sent as `setInput(i, next)` to `panel.change`, and the new values
 * come back through the props. The position in the list is the lot's identity here: it gives the
 * key, the label and the preview colour.
 */
import { formatDecimal } from '../../../core/format';
import type { DivisionMode } from '../divisionRecords';
import { describeScaledAreas, unitSymbols } from '../divisionUnits';
import { previewLotColor } from '../lots';
import styles from './DivisionPanel.module.css';
import { setInput } from './divisionSettings';
import { NumberInput } from './NumberInput';
import type { LotPanel } from './useLotPanel';

/** A field a lot, for its share or its area. */
export function LotInputs({ panel: { settings, change, outcome } }: { panel: LotPanel }) {
  const { mode, inputs, unit } = settings;
  const symbol = unitSymbols[unit];
  const scaled = describeScaledAreas(settings, outcome.preview.totalM2);
  // Modes without an entry get no caption text. The unit symbol appears in the two area captions,
  // as a percentage has no unit to choose.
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
  const sum = percents.reduce((a, b) => a + b, 0);
  // The tolerance is inclusive: 99.5 and 100.5 still get the tick, 99.4 gets the note about
  // normalising.
  const isWhole = Math.abs(sum - 100) <= roundingPercent;
  return (
    <p className={isWhole ? styles.fine : styles.scaled}>
      Soma: {formatDecimal(sum, 1)}% {isWhole ? '✓' : '(será normalizado para 100%)'}
    </p>
  );
}
