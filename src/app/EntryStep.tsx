/*
 * Picks the screen for the current app step while no project is open, and wires its buttons to app
 * actions. The step is read from app.value, and the callbacks leave through goTo or openTool, so
 * moving on is a change of app state rather than something a screen does itself. Saved projects
 * open through persistence, while typed and imported surveys go to startManualProject and
 * startImportedProject.
 */
import { hasBackend } from '../platform/backend';
import { recordToolUsage } from '../platform/usageLog';
import type { SavedProject } from '../project/records';
import { countProjects } from '../project/store';
import { emptyManualDraft, goTo } from './appState';
import { HomeScreen } from './HomeScreen';
import { lazyScreen } from './lazyScreen';
import { loadExampleProject, openTool, startImportedProject, startManualProject } from './projectActions';
import type { StepProps } from './StepScreen';

/**
 * These stand at module level because a component created during rendering would be a new type
 * each time, and React would remount it and drop its state. An import runs only when its loader is
 * called, so the code of these screens can stay out of the first load.
 */
const NewProjectScreen = lazyScreen(() => import('./NewProjectScreen'), 'NewProjectScreen');
const OpenProjectScreen = lazyScreen(() => import('./OpenProjectScreen'), 'OpenProjectScreen');
const ManualProjectScreen = lazyScreen(() => import('./ManualProjectScreen'), 'ManualProjectScreen');
const ImportScreen = lazyScreen(() => import('../import/ImportScreen'), 'ImportScreen');
const AcademyScreen = lazyScreen(() => import('../academy/AcademyScreen'), 'AcademyScreen');

/** The screens before a project is open. */
export function EntryStep({ app, persistence, account, onShowTour }: StepProps) {
  // Plain navigation, without the triple that openTool takes for a shortcut. The manual and the
  // import screens share it.
  const openMap = () => goTo(app, 'satellite-draw');

  switch (app.value.step) {
    // The satellite shortcut may carry a layer: a layerId of abc gives satellite_shortcut_abc, and
    // without one the plain satellite_shortcut is used.
    case 'home':
      return (
        <HomeScreen
          isAuthenticated={account.isSignedIn}
          onNewProject={() => openTool(app, 'new-project', ['home', 'new_project', 'Novo projeto'])}
          onImport={() => openTool(app, 'import', ['home', 'import_shortcut', 'Importar pela home'])}
          onSatelliteDraw={(layerId) =>
            openTool(
              app,
              'satellite-draw',
              layerId
                ? ['home', `satellite_shortcut_${layerId}`, `Atalho satelite ${layerId}`]
                : ['home', 'satellite_shortcut', 'Atalho satelite'],
            )
          }
          onExample={() => void loadExampleProject(app)}
          onShowTour={() => {
            // The tour is not an app step, so it does not pass through openTool and its opening is
            // recorded here.
            recordToolUsage('home', 'tutorial', 'open', { label: 'Tutorial' });
            onShowTour();
          }}
          onOpenAcademy={() => openTool(app, 'academy', ['academy', 'academy_home_card', 'Academia Velunor'])}
          onOpenAccount={hasBackend() ? account.openAccountOrLogin : undefined}
        />
      );
    // The key is the user's id, or 'local' without an identity. Signing in, out or over to another
    // account therefore remounts the screen, and no state of the previous user stays in it.
    case 'academy':
      return (
        <AcademyScreen
          key={account.identity?.userId ?? 'local'}
          userId={account.identity?.userId}
          onBack={() => goTo(app, 'home')}
          onOpenTour={() => {
            recordToolUsage('academy', 'academy_quick_tour', 'open', { label: 'Tour rápido' });
            onShowTour();
          }}
        />
      );
    case 'new-project':
      return (
        <NewProjectScreen
          savedCount={countProjects()}
          onImport={() =>
            openTool(app, 'import', ['project', 'import_collector_file', 'Importar arquivo da coletora'])
          }
          onSatelliteDraw={() =>
            openTool(app, 'satellite-draw', ['project', 'satellite_draw_project', 'Desenhar no satelite'])
          }
          onCadEditor={() => openTool(app, 'cad-editor', ['cad', 'cad_standalone', 'Projeto CAD'])}
          onCreateManual={() => {
            app.update((state) =>
              state.manualDraft.isUsed ? { ...state, manualDraft: emptyManualDraft } : state,
            );
            // ManualProjectScreen looks at the draft as it mounts, to decide whether the paste
            // panel starts open. The draft has to be settled before this step change.
            openTool(app, 'manual-project', ['project', 'manual_project', 'Criar projeto manual']);
          }}
          onOpenProjects={() =>
            openTool(app, 'open-project', ['project', 'open_projects_list', 'Abrir projetos salvos'])
          }
          onBack={() => goTo(app, 'home')}
        />
      );
    // Both this list and the manual screen go back to new-project, not to home.
    case 'open-project':
      return (
        <OpenProjectScreen
          syncing={persistence.syncing}
          lastSyncAt={persistence.lastSyncAt}
          syncMessage={persistence.lastSync?.message}
          onOpen={(saved: SavedProject) => {
            recordToolUsage('project', 'open_saved_project', 'open', {
              label: 'Abrir projeto salvo',
              metadata: { origin: saved.origin, pointCount: saved.pointCount },
            });
            persistence.openSavedProject(saved);
          }}
          onExample={() => void loadExampleProject(app)}
          onImport={() => openTool(app, 'import', ['project', 'import_from_empty', 'Importar (tela vazia)'])}
          onSync={persistence.runCloudSync}
          onProjectsChanged={persistence.followProjectList}
          onBack={() => goTo(app, 'new-project')}
        />
      );
    // The draft lives in app state, so half-typed entries outlast a trip back to new-project. A
    // change arrives as a function and is applied to the latest draft, not to the one that was
    // rendered.
    case 'manual-project':
      return (
        <ManualProjectScreen
          draft={app.value.manualDraft}
          onDraftChange={(change) =>
            app.update((state) => ({ ...state, manualDraft: change(state.manualDraft) }))
          }
          onCreated={(parsedData) => startManualProject(app, parsedData)}
          onInsertSatellite={openMap}
          onBack={() => goTo(app, 'new-project')}
        />
      );
    case 'import':
      return (
        <ImportScreen
          onImported={(parsedData) => startImportedProject(app, parsedData)}
          onSatelliteDraw={openMap}
          onSendToSatellite={openMap}
          onSendCadParcelsToSatellite={openMap}
          onBack={() => goTo(app, 'new-project')}
        />
      );
    // Steps of an open project end here and draw nothing.
    default:
      return null;
  }
}
