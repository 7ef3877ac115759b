/*
 * Supplies the frame and the small state lines that cards of the export screen are put together
 * from. `ExportCard` draws the head and leaves the body to its children, such as `Readiness`,
 * `CardNote` and `Outcome`. Nothing here holds state: readiness and job state come in as props,
 * and the way to missing items goes back through a callback.
 */
import type { ReactNode } from 'react';
import { countOf } from '../../core/format/format';
import type { DocumentContext } from '../../core/memorial/documentContext';
import { ExportStatus } from '../../delivery/exportFeedback';
import type { ExportJobState } from '../../delivery/useExportJob';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { Icon, type IconName } from '../../ui/drawing/icons';
import { countBlankNeighbours } from '../confrontanteGroups';
import styles from './ExportCard.module.css';

interface ExportCardProps {
  icon: IconName;
  title: string;
  sub: string;
  children: ReactNode;
}

export function ExportCard({ icon, title, sub, children }: ExportCardProps) {
  return (
    <Card>
      <header className={styles.head}>
        <Icon name={icon} size={28} />
        <div>
          <h3>{title}</h3>
          <p>{sub}</p>
        </div>
      </header>
      {children}
    </Card>
  );
}

interface ReadinessProps {
  /** Stands over the items. */
  title: string;
  isReady: boolean;
  /** Leads to the list of what is missing. */
  onShowMissing: () => void;
  context: DocumentContext;
}

/** Whether something is missing; the checklist at the head of the screen says what. */
export function Readiness({ title, isReady, onShowMissing, context }: ReadinessProps) {
  // Blank neighbours do not make a card unready. They are counted just on this path and added to
  // the good news, as in "Pronto para gerar, com 2 confrontantes em branco".
  if (isReady) {
    const blankCount = countBlankNeighbours(context);
    return (
      <p className={styles.ready}>
        <Icon name="check-circle" size={18} strokeWidth={2.2} />
        Pronto para gerar{blankCount > 0 && `, com ${countOf(blankCount, 'confrontante')} em branco`}
      </p>
    );
  }
  return (
    <div className={styles.pending}>
      <strong>{title}</strong>
      <Button onClick={onShowMissing}>Ver o que falta</Button>
    </div>
  );
}

export function CardNote({ children }: { children: ReactNode }) {
  return <p className={styles.note}>{children}</p>;
}

/** The card's own state line: the button already says that it works. */
export function Outcome({ state }: { state: ExportJobState }) {
  // Null during the work avoids saying the same thing twice; every other state is left to
  // `ExportStatus`.
  return state === 'working' ? null : <ExportStatus state={state} />;
}
