import { nameSurveyPoints } from '../../core/survey/vertexNames';
import { GnssQualityScreen } from '../../quality/gnss/GnssQualityScreen';
import { goTo } from '../appState';
import { usePolygon } from '../openProject/usePolygon';
import type { StepProps } from '../stepProps';

export function Screen({ app }: StepProps) {
  const { parsedData } = app.value.project;
  const polygon = usePolygon(app.value);
  return (
    parsedData && (
      <GnssQualityScreen
        // All points, also those outside the perimeter, under the names that the report in the package gives them.
        points={polygon ? nameSurveyPoints(parsedData.points, polygon) : parsedData.points}
        onContinue={() => goTo(app, 'export')}
        onBack={() => goTo(app, 'diagnosis')}
      />
    )
  );
}
