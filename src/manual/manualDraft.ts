import { isRecord } from '../core/isRecord';
import type { Hemisphere, ManualVertex } from '../core/manualSurvey';
import { loadDraft } from '../project/projectStore';

/** What is typed for a manual project; it outlasts a look at another screen and the program's end. */
export interface ManualDraft {
  zoneText: string;
  hemisphere: Hemisphere;
  vertices: ManualVertex[];
  /** The next vertex and the pasted list as they stand in their fields. */
  eastText: string;
  northText: string;
  nameText: string;
  pastedText: string;
  /** The project that was made of it: once that is stored, the next one begins without these vertices. */
  usedBy?: string;
}

const emptyTexts = { zoneText: '22', eastText: '', northText: '', nameText: '', pastedText: '' };
export const emptyManualDraft: ManualDraft = { ...emptyTexts, hemisphere: 'S', vertices: [] };

function isVertex(value: unknown): value is ManualVertex {
  return isRecord(value) && Number.isFinite(value.e) && Number.isFinite(value.n);
}

/** The stored one of the user whose projects are shown. */
export function loadManualDraft(): ManualDraft {
  const stored = loadDraft();
  // Earlier versions kept it so after its project was stored.
  if (!isRecord(stored) || stored.isUsed === true) return emptyManualDraft;
  const draft: ManualDraft = { ...emptyManualDraft, ...stored };
  const isDraft =
    Object.keys(emptyTexts).every((name) => typeof draft[name as keyof typeof emptyTexts] === 'string') &&
    Array.isArray(draft.vertices) &&
    draft.vertices.every(isVertex);
  return isDraft ? draft : emptyManualDraft;
}
