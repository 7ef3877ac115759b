/*
 * Edits the confrontantes of the open project; each change replaces the whole list.
 */
import { ConfrontantesScreen } from '../../workflow/ConfrontantesScreen';
import { changeProject, goTo } from '../appState';
import { usePolygon } from '../openProject/usePolygon';
import type { StepProps } from '../stepProps';
import { backToExport } from '../wayBack';

export function Screen({ app }: StepProps) {
  const polygon = usePolygon(app.value);
  // With a detour from the export screen both buttons lead back there; without one they lead on to
  // 'result' or back to 'property-info'.
  const { detour } = app.value;
  return (
    polygon && (
      <ConfrontantesScreen
        polygon={polygon}
        confrontantes={app.value.project.confrontantes}
        onChange={(list) => changeProject(app, (open) => ({ ...open, confrontantes: list }))}
        onNext={() => goTo(app, detour?.back ?? 'result')}
        nextLabel={detour ? backToExport : undefined}
        onBack={() => goTo(app, detour?.back ?? 'property-info')}
      />
    )
  );
}
