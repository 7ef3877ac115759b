/*
 * Shows the academy with or without a signed-in user. The key changes with the user, so React
 * drops the state of the screen instead of carrying it over.
 */
import { AcademyScreen } from '../../academy/AcademyScreen';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { goTo } from '../appState';
import type { StepProps } from '../stepProps';

export function Screen({ app, account, onShowTour }: StepProps) {
  return (
    <AcademyScreen
      key={account.user.identity?.userId ?? 'local'}
      userId={account.user.identity?.userId}
      onBack={() => goTo(app, 'home')}
      onOpenTour={() => {
        recordToolUsage('academy', 'academy_quick_tour', 'open', { label: 'Tour rápido' });
        onShowTour();
      }}
    />
  );
}
