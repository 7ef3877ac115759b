import { SatelliteMapScreen } from '../../map/SatelliteMapScreen';
import { changeTools, goTo, type StepProps } from '../appState';
import { startMapProject } from '../mapActions';

export function Screen({ app }: StepProps) {
  const { layer, vertices, features } = app.value.tools.map ?? {};
  return (
    <SatelliteMapScreen
      initialLayer={layer}
      initialVertices={vertices}
      initialFeatures={features}
      onImported={(survey) => startMapProject(app, survey)}
      onBack={() => {
        changeTools(app, { map: null });
        goTo(app, 'new-project');
      }}
    />
  );
}
