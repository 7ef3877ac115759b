import { type CSSProperties, useId, useMemo, useState } from 'react';
import type { MemorialModel } from '../core/records';
import { Icon } from '../ui/icons';
import {
  describeValidation,
  type ValidationCheck,
  type ValidationStatus,
  validatePerimeter,
} from './perimeterValidation';
import styles from './ValidationPanel.module.css';

const validationStatusStyles: Record<ValidationStatus, Record<`--${string}`, string>> = {
  ok: {
    '--wash': 'rgba(16,185,129,0.14)',
    '--edge': 'rgba(16,185,129,0.38)',
    '--ink': '#a7f3d0',
    '--mark': '#34d399',
  },
  warn: {
    '--wash': 'rgba(245,158,11,0.14)',
    '--edge': 'rgba(245,158,11,0.40)',
    '--ink': '#fde68a',
    '--mark': '#fbbf24',
  },
  error: {
    '--wash': 'rgba(239,68,68,0.15)',
    '--edge': 'rgba(239,68,68,0.42)',
    '--ink': '#fecaca',
    '--mark': '#f87171',
  },
};

/** What SIGEF would say of the perimeter's geometry. Folded while nothing is wrong: the plan below is in sight. */
export function ValidationPanel({ polygon }: { polygon: MemorialModel }) {
  const validation = useMemo(() => validatePerimeter(polygon), [polygon]);
  const { checks, overall } = validation;
  const [isOpen, setOpen] = useState(overall === 'error');
  const listId = useId();
  return (
    <section className={styles.panel} style={validationStatusStyles[overall] as CSSProperties}>
      <button type="button" aria-expanded={isOpen} aria-controls={listId} onClick={() => setOpen(!isOpen)}>
        <span className={styles.mark}>
          <Icon name={overall === 'ok' ? 'check-circle' : 'shield-search'} />
        </span>
        <span className={styles.headline}>
          <span>Validação INCRA/SIGEF</span>
          <strong>{describeValidation(validation)}</strong>
        </span>
        <span className={styles.chevron}>
          <Icon name="chevron-left" size={20} />
        </span>
      </button>
      <ul id={listId} hidden={!isOpen}>
        {checks.map((check) => (
          <ValidationCheckRow key={check.id} check={check} />
        ))}
      </ul>
    </section>
  );
}

function ValidationCheckRow({ check: { status, label, detail } }: { check: ValidationCheck }) {
  return (
    <li
      className={status === 'ok' ? styles.passed : ''}
      style={validationStatusStyles[status] as CSSProperties}
    >
      <span className={styles.mark}>
        <Icon name={status === 'ok' ? 'check-circle' : 'alert-triangle'} size={20} />
      </span>
      <div>
        <strong>{label}</strong>
        <p>{detail}</p>
      </div>
    </li>
  );
}
