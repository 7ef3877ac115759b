import { GnssQualityScreen } from '../../quality/GnssQualityScreen';
import { goTo, type StepProps } from '../appState';

export function Screen({ app }: StepProps) {
  const { parsedData } = app.value.project;
  return (
    parsedData && (
      <GnssQualityScreen
        points={parsedData.points}
        onContinue={() => goTo(app, 'export')}
        onBack={() => goTo(app, 'diagnosis')}
      />
    )
  );
}
