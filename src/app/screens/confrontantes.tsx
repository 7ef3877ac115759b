import { ConfrontantesScreen } from '../../workflow/ConfrontantesScreen';
import { changeProject, goTo } from '../appState';
import { usePolygon } from '../openProject/usePolygon';
import type { StepProps } from '../stepProps';

export function Screen({ app }: StepProps) {
  const polygon = usePolygon(app.value);
  return (
    polygon && (
      <ConfrontantesScreen
        polygon={polygon}
        confrontantes={app.value.project.confrontantes}
        onChange={(list) => changeProject(app, (open) => ({ ...open, confrontantes: list }))}
        onNext={() => goTo(app, 'result')}
        onBack={() => goTo(app, app.latest().detour?.back ?? 'property-info')}
      />
    )
  );
}
