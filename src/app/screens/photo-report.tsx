import { PhotoReportScreen } from '../../photos/PhotoReportScreen';
import { goTo, type StepProps } from '../appState';

export function Screen({ app }: StepProps) {
  const { photos, project } = app.value;
  const { parsedData } = project;
  const toExport = () => goTo(app, 'export');
  return (
    parsedData && (
      <PhotoReportScreen
        points={parsedData.points}
        photos={photos}
        onPhotosChange={(next) => app.update((state) => ({ ...state, photos: next }))}
        onDone={toExport}
        onBack={toExport}
      />
    )
  );
}
