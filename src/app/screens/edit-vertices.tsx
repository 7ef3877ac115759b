import { ManualProjectScreen } from '../../manual/ManualProjectScreen';
import { goTo } from '../appState';
import { openMap } from '../mapActions';
import { useTypedVertices } from '../openProject/useTypedVertices';
import type { StepProps } from '../stepProps';
import type { AppStep } from '../steps';

export function Screen({ app }: StepProps) {
  const { draft, change, finish } = useTypedVertices(app);
  const leave = (step: AppStep) => {
    finish();
    goTo(app, step);
  };
  return (
    draft && (
      <ManualProjectScreen
        isOfProject
        draft={draft}
        onDraftChange={change}
        onCreated={() => leave('points-list')}
        onInsertSatellite={(vertices) => openMap(app, { vertices })}
        // While a project is being created "Voltar" leads one step back on that road, later on to its list of points.
        onBack={() => leave(app.latest().pointsListBack === 'edit-vertices' ? 'new-project' : 'points-list')}
      />
    )
  );
}
