import { useEffect, useRef } from 'react';
import { focusHeading } from '../../ui/focus';
import { SpokenOnly } from '../../ui/SpokenOnly';
import type { StepProps } from '../stepProps';
import { type AppStep, steps } from '../steps';
import { LoadingSign } from './LazyScreen';
import { findLoadedScreen } from './useShownStep';

/** The step's screen, which can't be used while another one is being loaded. */
export function StepScreen({ step, ...props }: StepProps & { step: AppStep }) {
  const Shown = findLoadedScreen(step);
  const isLoading = !Shown || step !== props.app.value.step;
  const { spokenHeading } = steps[step];
  useHeading(Shown && step, props.app.value.detour?.field);
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each screen that comes
  useEffect(guardTaps, [Shown]);
  return (
    <>
      {isLoading && <LoadingSign />}
      {Shown && (
        <div inert={isLoading} style={{ display: 'contents' }}>
          {spokenHeading && (
            <h1>
              <SpokenOnly>{spokenHeading}</SpokenOnly>
            </h1>
          )}
          <Shown {...props} />
        </div>
      )}
    </>
  );
}

const productName = 'Velunor';

/**
 * Names the screen in the page's title and moves the focus to its heading, or to the field that the user was led to; not
 * on the first screen, which a screen reader reads from its beginning anyway.
 */
function useHeading(step: AppStep | undefined, field: string | undefined) {
  const isFirst = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the field counts when its screen comes
  useEffect(() => {
    if (!step) return;
    const heading = isFirst.current ? document.querySelector('h1')?.textContent : focusHeading();
    isFirst.current = false;
    const names = [steps[step].title, heading, productName].filter(Boolean);
    document.title = step === 'home' ? productName : names.join(' · ');
    if (field) document.getElementById(field)?.focus();
  }, [step]);
}

/** What tells stray taps comes after the first screen, which must not wait for it. Without it all taps count. */
function guardTaps(): void {
  import('../strayTaps').then(({ expectSecondTap }) => expectSecondTap()).catch(() => {});
}
