import { useEffect, useState } from 'react';
import { convertCadLotsToFeatures } from '../../import/drawing/cadLotsToFeatures';
import { ImportScreen } from '../../import/screen/ImportScreen';
import { changeTools, goTo } from '../appState';
import { showLotsOnMap, showSurveyOnMap } from '../mapActions';
import { startImportedProject } from '../openProject/projectActions';
import type { StepProps } from '../stepProps';

export function Screen({ app }: StepProps) {
  const [checked] = useState(() => app.latest().tools.checkedImport ?? undefined);
  // The preview is shown only on the way back from the map: opened any other way, this screen begins with a new file.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => {
    if (checked) changeTools(app, { checkedImport: null });
  }, []);
  return (
    <ImportScreen
      checked={checked}
      onImported={(parsedData) => startImportedProject(app, parsedData)}
      onSatelliteDraw={() => goTo(app, 'satellite-draw')}
      onSendToSatellite={(parsedData, preview) => showSurveyOnMap(app, parsedData, preview)}
      onSendCadParcelsToSatellite={(lots, coordinateSystem, fileName, preview) =>
        showLotsOnMap(app, convertCadLotsToFeatures(lots, coordinateSystem, fileName), preview)
      }
      onBack={() => goTo(app, 'new-project')}
    />
  );
}
