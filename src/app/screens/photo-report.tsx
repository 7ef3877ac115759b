/*
 * Attaches photos to the survey's points. Being done and going back both lead to the export, since
 * photo changes go to the app state as they are made.
 */
import { PhotoReportScreen } from '../../photos/PhotoReportScreen';
import { changePhotos, goTo } from '../appState';
import type { StepProps } from '../stepProps';

export function Screen({ app }: StepProps) {
  const { photos, project } = app.value;
  const { parsedData } = project;
  const toExport = () => goTo(app, 'export');
  return (
    parsedData && (
      <PhotoReportScreen
        points={parsedData.points}
        photos={photos}
        onPhotosChange={(next) => changePhotos(app, next)}
        onDone={toExport}
        onBack={toExport}
      />
    )
  );
}
