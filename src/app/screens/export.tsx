import { hasBackend } from '../../platform/backend';
import { ExportScreen } from '../../reports/ExportScreen';
import { changeProject, goTo, type StepProps } from '../appState';
import { showProjectOnMap } from '../mapActions';
import { useExportProject } from '../usePolygon';

export function Screen({ app, account, onDiscard }: StepProps) {
  const { meta, sigefProvided, temporalSurveys } = app.value.project;
  // A property's review through the years goes on where its ground is seen; for that many take a parcel from a registry.
  const isOfMap =
    meta?.origin === 'satellite' || meta?.origin === 'public' || Object.keys(temporalSurveys).length > 0;
  const project = useExportProject(app.value);
  return (
    project && (
      <ExportScreen
        {...project}
        initialSigefProvided={sigefProvided}
        onSigefProvided={(data) => changeProject(app, (open) => ({ ...open, sigefProvided: data }))}
        onPhotoReport={() => goTo(app, 'photo-report')}
        onDeliveryPackage={() => goTo(app, 'delivery-package')}
        onEditConfrontantes={() => goTo(app, 'confrontantes')}
        onReturnToSatellite={isOfMap ? () => showProjectOnMap(app) : undefined}
        onOpenAccount={hasBackend() ? account.openAccountOrLogin : undefined}
        onBack={() => goTo(app, 'result')}
        onHome={onDiscard}
      />
    )
  );
}
