import styles from './DivisionPanel.module.css';
import { setParts, setRows } from './divisionSettings';
import type { LotPanel } from './useLotPanel';

/** Into how many lots the tract is cut, and of a grid into how many rows of them. */
export function LotCounts({ panel: { settings, change, outcome } }: { panel: LotPanel }) {
  const isGrid = settings.mode === 'equal';
  // Lots stand side by side only while the cuts run from north to south.
  const isTurned = Math.abs((outcome.preview.azimuthDeg % 180) - 90) < 45;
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
  value: number;
  onChange: (value: number) => void;
}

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
