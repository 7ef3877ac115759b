import { isRecord } from '../core/isRecord';
import type { Hemisphere, ManualVertex } from '../core/manualSurvey';
import { loadDraft } from '../project/store';

/** What is typed for a manual project; it outlasts a look at another screen and the program's end. */
export interface ManualDraft {
  zoneText: string;
  hemisphere: Hemisphere;
  vertices: ManualVertex[];
  /** A project was made of it as it stands. */
  isUsed: boolean;
}

export const emptyManualDraft: ManualDraft = { zoneText: '22', hemisphere: 'S', vertices: [], isUsed: false };

function isVertex(value: unknown): value is ManualVertex {
  return isRecord(value) && Number.isFinite(value.e) && Number.isFinite(value.n);
}

/** The stored one of the user whose projects are shown. */
export function loadManualDraft(): ManualDraft {
  const stored = loadDraft();
  const isDraft =
    isRecord(stored) &&
    typeof stored.zoneText === 'string' &&
    Array.isArray(stored.vertices) &&
    stored.vertices.every(isVertex);
  return isDraft ? { ...emptyManualDraft, ...stored } : emptyManualDraft;
}
