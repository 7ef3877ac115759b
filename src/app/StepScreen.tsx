import type { AppStep } from '../project/records';
import { type App, goTo } from './appState';
import { ComingSoon } from './ComingSoon';
import { EntryStep } from './EntryStep';
import { lazyScreen } from './lazyScreen';
import { authSteps, projectSteps } from './steps';
import { isUnbuilt, unbuiltRooms } from './unbuiltRooms';
import type { Account } from './useAccount';
import type { Persistence } from './usePersistence';

export interface StepProps {
  app: App;
  persistence: Persistence;
  account: Account;
  onShowTour: () => void;
  /** Asks whether the open project may be left. */
  onDiscard: () => void;
}

const ProjectStep = lazyScreen(() => import('./ProjectStep'), 'ProjectStep');
const AccountStep = lazyScreen(() => import('./AccountStep'), 'AccountStep');
const accountSteps: readonly AppStep[] = [...authSteps, 'account', 'admin-devices'];

export function StepScreen(props: StepProps) {
  const { step } = props.app.value;
  if (isUnbuilt(step)) {
    return <ComingSoon room={step} onBack={() => goTo(props.app, unbuiltRooms[step])} />;
  }
  if (projectSteps.includes(step)) return <ProjectStep {...props} />;
  if (accountSteps.includes(step)) return <AccountStep {...props} />;
  return <EntryStep {...props} />;
}
