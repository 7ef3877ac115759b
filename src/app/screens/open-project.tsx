/*
 * Lists the saved projects and opens the chosen one, with cloud sync at hand. The same list serves
 * a stakeout on the map: a pending map request then adds a way back to the map and sends the
 * opened project there.
 */
import { loadLastProjectSyncTime } from '../../project/sync/cloudSync';
import { goTo } from '../appState';
import { showForStakeout } from '../mapActions';
import { loadExampleProject } from '../openProject/example/loadExampleProject';
import { OpenProjectScreen } from '../openProject/list/OpenProjectScreen';
import { openTool, recordOpening } from '../openProject/projectActions';
import type { StepProps } from '../stepProps';
import { leaveProjectList } from '../wayBack';

export function Screen({ app, persistence }: StepProps) {
  const { cloudSync, openSavedProject } = persistence;
  // The 'navigate' tool left in the map request is the sole sign that the list was opened for a
  // stakeout.
  const isForStakeout = app.value.tools.map?.tool === 'navigate';
  return (
    <OpenProjectScreen
      onOtherPlace={isForStakeout ? () => goTo(app, 'satellite-draw') : undefined}
      syncing={cloudSync.syncing}
      lastSyncAt={cloudSync.lastSync?.lastSyncAt ?? loadLastProjectSyncTime()}
      syncMessage={cloudSync.lastSync?.message}
      onOpen={(saved) => {
        recordOpening(saved);
        openSavedProject(saved);
        // This call receives the app and not the project, so it has to come after the saved one
        // was opened.
        if (isForStakeout) showForStakeout(app);
      }}
      onExample={() => void loadExampleProject(app)}
      onImport={() => openTool(app, 'import', ['project', 'import_from_empty', 'Importar (tela vazia)'])}
      onSync={cloudSync.runCloudSync}
      onProjectsChanged={persistence.followProjectList}
      onBack={() => leaveProjectList(app)}
    />
  );
}
