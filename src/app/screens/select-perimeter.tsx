/*
 * Lets the user choose which points form the perimeter. The selection is kept in the project by
 * ids and changed through changeProject, and the next step puts the chosen vertices in order.
 */
import { changePerimeterSelection } from '../../project/surveyChanges';
import { SelectPerimeterScreen } from '../../workflow/SelectPerimeterScreen';
import { changeProject, goTo } from '../appState';
import type { StepProps } from '../stepProps';

export function Screen({ app }: StepProps) {
  const { parsedData, selectedIds } = app.value.project;
  return (
    parsedData && (
      <SelectPerimeterScreen
        data={parsedData}
        selected={selectedIds}
        onChangeSelected={(ids) => changeProject(app, (open) => changePerimeterSelection(open, ids))}
        onNext={() => goTo(app, 'order-vertices')}
        onBack={() => goTo(app, 'points-list')}
      />
    )
  );
}
