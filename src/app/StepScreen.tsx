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

const files = import.meta.glob<{ Screen: Screen }>(['./screens/*.tsx', '!./screens/home.tsx']);
const screens = new Map<AppStep, Screen>([['home', HomeStep]]);
const patienceMs = 20_000;
/** The sentence about the last screen that couldn't be loaded. */
let toldFailure: string | null = null;

async function loadScreen(step: AppStep): Promise<void> {
  // Asking for its files takes a while itself: the frame that answers the tap goes first.
  await nextFrame();
  const impatience = new Promise<never>((_, reject) => setTimeout(reject, patienceMs));
  const { Screen } = await Promise.race([files[`./screens/${step}.tsx`]!(), impatience]);
  await nextFrame();
  screens.set(step, Screen);
}

/**
 * The step whose screen is shown: all but the first are loaded when they are first asked for, and until then, or
 * when there is no network for it, the user stays where they are.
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
        // A long list is made in small pieces, between which the page still answers.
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

/** The page's title names the screen, too; the first one keeps what the reader already begins with. */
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
