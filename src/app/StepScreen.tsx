import { type ComponentType, lazy } from 'react';
import type { StepProps } from './appState';
import { Screen as HomeStep } from './screens/home';
import type { AppStep } from './steps';

type Screen = ComponentType<StepProps>;

const files = import.meta.glob<{ Screen: Screen }>(['./screens/*.tsx', '!./screens/home.tsx']);

/** All but the first are loaded when they are first shown. */
const screens = Object.fromEntries([
  ['home', HomeStep],
  ...Object.entries(files).map(([file, load]) => [
    file.slice('./screens/'.length, -'.tsx'.length),
    lazy(async () => ({ default: (await load()).Screen })),
  ]),
]) as Record<AppStep, Screen>;

export function StepScreen(props: StepProps) {
  const Shown = screens[props.app.value.step];
  return <Shown {...props} />;
}
