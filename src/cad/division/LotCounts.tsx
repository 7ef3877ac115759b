import styles from './DivisionPanel.module.css';
import { setParts, setRows } from './divisionSettings';
import type { DivisionOutcome } from './recomputeDivision';
import type { Division } from './useDivision';

/** Into how many lots the tract is cut, and of a grid into how many rows of them. */
export function LotCounts({ division, outcome }: { division: Division; outcome: DivisionOutcome }) {
  const { settings, change } = division;
  const isGrid = settings.mode === 'equal';
  // Lots stand side by side only while the cuts run from north to south.
  const isTurned = Math.abs((outcome.preview.azimuthDeg % 180) - 90) < 45;
  const [partsName, rowsName] = isTurned ? ['Linhas', 'Colunas'] : ['Colunas', 'Linhas'];
  return (
    <div className={styles.steppers}>
      <Stepper
        label={isGrid ? partsName : 'Partes'}
        noun={isGrid ? partsName : 'Partes'}
        value={settings.parts}
        onChange={(parts) => change(setParts(parts))}
      />
      {isGrid && (
        <Stepper
          label={`× ${rowsName}`}
          noun={rowsName}
          value={settings.rows}
          onChange={(rows) => change(setRows(rows))}
        />
      )}
    </div>
  );
}

interface StepperProps {
  label: string;
  /** What there are more or fewer of. */
  noun: string;
  value: number;
  onChange: (value: number) => void;
}

function Stepper({ label, noun, value, onChange }: StepperProps) {
  return (
    <div className={styles.stepper}>
      <span>{label}</span>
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
