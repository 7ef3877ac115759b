import { convertCadLotsToFeatures } from '../../import/cadLotsToFeatures';
import { ImportScreen } from '../../import/ImportScreen';
import { goTo, type StepProps } from '../appState';
import { openMap, showSurveyOnMap } from '../mapActions';
import { startImportedProject } from '../projectActions';

export function Screen({ app }: StepProps) {
  return (
    <ImportScreen
      onImported={(parsedData) => startImportedProject(app, parsedData)}
      onSatelliteDraw={() => goTo(app, 'satellite-draw')}
      onSendToSatellite={(parsedData) => showSurveyOnMap(app, parsedData)}
      onSendCadParcelsToSatellite={(lots, coordinateSystem, fileName) => {
        const features = convertCadLotsToFeatures(lots, coordinateSystem, fileName);
        if (features.length > 0) openMap(app, { features });
      }}
      onBack={() => goTo(app, 'new-project')}
    />
  );
}
