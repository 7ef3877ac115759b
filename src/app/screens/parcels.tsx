import { goTo, type StepProps } from '../appState';
import { ComingSoon } from '../ComingSoon';

export function Screen({ app }: StepProps) {
  return <ComingSoon onBack={() => goTo(app, 'home')} />;
}
