/*
 * Fills the home screen with its data and decides where each button leads. Most buttons open a
 * tool together with a usage entry; the others start the example project, the tour or the account.
 * The last project is held in state as a head, refreshed whenever the projects change, and read in
 * full when the user continues it.
 */
import { useLayoutEffect, useState } from 'react';
import { hasBackend } from '../../platform/backend/backend';
import { recordToolUsage } from '../../platform/logs/usageLog';
import { getUserScope } from '../../platform/store/userScope';
import { onProjectsChanged } from '../../project/projectChanges';
import { projectDisplayName } from '../../project/projectNames';
import { listProjectHeads } from '../../project/projectStore';
import type { ProjectHead } from '../../project/projectText';
import { changeTools } from '../appState';
import { HomeScreen } from '../home/HomeScreen';
import { openShortcut } from '../home/mapShortcut';
import { loadExampleProject } from '../openProject/example/loadExampleProject';
import { readProject } from '../openProject/list/openSaved';
import { openTool, recordOpening } from '../openProject/projectActions';
import type { StepProps } from '../stepProps';

/** Each user has projects and farms of his own. */
export function Screen(props: StepProps) {
  // The key remounts Home when the user scope changes, so the last project held in its state is
  // looked up again instead of staying that of the previous user.
  return <Home key={getUserScope()} {...props} />;
}

function Home({ app, account, persistence, onShowTour }: StepProps) {
  const last = useLastProject();
  const lastProject = last && {
    name: projectDisplayName(last, last.snapshot.propertyInfo.nomeImovel),
    async onContinue() {
      // The state holds just the head, so the whole project is read at the click. When nothing can
      // be read, no opening is recorded and the user stays on this screen.
      const saved = await readProject(last.id);
      if (!saved) return;
      recordOpening(saved);
      persistence.openSavedProject(saved);
    },
  };
  return (
    <HomeScreen
      lastProject={lastProject}
      isAuthenticated={account.isSignedIn}
      onNewProject={() => openTool(app, 'new-project', ['home', 'new_project', 'Novo projeto'])}
      onImport={() => openTool(app, 'import', ['home', 'import_shortcut', 'Importar pela home'])}
      onSatelliteDraw={(shortcut) => openShortcut(app, shortcut, last !== undefined)}
      onShowOnMap={(features) => {
        // Whoever watches no farm yet looks for one there.
        changeTools(app, {
          map: features.length > 0 ? { features } : { layer: 'car', tool: 'property-search' },
        });
        // Opened after the map request is stored, because the map screen takes its layer, tool and
        // features from there as initial values.
        openTool(app, 'satellite-draw', ['home', 'satellite_shortcut_farm', 'Ver fazenda no mapa']);
      }}
      onExample={() => void loadExampleProject(app)}
      onShowTour={() => {
        recordToolUsage('home', 'tutorial', 'open', { label: 'Tutorial' });
        onShowTour();
      }}
      onOpenAcademy={() => openTool(app, 'academy', ['academy', 'academy_home_card', 'Academia Velunor'])}
      onOpenAccount={hasBackend() ? account.openAccountOrLogin : undefined}
    />
  );
}

/** Known at the first render: a button that appears later would move the others away from under the user's finger. */
function useLastProject(): ProjectHead | undefined {
  const [last, setLast] = useState(findLastProject);
  // A layout effect subscribes before the browser paints, and its returned function ends the
  // subscription on unmount.
  useLayoutEffect(() => onProjectsChanged(() => setLast(findLastProject)), []);
  return last;
}

/**
 * The first head in the list counts as the last project; an empty list gives undefined, and the
 * screen then gets no project to continue.
 */
const findLastProject = () => listProjectHeads()[0];
