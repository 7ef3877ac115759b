import { correctTypedVertices, draftOfProject, identifyNewVertices } from '../../manual/correctTypedVertices';
import { ManualProjectScreen } from '../../manual/ManualProjectScreen';
import type { ManualDraft } from '../../manual/manualDraft';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { type AppState, changeProject, goTo } from '../appState';
import { openMap } from '../mapActions';
import type { StepProps } from '../stepProps';
import type { AppStep } from '../steps';

export function Screen({ app }: StepProps) {
  // The form has its own state, since it holds what the project can't: half a zone, a vertex that isn't complete.
  const draft = useLatestState(() => draftOfProject(app.latest().project));
  const leave = (step: AppStep) => {
    const last = draft.latest();
    if (last?.zoneText.trim().length === 1) {
      changeProject(app, (open) => correctTypedVertices(open, last, true));
    }
    app.update(dropStrayPhotos);
    goTo(app, step);
  };
  const change = (edit: (latest: ManualDraft) => ManualDraft) => {
    const before = draft.latest();
    if (!before) return;
    const edited = edit(before);
    const next = { ...edited, vertices: identifyNewVertices(edited.vertices) };
    draft.update(() => next);
    const isCorrected =
      next.vertices !== before.vertices ||
      next.zoneText !== before.zoneText ||
      next.hemisphere !== before.hemisphere;
    if (isCorrected) changeProject(app, (open) => correctTypedVertices(open, next));
  };
  return (
    draft.value && (
      <ManualProjectScreen
        isOfProject
        draft={draft.value}
        onDraftChange={change}
        onCreated={() => leave('points-list')}
        onInsertSatellite={(vertices) => openMap(app, { vertices })}
        // While a project is being created "Voltar" leads one step back on that road, later on to its list of points.
        onBack={() => leave(app.latest().pointsListBack === 'edit-vertices' ? 'new-project' : 'points-list')}
      />
    )
  );
}

/** Drops the photos of removed vertices, once the form is left and these can't be restored any more. */
function dropStrayPhotos(state: AppState): AppState {
  const ids = new Set(state.project.parsedData?.points.map(({ id }) => id));
  const kept = [...state.photos].filter(([pointId]) => ids.has(pointId));
  return kept.length === state.photos.size ? state : { ...state, photos: new Map(kept) };
}
