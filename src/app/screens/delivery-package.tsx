/*
 * Hands the project, as useExportProject prepares it, to the delivery package, together with the
 * SIGEF data of the open project. Without a prepared project nothing is drawn.
 */
import { DeliveryPackageScreen } from '../../reports/packages/DeliveryPackageScreen';
import { goTo } from '../appState';
import { useExportProject } from '../openProject/useExportProject';
import type { StepProps } from '../stepProps';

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
