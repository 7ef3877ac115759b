/*
 * Renders the loaded component of a step, keeps the page title and the focus in line with it, and
 * lays a fresh TapShield over it at each change. The step comes as a prop and may differ from the
 * one in the app's state; until they agree, the screen is inert and a loading sign shows.
 */
import { useEffect, useRef } from 'react';
import { focusHeading } from '../ui/focusHeading';
import { SpokenOnly } from '../ui/SpokenOnly';
import type { StepProps } from './appState';
import { LoadingSign } from './LazyScreen';
import { type AppStep, steps } from './steps';
import { TapShield } from './TapShield';
import { findLoadedScreen } from './useShownStep';

const productName = 'Velunor';

/**
 * Names the screen in the page's title and moves the focus to its heading; not on the first screen, which a screen
 * reader reads from its beginning anyway.
 */
function useHeading(step: AppStep | undefined) {
  const isFirst = useRef(true);
  useEffect(() => {
    // Returning before isFirst is touched lets the first defined step count as the first screen,
    // even after an undefined one.
    if (!step) return;
    // The first screen's heading is only read for the title; later ones are also focused.
    const heading = isFirst.current ? document.querySelector('h1')?.textContent : focusHeading();
    isFirst.current = false;
    const names = [steps[step].title, heading, productName].filter(Boolean);
    document.title = step === 'home' ? productName : names.join(' · ');
  }, [step]);
}

export function StepScreen({ step, ...props }: StepProps & { step: AppStep | undefined }) {
  const Shown = step && findLoadedScreen(step);
  // The app's state already names another step, so taps on the screen still shown must do nothing.
  const isLoading = step !== props.app.value.step;
  const heading = step && steps[step].spokenHeading;
  useHeading(step);
  // The step as key mounts a new TapShield, which takes its place and starts its timer only on
  // mounting.
  return (
    <>
      {isLoading && <LoadingSign />}
      <div inert={isLoading} style={{ display: 'contents' }}>
        {heading && (
          <h1>
            <SpokenOnly>{heading}</SpokenOnly>
          </h1>
        )}
        {Shown && <Shown {...props} />}
      </div>
      <TapShield key={step} />
    </>
  );
}
