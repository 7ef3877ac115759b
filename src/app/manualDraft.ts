import { isRecord } from '../core/isRecord';
import type { Hemisphere, ManualVertex } from '../core/manualSurvey';
import { loadDraft } from '../project/store';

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
  /** A project was made of it as it stands. */
  isUsed: boolean;
}

const emptyTexts = { zoneText: '22', eastText: '', northText: '', nameText: '', pastedText: '' };
export const emptyManualDraft: ManualDraft = { ...emptyTexts, hemisphere: 'S', vertices: [], isUsed: false };

function isVertex(value: unknown): value is ManualVertex {
  return isRecord(value) && Number.isFinite(value.e) && Number.isFinite(value.n);
}

/** The stored one of the user whose projects are shown. */
export function loadManualDraft(): ManualDraft {
  const stored = loadDraft();
  const draft: ManualDraft = { ...emptyManualDraft, ...(isRecord(stored) && stored) };
  const isDraft =
    Object.keys(emptyTexts).every((name) => typeof draft[name as keyof typeof emptyTexts] === 'string') &&
    Array.isArray(draft.vertices) &&
    draft.vertices.every(isVertex);
  return isDraft ? draft : emptyManualDraft;
}
