/*
 * Draws the screen of the given step and, for a step in wizardStepIds, a progress header above it.
 * A tap in the header passes through wizardTarget, which weighs the current, the wanted and the
 * furthest step, before goTo changes the app's state. The header lies outside the inert wrapper,
 * so isCovered blocks only the screen.
 */
import { goTo } from './appState';
import styles from './StepFrame.module.css';
import { StepScreen } from './StepScreen';
import type { StepProps } from './stepProps';
import { type AppStep, supportButtonSteps, wizardStepIds, wizardTarget } from './steps';
import { useFurthestStep } from './useFurthestStep';
import { WizardProgress } from './WizardProgress';

interface StepFrameProps extends StepProps {
  step: AppStep;
  isCovered: boolean;
}

/** The step's screen, under the wizard's header if it is one of the wizard's. */
export function StepFrame({ step, isCovered, ...props }: StepFrameProps) {
  const furthestStep = useFurthestStep(props.app.value);
  const isWizardStep = wizardStepIds.includes(step);
  // A list that lacks the step yields false, which is filtered out before the class names are
  // joined.
  const frameStyles = [
    isWizardStep && styles.underWizard,
    supportButtonSteps.includes(step) && styles.withSupport,
  ];
  // A changed replacedCount gives StepScreen a new key: React mounts it afresh and drops its local
  // state.
  return (
    <>
      {isWizardStep && (
        <div className={styles.wizard}>
          <WizardProgress
            currentStep={step}
            furthestStep={furthestStep}
            onNavigate={(target) => goTo(props.app, wizardTarget(step, target, furthestStep))}
          />
        </div>
      )}
      <div className={frameStyles.filter(Boolean).join(' ')} inert={isCovered}>
        <StepScreen key={props.persistence.autoSave.replacedCount} step={step} {...props} />
      </div>
    </>
  );
}
