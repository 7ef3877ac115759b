import { ResultScreen } from '../../reports/ResultScreen';
import { goTo, type StepProps } from '../appState';
import { usePolygon } from '../usePolygon';

export function Screen({ app, onDiscard }: StepProps) {
  const { companyInfo, project } = app.value;
  const { parsedData, propertyInfo, presetSat } = project;
  const polygon = usePolygon(app.value);
  return (
    polygon &&
    parsedData && (
      <ResultScreen
        polygon={polygon}
        info={propertyInfo}
        coordSystem={parsedData.info.coordinateSystem}
        parsedData={parsedData}
        companyInfo={companyInfo}
        presetSat={presetSat}
        onExport={() => goTo(app, 'diagnosis')}
        onBack={() => goTo(app, 'confrontantes')}
        onHome={onDiscard}
      />
    )
  );
}
