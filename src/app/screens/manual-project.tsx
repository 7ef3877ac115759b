/*
 * Shows the form for a project typed by hand. Its draft lives in the app state, each change being
 * a function applied to the draft of that moment, so it doesn't depend on this screen staying
 * mounted.
 */
import { ManualProjectScreen } from '../../manual/ManualProjectScreen';
import { goTo } from '../appState';
import { openMap } from '../mapActions';
import { startManualProject } from '../openProject/projectActions';
import type { StepProps } from '../stepProps';

export function Screen({ app }: StepProps) {
  return (
    <ManualProjectScreen
      draft={app.value.manualDraft}
      onDraftChange={(change) =>
        app.update((state) => ({ ...state, manualDraft: change(state.manualDraft) }))
      }
      onCreated={(parsedData) => startManualProject(app, parsedData)}
      onInsertSatellite={(vertices) => openMap(app, { vertices })}
      onBack={() => goTo(app, 'new-project')}
    />
  );
}
