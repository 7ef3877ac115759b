/*
 * Joins the export screen to the open project and the steps around it. Corrections are detours:
 * goTo is given back 'export', so that the confrontantes screen, for example, returns here and not
 * to 'result'. Without a backend the screen gets no way to an account.
 */
import { hasBackend } from '../../platform/backend/backend';
import { changeSigefData } from '../../project/openProject';
import { ExportScreen } from '../../reports/exportScreen/ExportScreen';
import { changeProject, goTo } from '../appState';
import { wayToMap } from '../mapActions';
import { useExportProject } from '../openProject/useExportProject';
import type { StepProps } from '../stepProps';

export function Screen({ app, account, onDiscard }: StepProps) {
  // A project may have no meta; it then counts as not traced.
  const { meta, sigefProvided } = app.value.project;
  const project = useExportProject(app.value);
  return (
    project && (
      <ExportScreen
        {...project}
        initialSigefProvided={sigefProvided}
        onSigefProvided={(data) => changeProject(app, (open) => changeSigefData(open, data))}
        onPhotoReport={() => goTo(app, 'photo-report')}
        onDeliveryPackage={() => goTo(app, 'delivery-package')}
        onEditConfrontantes={() => goTo(app, 'confrontantes', { back: 'export' })}
        onEditInfo={(name) => goTo(app, 'property-info', { field: name, back: 'export' })}
        onReturnToSatellite={wayToMap(app)}
        isTraced={meta?.origin === 'satellite'}
        onOpenAccount={hasBackend() ? account.openAccountOrLogin : undefined}
        onBack={() => goTo(app, 'result')}
        onHome={onDiscard}
      />
    )
  );
}
