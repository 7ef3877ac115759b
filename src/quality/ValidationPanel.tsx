/*
 * Shows the outcome of the perimeter's validation as a button with a headline, which folds a list
 * of the single checks in and out. The checks are derived from the polygon; only the folding is
 * state of the panel.
 */
import { useId, useMemo, useState } from 'react';
import type { MemorialModel } from '../core/records';
import { Icon } from '../ui/drawing/icons';
import { describeValidation, type ValidationCheck, validatePerimeter } from './perimeterValidation';
import styles from './ValidationPanel.module.css';

/** What SIGEF would say of the perimeter's geometry. Folded while nothing is wrong: the plan below is in sight. */
export function ValidationPanel({ polygon }: { polygon: MemorialModel }) {
  // Runs again only for another polygon object, so a model changed in place would keep its old
  // result.
  const validation = useMemo(() => validatePerimeter(polygon), [polygon]);
  const { checks, overall } = validation;
  // The outcome counts only when the panel mounts: a polygon that turns faulty later doesn't open
  // it, nor does a mended one fold it.
  const [isOpen, setOpen] = useState(overall === 'error');
  // Ties the button to its list. The folded list is hidden, not removed, so `aria-controls` still
  // finds it.
  const listId = useId();
  return (
    <section className={`${styles.panel} ${styles[overall]}`}>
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

/**
 * Whatever isn't 'ok' gets the triangle; the class named after the status tells the other statuses
 * apart.
 */
function ValidationCheckRow({ check: { status, label, detail } }: { check: ValidationCheck }) {
  return (
    <li className={styles[status]}>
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
