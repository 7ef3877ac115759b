import { useState } from 'react';
import type { ManualVertex } from '../core/manualSurvey';
import type { ManualDraft } from './manualDraft';
import { type EditedRow, takeAllFields, takeEditedRow, type VertexTexts } from './manualFields';

const typedText = (value: number) => String(value).replace('.', ',');

export interface VertexList {
  vertices: ManualVertex[];
  edited: EditedRow | undefined;
  open: (index: number) => void;
  edit: (texts: Partial<VertexTexts>) => void;
  cancel: () => void;
  save: () => void;
  remove: (index: number) => void;
  removed: { vertex: ManualVertex; index: number } | undefined;
  bringBack: () => void;
  /** Takes over what still stands in the fields and answers the whole list; nothing while some of it can't be read. */
  takeAll: () => ManualVertex[] | undefined;
}

/** The listed vertices, one of which can stand in fields to be corrected. */
export function useVertexList(
  draft: ManualDraft,
  onDraftChange: (change: (draft: ManualDraft) => ManualDraft) => void,
  zoneLabel: string | undefined,
  onError: (message: string | undefined) => void,
): VertexList {
  const { vertices } = draft;
  const [edited, setEdited] = useState<EditedRow>();
  const [removed, setRemoved] = useState<VertexList['removed']>();
  const change = (list: ManualVertex[], texts: Partial<ManualDraft> = {}) => {
    if (list !== vertices) {
      onDraftChange((latest) => ({ ...latest, ...texts, vertices: list, usedBy: undefined }));
    }
  };
  /** The list with the corrected row, which is closed. */
  const takeRow = (): ManualVertex[] | undefined => {
    const list = takeEditedRow(vertices, edited, zoneLabel);
    onError(typeof list === 'string' ? list : undefined);
    if (typeof list === 'string') return undefined;
    setEdited(undefined);
    return list;
  };
  return {
    vertices,
    edited,
    open: (index) => {
      const list = takeRow();
      if (!list) return;
      change(list);
      const { e, n, name = '' } = list[index]!;
      setEdited({ index, texts: { eastText: typedText(e), northText: typedText(n), nameText: name } });
    },
    edit: (texts) => setEdited((latest) => latest && { ...latest, texts: { ...latest.texts, ...texts } }),
    cancel: () => {
      setEdited(undefined);
      onError(undefined);
    },
    save: () => change(takeRow() ?? vertices),
    remove: (index) => {
      const list = takeRow();
      if (!list) return;
      setRemoved({ vertex: list[index]!, index });
      change(list.toSpliced(index, 1));
    },
    removed,
    bringBack: () => {
      const list = takeRow();
      if (!list || !removed) return;
      change(list.toSpliced(removed.index, 0, removed.vertex));
      setRemoved(undefined);
    },
    takeAll: () => {
      const list = takeAllFields(draft, edited, zoneLabel);
      onError(typeof list === 'string' ? list : undefined);
      if (typeof list === 'string') return undefined;
      setEdited(undefined);
      change(list, { eastText: '', northText: '', nameText: '' });
      return list;
    },
  };
}
