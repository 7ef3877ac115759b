import { loadLastProjectSyncTime } from '../../project/cloudSync';
import { changeTools, goTo, notify } from '../appState';
import { wayToMap } from '../mapActions';
import { loadExampleProject } from '../openProject/loadExampleProject';
import { OpenProjectScreen } from '../openProject/OpenProjectScreen';
import { openTool, recordOpening } from '../openProject/projectActions';
import type { StepProps } from '../stepProps';
import { leaveProjectList } from '../wayBack';

export function Screen({ app, persistence }: StepProps) {
  const { cloudSync, openSavedProject } = persistence;
  const { tool } = app.value.tools.map ?? {};
  const isForStakeout = tool === 'navigate';
  return (
    <OpenProjectScreen
      onOtherPlace={isForStakeout ? () => goTo(app, 'satellite-draw') : undefined}
      syncing={cloudSync.syncing}
      lastSyncAt={cloudSync.lastSync?.lastSyncAt ?? loadLastProjectSyncTime()}
      syncMessage={cloudSync.lastSync?.message}
      onOpen={(saved) => {
        recordOpening(saved);
        openSavedProject(saved);
        if (!isForStakeout) return;
        const showOnMap = wayToMap(app, { tool });
        if (showOnMap) return showOnMap();
        changeTools(app, { map: null });
        notify(app, 'As coordenadas deste projeto não dizem onde ele fica: não dá para locar pelo GPS.');
      }}
      onExample={() => void loadExampleProject(app)}
      onImport={() => openTool(app, 'import', ['project', 'import_from_empty', 'Importar (tela vazia)'])}
      onSync={cloudSync.runCloudSync}
      onProjectsChanged={persistence.followProjectList}
      onBack={() => leaveProjectList(app)}
    />
  );
}
