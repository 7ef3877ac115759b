/*
 * Shows the lots that belong to one parent project, opens one of them or exports them all. The
 * parent's id comes from the tools state; without it nothing is rendered.
 */
import { ParcelsScreen } from '../../cad/division/projects/ParcelsScreen';
import { goTo } from '../appState';
import { exportAllLots } from '../openProject/lots/exportAllLots';
import { recordOpening } from '../openProject/projectActions';
import type { StepProps } from '../stepProps';

export function Screen({ app, persistence }: StepProps) {
  const { parcelsOf } = app.value.tools;
  if (!parcelsOf) return null;
  return (
    <ParcelsScreen
      parentId={parcelsOf}
      onOpen={(lot) => {
        recordOpening(lot);
        persistence.openSavedProject(lot);
        // The points list then leads back to these lots.
        app.update((state) => ({ ...state, pointsListBack: 'parcels' }));
      }}
      onExportAll={exportAllLots}
      onBack={() => goTo(app, 'satellite-draw')}
    />
  );
}
