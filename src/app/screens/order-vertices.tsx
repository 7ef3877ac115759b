/*
 * Lets the user put the perimeter's vertices in order and drop a repeated one. Both edits go
 * through changeProject as functions of the open project, so they build on its current state and
 * not on the rendered one.
 */
import { changeVertexOrder, dropRepeatedVertex } from '../../project/surveyChanges';
import { OrderVerticesScreen } from '../../workflow/OrderVerticesScreen';
import { changeProject, goTo } from '../appState';
import type { StepProps } from '../stepProps';

export function Screen({ app }: StepProps) {
  return (
    <OrderVerticesScreen
      vertices={app.value.project.orderedVertices}
      onChangeVertices={(vertices) => changeProject(app, (open) => changeVertexOrder(open, vertices))}
      onDropRepeated={(side) => changeProject(app, (open) => dropRepeatedVertex(open, side))}
      onNext={() => goTo(app, 'property-info')}
      onBack={() => goTo(app, 'select-perimeter')}
    />
  );
}
