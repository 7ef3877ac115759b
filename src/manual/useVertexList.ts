import { useState } from 'react';
import type { ManualVertex } from '../core/survey/manualSurvey';
import { type ChangeDraft, changeGround, type ManualDraft } from './manualDraft';
import {
  type EditedRow,
  emptyVertexTexts,
  type TakenList,
  takeEditedRow,
  takeNewVertex,
  type VertexTexts,
} from './manualFields';

interface RemovedVertex {
  vertex: ManualVertex;
  /** Where it stood in the list. */
  index: number;
}

export interface VertexList {
  vertices: ManualVertex[];
  edited: EditedRow | undefined;
  open: (index: number) => void;
  edit: (texts: Partial<VertexTexts>) => void;
  cancel: () => void;
  /** Takes over the corrected row and returns the list; undefined if that row is invalid. */
  save: () => ManualVertex[] | undefined;
  remove: (index: number) => void;
  /** The vertex that was removed last, and is the next to come back. */
  removed: RemovedVertex | undefined;
  bringBack: () => void;
  /** Does the same with all that still stands in fields. */
  takeAll: () => ManualVertex[] | undefined;
}

/** The list of vertices, one of which can be corrected in fields. */
export function useVertexList(
  draft: ManualDraft,
  onDraftChange: ChangeDraft,
  zoneLabel: string | undefined,
  onError: (message: string | undefined) => void,
): VertexList {
  const { vertices } = draft;
  const [edited, setEdited] = useState<EditedRow>();
  const [allRemoved, setAllRemoved] = useState<readonly RemovedVertex[]>([]);
  const removed = allRemoved.at(-1);
  const change = (list: ManualVertex[], texts: Partial<ManualDraft> = {}) => {
    if (list !== vertices) onDraftChange((latest) => changeGround(latest, { ...texts, vertices: list }));
  };
  /** Closes the fields of the corrected row if what they hold can be taken over; else says why not. */
  const settle = (list: TakenList): ManualVertex[] | undefined => {
    onError(list.isTaken ? undefined : list.problem);
    if (!list.isTaken) return undefined;
    setEdited(undefined);
    return list.vertices;
  };
  const takeRow = () => settle(takeEditedRow(vertices, edited, zoneLabel));
  return {
    vertices,
    edited,
    open: (index) => {
      const list = takeRow();
      const vertex = list?.[index];
      if (!list || !vertex) return;
      change(list);
      const { e, n, name = '' } = vertex;
      setEdited({ index, texts: { eastText: typedText(e), northText: typedText(n), nameText: name } });
    },
    edit: (texts) => setEdited((latest) => latest && { ...latest, texts: { ...latest.texts, ...texts } }),
    cancel: () => {
      setEdited(undefined);
      onError(undefined);
    },
    save: () => {
      const list = takeRow();
      if (list) change(list);
      return list;
    },
    remove: (index) => {
      const list = takeRow();
      const vertex = list?.[index];
      if (!list || !vertex) return;
      setAllRemoved((before) => [...before, { vertex, index }]);
      change(list.toSpliced(index, 1));
    },
    removed,
    bringBack: () => {
      const list = takeRow();
      if (!list || !removed) return;
      change(list.toSpliced(removed.index, 0, removed.vertex));
      setAllRemoved(allRemoved.slice(0, -1));
    },
    takeAll: () => {
      const corrected = takeRow();
      if (!corrected) return undefined;
      const all = settle(takeNewVertex({ ...draft, vertices: corrected }, zoneLabel));
      // A correction stays also where a half-typed new vertex keeps the user here.
      change(all ?? corrected, all && emptyVertexTexts);
      return all;
    },
  };
}

const typedText = (value: number) => String(value).replace('.', ',');
