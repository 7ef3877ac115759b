import { hasBackend } from '../../platform/backend';
import { recordToolUsage } from '../../platform/usageLog';
import { changeTools, type StepProps } from '../appState';
import { HomeScreen } from '../HomeScreen';
import { loadExampleProject, openTool } from '../projectActions';

export function Screen({ app, account, onShowTour }: StepProps) {
  return (
    <HomeScreen
      isAuthenticated={account.isSignedIn}
      onNewProject={() => openTool(app, 'new-project', ['home', 'new_project', 'Novo projeto'])}
      onImport={() => openTool(app, 'import', ['home', 'import_shortcut', 'Importar pela home'])}
      onSatelliteDraw={(layer) => {
        changeTools(app, { map: layer ? { layer } : null });
        openTool(
          app,
          'satellite-draw',
          layer
            ? ['home', `satellite_shortcut_${layer}`, `Atalho satelite ${layer}`]
            : ['home', 'satellite_shortcut', 'Atalho satelite'],
        );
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
