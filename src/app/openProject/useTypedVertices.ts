import { correctTypedVertices, draftOfProject, identifyNewVertices } from '../../manual/correctTypedVertices';
import type { ManualDraft } from '../../manual/manualDraft';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { type App, type AppState, changeProject } from '../appState';

/**
 * The form in which a typed project's vertices are corrected. It has its own state, since it holds what the project
 * can't: half a zone, a vertex that isn't complete.
 */
export function useTypedVertices(app: App) {
  const draft = useLatestState(() => draftOfProject(app.latest().project));
  return {
    draft: draft.value,

    change(edit: (latest: ManualDraft) => ManualDraft) {
      const before = draft.latest();
      if (!before) return;
      const edited = edit(before);
      const next = { ...edited, vertices: identifyNewVertices(edited.vertices) };
      draft.update(() => next);
      if (isCorrected(before, next)) changeProject(app, (open) => correctTypedVertices(open, next));
    },

    /** To be called when the form is left: nothing is half-typed any more. */
    finish() {
      const last = draft.latest();
      if (last?.zoneText.trim().length === 1) {
        changeProject(app, (open) => correctTypedVertices(open, last, true));
      }
      app.update(dropStrayPhotos);
    },
  };
}

/** Whether the project differs, too; the rest of the form is half-typed text. */
const isCorrected = (before: ManualDraft, next: ManualDraft) =>
  next.vertices !== before.vertices ||
  next.zoneText !== before.zoneText ||
  next.hemisphere !== before.hemisphere;

/** Drops the photos of removed vertices, once the form is left and these can't be restored any more. */
function dropStrayPhotos(state: AppState): AppState {
  const ids = new Set(state.project.parsedData?.points.map(({ id }) => id));
  const kept = [...state.photos].filter(([pointId]) => ids.has(pointId));
  return kept.length === state.photos.size ? state : { ...state, photos: new Map(kept) };
}
