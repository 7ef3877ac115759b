import { goTo, type StepProps } from '../appState';
import { OpenProjectScreen } from '../OpenProjectScreen';
import { loadExampleProject, openTool, recordOpening } from '../projectActions';

export function Screen({ app, persistence }: StepProps) {
  return (
    <OpenProjectScreen
      syncing={persistence.syncing}
      lastSyncAt={persistence.lastSyncAt}
      syncMessage={persistence.lastSync?.message}
      onOpen={(saved) => {
        recordOpening(saved);
        persistence.openSavedProject(saved);
      }}
      onExample={() => void loadExampleProject(app)}
      onImport={() => openTool(app, 'import', ['project', 'import_from_empty', 'Importar (tela vazia)'])}
      onSync={persistence.runCloudSync}
      onProjectsChanged={persistence.followProjectList}
      onBack={() => goTo(app, 'new-project')}
    />
  );
}
