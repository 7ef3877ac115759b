/*
 * Shows the form of manual projects again, now filled with the vertices of the open project.
 */
import { ManualProjectScreen } from '../../manual/ManualProjectScreen';
import { goTo } from '../appState';
import { openMap } from '../mapActions';
import { useTypedVertices } from '../openProject/useTypedVertices';
import type { StepProps } from '../stepProps';
import { leaveVertexForm } from '../wayBack';

export function Screen({ app }: StepProps) {
  const { draft, change, finish } = useTypedVertices(app);
  return (
    draft && (
      <ManualProjectScreen
        isOfProject
        draft={draft}
        onDraftChange={change}
        onCreated={() => {
          // Has to run before the form is left: it takes over a zone of one digit and drops the
          // photos of removed vertices.
          finish();
          goTo(app, 'points-list');
        }}
        onInsertSatellite={(vertices) => openMap(app, { vertices })}
        onBack={() => {
          finish();
          leaveVertexForm(app);
        }}
      />
    )
  );
}
