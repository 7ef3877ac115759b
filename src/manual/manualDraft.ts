import { isRecord } from '../core/checks';
import type { ManualVertex } from '../core/survey/manualSurvey';
import type { Hemisphere } from '../core/systems/utmZones';
import { loadDraft } from '../project/draftStore';

/** What is typed for a manual project. It is stored, so that it survives a look at another screen and a restart. */
export interface ManualDraft {
  zoneText: string;
  hemisphere: Hemisphere;
  vertices: ManualVertex[];
  /** The texts in the fields of the next vertex and of the pasted list. */
  eastText: string;
  northText: string;
  nameText: string;
  pastedText: string;
  /** The id of the project made from these vertices. Once it is stored, the form begins empty. */
  usedBy?: string;
}

/** Changes the latest draft, which several fields may have changed since. */
export type ChangeDraft = (change: (draft: ManualDraft) => ManualDraft) => void;

/** Other vertices, or another zone: the project that was made from the draft is no longer the same ground. */
export const changeGround = (draft: ManualDraft, change: Partial<ManualDraft>): ManualDraft => ({
  ...draft,
  ...change,
  usedBy: undefined,
});

const emptyTexts = { zoneText: '22', eastText: '', northText: '', nameText: '', pastedText: '' };
export const emptyManualDraft: ManualDraft = { ...emptyTexts, hemisphere: 'S', vertices: [] };

function isVertex(value: unknown): value is ManualVertex {
  return isRecord(value) && Number.isFinite(value.e) && Number.isFinite(value.n);
}

/** The stored draft of the present user. */
export function loadManualDraft(): ManualDraft {
  const stored = loadDraft();
  // Earlier versions marked a draft as used when its project was stored, instead of deleting it.
  if (!isRecord(stored) || stored.isUsed === true) return emptyManualDraft;
  const draft: ManualDraft = { ...emptyManualDraft, ...stored };
  const isDraft =
    Object.keys(emptyTexts).every((name) => typeof draft[name as keyof typeof emptyTexts] === 'string') &&
    Array.isArray(draft.vertices) &&
    draft.vertices.every(isVertex);
  return isDraft ? draft : emptyManualDraft;
}
