import { PhotoReportScreen } from '../../photos/PhotoReportScreen';
import { changePhotos, goTo, type StepProps } from '../appState';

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
