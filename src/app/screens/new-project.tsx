/*
 * Offers the ways to begin a project: importing, drawing on the map, the CAD editor or typing it
 * by hand, besides the list of saved ones. Each opens its tool with a usage entry, while going
 * back leads home without one.
 */
import { countProjects } from '../../project/projectStore';
import { changeTools, goTo } from '../appState';
import { NewProjectScreen } from '../openProject/NewProjectScreen';
import { openTool } from '../openProject/projectActions';
import type { StepProps } from '../stepProps';

export function Screen({ app }: StepProps) {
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
      onCreateManual={() =>
        openTool(app, 'manual-project', ['project', 'manual_project', 'Criar projeto manual'])
      }
      onOpenProjects={() => {
        // Opened from home, the list may be there to choose a project for a stakeout on the map.
        changeTools(app, { map: null });
        // With the map request cleared, the list's check for the 'navigate' tool fails, so a
        // project chosen there isn't sent on to the map.
        openTool(app, 'open-project', ['project', 'open_projects_list', 'Abrir projetos salvos']);
      }}
      onBack={() => goTo(app, 'home')}
    />
  );
}
