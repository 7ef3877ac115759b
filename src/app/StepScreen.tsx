import { type ComponentType, startTransition, useEffect, useRef, useState } from 'react';
import { nextFrame } from '../core/nextTask';
import { focusHeading } from '../ui/focusHeading';
import { SpokenOnly } from '../ui/SpokenOnly';
import { type App, goTo, notify, type StepProps } from './appState';
import { LoadingSign, unreachableScreen } from './LazyScreen';
import { Screen as HomeStep } from './screens/home';
import { type AppStep, steps } from './steps';
import { TapShield } from './TapShield';

type Screen = ComponentType<StepProps>;

const screenFiles = import.meta.glob<{ Screen: Screen }>(['./screens/*.tsx', '!./screens/home.tsx']);
/** The screens that are loaded. */
const screens = new Map<AppStep, Screen>([['home', HomeStep]]);
const longestLoadMs = 20_000;
/** The sentence about the last screen that couldn't be loaded. */
let toldFailure: string | null = null;

async function loadScreen(step: AppStep): Promise<void> {
  // Starting the import already holds the page up: the frame that shows the pressed button goes first.
  await nextFrame();
  const timeout = new Promise<never>((_, reject) => setTimeout(reject, longestLoadMs));
  // Every step has its file: a test compares the folder with the table of steps.
  const load = screenFiles[`./screens/${step}.tsx`]!;
  const { Screen } = await Promise.race([load(), timeout]);
  await nextFrame();
  screens.set(step, Screen);
}

/**
 * The step whose screen is shown. A screen is loaded when its step is first asked for; until it is there, or when
 * the network fails, the user stays on the screen before.
 */
export function useShownStep(app: App): AppStep | undefined {
  const { step } = app.value;
  const [shown, setShown] = useState<AppStep>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the step asks for its screen
  useEffect(() => {
    if (screens.has(step)) {
      setShown(step);
      return;
    }
    let isAwaited = true;
    loadScreen(step).then(
      () => {
        if (!isAwaited) return;
        if (toldFailure && app.latest().notice === toldFailure) notify(app, null);
        // As a transition, a screen with a long list is drawn in small pieces, and the page keeps answering.
        startTransition(() => setShown(step));
      },
      () => {
        if (!isAwaited) return;
        toldFailure = unreachableScreen();
        goTo(app, shown ?? 'home');
        notify(app, toldFailure);
      },
    );
    return () => {
      isAwaited = false;
    };
  }, [step]);
  return screens.has(step) ? step : shown;
}

const productName = 'Velunor';

/**
 * Names the screen in the page's title and moves the focus to its heading; not on the first screen, which a screen
 * reader reads from its beginning anyway.
 */
function useHeading(step: AppStep | undefined) {
  const isFirst = useRef(true);
  useEffect(() => {
    if (!step) return;
    const heading = isFirst.current ? document.querySelector('h1')?.textContent : focusHeading();
    isFirst.current = false;
    const names = [steps[step].title, heading, productName].filter(Boolean);
    document.title = step === 'home' ? productName : names.join(' · ');
  }, [step]);
}

export function StepScreen({ step, ...props }: StepProps & { step: AppStep | undefined }) {
  const Shown = step && screens.get(step);
  const isLoading = step !== props.app.value.step;
  const heading = step && steps[step].spokenHeading;
  useHeading(step);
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
