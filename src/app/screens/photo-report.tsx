import { PhotoReportScreen } from '../../photos/PhotoReportScreen';
import { changeProject, goTo, type StepProps } from '../appState';

export function Screen({ app }: StepProps) {
  const { parsedData, photos } = app.value.project;
  const toExport = () => goTo(app, 'export');
  return (
    parsedData && (
      <PhotoReportScreen
        points={parsedData.points}
        photos={photos}
        onPhotosChange={(next) => changeProject(app, (open) => ({ ...open, photos: next }))}
        onDone={toExport}
        onBack={toExport}
      />
    )
  );
}
