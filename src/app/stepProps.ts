import type { App } from './appState';
import type { Persistence } from './openProject/keeping/usePersistence';
import type { Account } from './session/useAccount';

/** What every file of `screens/` is given. */
export interface StepProps {
  app: App;
  persistence: Persistence;
  account: Account;
  onShowTour: () => void;
  /** Asks whether the open project may be left. */
  onDiscard: () => void;
}
