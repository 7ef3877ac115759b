/*
 * Shows the finished survey with its polygon and the texts that are printed, and leads on to the
 * diagnosis before any export. It renders nothing until both a polygon and parsed data exist. The
 * home button runs onDiscard rather than a plain change of step.
 */
import { ResultScreen } from '../../reports/resultScreen/ResultScreen';
import { goTo } from '../appState';
import { wayToMap } from '../mapActions';
import { usePrintedTexts } from '../openProject/useExportProject';
import { usePolygon } from '../openProject/usePolygon';
import type { StepProps } from '../stepProps';

export function Screen({ app, onDiscard }: StepProps) {
  const { parsedData, presetSat } = app.value.project;
  const polygon = usePolygon(app.value);
  const printedTexts = usePrintedTexts(app.value);
  return (
    polygon &&
    parsedData && (
      <ResultScreen
        {...printedTexts}
        polygon={polygon}
        coordSystem={parsedData.info.coordinateSystem}
        parsedData={parsedData}
        presetSat={presetSat}
        onShowOnMap={wayToMap(app)}
        onExport={() => goTo(app, 'diagnosis')}
        onBack={() => goTo(app, 'confrontantes')}
        onHome={onDiscard}
      />
    )
  );
}
