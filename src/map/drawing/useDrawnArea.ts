import { useCallback, useEffect, useMemo, useState } from 'react';
import { isTractStored } from '../../cad/division/projects/lotProjects';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { projectRing } from '../../core/geometry/ringMeasures';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import { outlineOfFeature } from '../../registries/card/featureOutline';
import { shownSurveyId } from '../../registries/imported/surveyFeature';
import { showPlaces } from '../../surface/frameGround';
import type { Surface } from '../../surface/surface';
import type { PixelOf } from '../../surface/view';
import { type LatestState, useLatestState } from '../../ui/hooks/useLatestState';
import { recordMapUsage } from '../usage';
import type { MapNotices } from '../useMapNotices';
import { isSameDrawing, useDrawingDraft } from './drawingDraft';
import {
  type AreaDrawing,
  addVertex,
  insertVertex,
  moveVertex,
  noDrawing,
  removeSelectedVertex,
  undoStep,
} from './drawnArea';
import { type AreaSize, measureArea } from './measureArea';

export interface DrawnArea extends AreaDrawing, DrawingCommands, RoomQuestion, PutAway {
  size: AreaSize;
}

interface DrawingCommands {
  /** The drawing at this very moment, for handlers of touches. */
  latest: () => AreaDrawing;
  add: (place: LatLon, pixelOf: PixelOf) => void;
  /** Adds a vertex on the nearest side, whichever is selected. */
  insert: (place: LatLon, pixelOf: PixelOf) => void;
  /** `before` are the vertices when the finger went down. */
  move: (index: number, place: LatLon, before: readonly RingVertex[]) => void;
  /** Without an index nothing is selected. */
  select: (index?: number) => void;
  /** The first press asks, the second clears. */
  clear: () => void;
  cancelClearing: () => void;
  undo: () => void;
  removeSelected: () => void;
  /** Puts another polygon in place of the drawn one. */
  replace: (vertices: readonly RingVertex[], takenFrom?: PublicFeature) => void;
}

const fullStoreText = 'Este desenho não está sendo guardado: baixe-o antes de sair do mapa.';

export function useDrawnArea(
  { vertices: firstVertices, takenFrom }: Pick<AreaDrawing, 'vertices' | 'takenFrom'>,
  { tell, clear }: Pick<MapNotices, 'tell' | 'clear'>,
): DrawnArea {
  const { value, latest, update } = useLatestState<AreaDrawing>(() => ({
    ...noDrawing,
    vertices: firstVertices,
    takenFrom,
  }));
  const commands = useMemo((): DrawingCommands => {
    const record = (toolId: string, action: string, label: string) =>
      recordMapUsage(toolId, action, label, { vertices: latest().vertices.length });
    return {
      latest,
      add: (place, pixelOf) => update((drawing) => addVertex(drawing, place, pixelOf)),
      insert: (place, pixelOf) => update((drawing) => insertVertex(drawing, place, pixelOf)),
      move: (index, place, before) => update((drawing) => moveVertex(drawing, index, place, before)),
      select: (selected) =>
        update((drawing) => (drawing.selected === selected ? drawing : { ...drawing, selected })),
      clear() {
        const isConfirmed = latest().isClearing;
        record('draw_clear_vertices', isConfirmed ? 'clear' : 'confirm', 'Limpar pontos');
        update((drawing) => (isConfirmed ? noDrawing : { ...drawing, isClearing: true }));
      },
      cancelClearing: () =>
        update((drawing) => (drawing.isClearing ? { ...drawing, isClearing: false } : drawing)),
      undo() {
        record('draw_undo_vertex', 'undo', 'Desfazer ponto');
        update(undoStep);
      },
      removeSelected() {
        if (latest().selected === undefined) return;
        record('draw_delete_vertex', 'delete', 'Excluir vertice');
        update(removeSelectedVertex);
      },
      replace: (vertices, takenFrom) => update(() => ({ ...noDrawing, vertices, takenFrom })),
    };
  }, [latest, update]);
  const size = useMemo(() => measureArea(value.vertices), [value.vertices]);
  const question = useRoomQuestion(latest);
  const { aside, ...putAway } = usePutAway({ latest, update });
  const noteSaved = useCallback(
    (isKept: boolean) => (isKept ? clear('storage') : tell('storage', fullStoreText)),
    [tell, clear],
  );
  // What a review draws on the map is stored with the review, not here.
  useDrawingDraft(aside ?? value, noteSaved);
  return { ...value, size, ...commands, ...question, ...putAway };
}

interface PutAway {
  /** Puts the drawing away while the review of a property draws on the map; it comes back with `takeBack`. */
  setAside: () => void;
  takeBack: () => void;
}

function usePutAway({
  latest,
  update,
}: Pick<LatestState<AreaDrawing>, 'latest' | 'update'>): PutAway & { aside?: AreaDrawing } {
  const [aside, keepAside] = useState<AreaDrawing>();
  return {
    aside,
    setAside() {
      const drawing = latest();
      keepAside((former) => former ?? drawing);
      update(() => noDrawing);
    },
    takeBack() {
      if (aside) update(() => aside);
      keepAside(undefined);
    },
  };
}

/** Whatever replaces a drawing asks for its room first. */
export interface RoomQuestion {
  /**
   * Runs what will replace the drawing: at once, or, for a polygon that is no project yet, when the user agrees. With a
   * reason the user is always asked.
   */
  makeRoom: (work: () => void, reason?: string) => void;
  /** There while the user is being asked whether the drawing may be replaced. */
  roomAsked?: { reason?: string; answer: (isAgreed: boolean) => void };
}

export function useRoomQuestion(latest: () => AreaDrawing): RoomQuestion {
  const [waiting, setWaiting] = useState<{ work: () => void; reason?: string }>();
  return {
    makeRoom(work, reason) {
      const { vertices, takenFrom } = latest();
      const isProject =
        takenFrom?.id === shownSurveyId && isSameDrawing(vertices, outlineOfFeature(takenFrom));
      // A divided tract stays on the map when it and its lots have become projects.
      if (!reason && (vertices.length < 3 || isProject || isTractStored(projectRing(vertices)))) work();
      else setWaiting({ work, reason });
    },
    roomAsked: waiting && {
      reason: waiting.reason,
      answer(isAgreed) {
        setWaiting(undefined);
        if (isAgreed) waiting.work();
      },
    },
  };
}

/** Asks, when the map opens, whether vertices from another screen may replace the unfinished drawing. */
export function useSentVertices(
  { surface, area }: { surface: Surface; area: DrawnArea },
  vertices: readonly RingVertex[] | undefined,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, with what the map was opened with
  useEffect(() => {
    if (!vertices) return;
    area.makeRoom(() => {
      area.replace(vertices);
      // One frame later, when the buttons for the corners are there.
      requestAnimationFrame(() => showPlaces(surface, vertices));
    });
  }, []);
}
