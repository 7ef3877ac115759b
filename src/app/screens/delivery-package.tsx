import { DeliveryPackageScreen } from '../../reports/DeliveryPackageScreen';
import { goTo, type StepProps } from '../appState';
import { useExportProject } from '../openProject/useExportProject';

export function Screen({ app }: StepProps) {
  const project = useExportProject(app.value);
  return (
    project && (
      <DeliveryPackageScreen
        {...project}
        sigefProvided={app.value.project.sigefProvided}
        onBack={() => goTo(app, 'export')}
      />
    )
  );
}
