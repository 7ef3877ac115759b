import { type ComponentType, startTransition, useEffect, useRef, useState } from 'react';
import { nextFrame } from '../../core/tasks';
import { type App, dropNotice, goTo, notify, type ToldNotice } from '../appState';
import { Screen as HomeStep } from '../screens/home';
import type { StepProps } from '../stepProps';
import type { AppStep } from '../steps';
import { unreachableScreen } from './LazyScreen';

type Screen = ComponentType<StepProps>;

const screenFiles = import.meta.glob<{ Screen: Screen }>([
  '../screens/*.tsx',
  '!../screens/home.tsx',
  '!../screens/*.test.tsx',
]);
const loadedScreens = new Map<AppStep, Screen>([['home', HomeStep]]);

export const findLoadedScreen = (step: AppStep) => loadedScreens.get(step);

/**
 * The step whose screen is shown. A screen is loaded when its step is first asked for; until it is there, or when
 * the network fails, the user stays on the screen before. Only the first one has none before it: its step is answered
 * while its screen is still being loaded.
 */
export function useShownStep(app: App): AppStep {
  const { step } = app.value;
  const [shown, setShown] = useState<AppStep>();
  /** What the user was told of the last screen that couldn't be loaded. */
  const failure = useRef<ToldNotice>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the step asks for its screen
  useEffect(() => {
    if (loadedScreens.has(step)) {
      setShown(step);
      return;
    }
    let isAwaited = true;
    loadScreen(step).then(
      () => {
        if (!isAwaited) return;
        if (failure.current) dropNotice(app, failure.current);
        // As a transition, a screen with a long list is drawn in small pieces, and the page keeps answering.
        startTransition(() => setShown(step));
      },
      () => {
        if (!isAwaited) return;
        goTo(app, shown ?? 'home');
        failure.current = notify(app, unreachableScreen());
      },
    );
    return () => {
      isAwaited = false;
    };
  }, [step]);
  return loadedScreens.has(step) ? step : (shown ?? step);
}

const longestLoadMs = 20_000;

async function loadScreen(step: AppStep): Promise<void> {
  // Starting the import already holds the page up: the frame that shows the pressed button goes first.
  await nextFrame();
  const timeout = new Promise<never>((_, reject) => setTimeout(reject, longestLoadMs));
  // Every step has its file: a test compares the folder with the table of steps.
  const load = screenFiles[`../screens/${step}.tsx`]!;
  const { Screen } = await Promise.race([load(), timeout]);
  await nextFrame();
  loadedScreens.set(step, Screen);
}
