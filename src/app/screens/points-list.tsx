/*
 * Shows the survey's points for renaming the coordinate system, changing points or going on to the
 * perimeter. Correcting the vertices is offered just where readManualSurvey finds a manual survey
 * in the data; otherwise the screen gets its empty answer in place of a handler. Without parsed
 * data nothing is rendered.
 */
import { readManualSurvey } from '../../core/survey/manualSurvey';
import { changePoints, nameSystem } from '../../project/surveyChanges';
import { PointsListScreen } from '../../workflow/PointsListScreen';
import { changeProject, goTo } from '../appState';
import { wayToMap } from '../mapActions';
import type { StepProps } from '../stepProps';
import { leavePointsList } from '../wayBack';

export function Screen({ app }: StepProps) {
  const { parsedData } = app.value.project;
  return (
    parsedData && (
      <PointsListScreen
        data={parsedData}
        onChangePoints={(points) => changeProject(app, (open) => changePoints(open, points))}
        onChangeSystem={(system) => changeProject(app, (open) => nameSystem(open, system))}
        onCorrect={readManualSurvey(parsedData) && (() => goTo(app, 'edit-vertices'))}
        onShowOnMap={wayToMap(app)}
        onNext={() => goTo(app, 'select-perimeter')}
        onBack={() => leavePointsList(app)}
      />
    )
  );
}
