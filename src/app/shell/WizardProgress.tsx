import { type AppStep, steps, wizardStepIds } from '../steps';
import styles from './WizardProgress.module.css';

export interface WizardStep {
  id: AppStep;
  label: string;
}

// Only a step with a `wizardLabel` belongs to the wizard.
export const wizardSteps: readonly WizardStep[] = wizardStepIds.map((id) => ({
  id,
  label: steps[id].wizardLabel!,
}));

interface WizardProgressProps {
  currentStep: AppStep;
  /** The furthest step that the user has reached with this project. */
  furthestStep?: AppStep;
  /** Called with the step whose dot is tapped: an earlier one, or one that was reached before. */
  onNavigate?: (step: AppStep) => void;
}

/** The header with one dot for each step from import to export. */
export function WizardProgress({ currentStep, furthestStep, onNavigate }: WizardProgressProps) {
  const current = wizardSteps.findIndex(({ id }) => id === currentStep);
  const furthest = Math.max(
    current,
    wizardSteps.findIndex(({ id }) => id === furthestStep),
  );
  const percent = Math.round(((current + 1) / wizardSteps.length) * 100);
  return (
    <nav className={styles.header} aria-label="Etapas">
      <div className={styles.line}>
        <strong>{wizardSteps[current]?.label}</strong>
        <ol className={styles.dots}>
          {wizardSteps.map(({ id, label }, index) => (
            <li key={id} title={label} aria-current={index === current ? 'step' : undefined}>
              {index !== current && index <= furthest && onNavigate ? (
                <button type="button" aria-label={label} onClick={() => onNavigate(id)} />
              ) : (
                <i className={index < current ? styles.done : undefined} />
              )}
            </li>
          ))}
        </ol>
        <span className={styles.counter}>
          {current + 1}/{wizardSteps.length}
        </span>
      </div>
      <div className={styles.track} role="progressbar" aria-label="Progresso" aria-valuenow={percent}>
        <div style={{ width: `${percent}%` }} />
      </div>
    </nav>
  );
}
