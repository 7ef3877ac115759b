import { useCallback, useMemo, useState } from 'react';
import type { PublicFeature } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';
import { computeRingAreaEn, computeRingPerimeterEn, type PlaneVertex } from '../../core/ringGeometry';
import { detectPolygonOrientation } from '../../core/ringOrientation';
import { projectRing } from '../../core/surveyFromRing';
import type { Pixel } from '../../surface/view';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { recordMapUsage } from '../usage';
import type { MapNotices } from '../useMapNotices';
import { useDrawingDraft } from './drawingDraft';
import {
  type AreaDrawing,
  type AreaVertex,
  addVertex,
  insertVertex,
  moveVertex,
  noDrawing,
  removeSelectedVertex,
  undoStep,
} from './drawnArea';

export interface DrawnArea extends AreaDrawing {
  /** The vertices in UTM metres, rounded as in the documents: so sides, perimeter and area agree with those. */
  positions: readonly PlaneVertex[];
  areaM2: number;
  perimeterM: number;
  /** The outline crosses or touches itself: its area means nothing. */
  isCrossed: boolean;
  /** The drawing at this very moment, for handlers of touches. */
  latest: () => AreaDrawing;
  add: (place: LatLon, pixelOf: (place: LatLon) => Pixel) => void;
  /** Adds a vertex on the nearest side, whichever is selected. */
  insert: (place: LatLon, pixelOf: (place: LatLon) => Pixel) => void;
  /** `before` are the vertices when the finger went down. */
  move: (index: number, place: LatLon, before: readonly AreaVertex[]) => void;
  /** Without an index nothing is selected. */
  select: (index?: number) => void;
  /** The first press asks, the second clears. */
  clear: () => void;
  cancelClearing: () => void;
  undo: () => void;
  removeSelected: () => void;
  /** Runs what will replace the drawing: at once, or, for a polygon that is no project yet, when the user agrees. */
  makeRoom: (work: () => void) => void;
  /** The user is being asked whether the drawing may be replaced. */
  isAskingForRoom: boolean;
  answerForRoom: (isAgreed: boolean) => void;
  /** Puts another polygon in place of the drawn one. */
  replace: (vertices: readonly AreaVertex[], takenFrom?: PublicFeature) => void;
  /** Puts the drawing away while the review of a property draws on the map; it comes back with `takeBack`. */
  setAside: () => void;
  takeBack: () => void;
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
  const [aside, setAside] = useState<AreaDrawing>();
  const [waiting, setWaiting] = useState<{ work: () => void }>();
  const actions = useMemo(() => {
    const record = (toolId: string, action: string, label: string) =>
      recordMapUsage(toolId, action, label, { vertices: latest().vertices.length });
    return {
      latest,
      add: (place: LatLon, pixelOf: (place: LatLon) => Pixel) =>
        update((drawing) => addVertex(drawing, place, pixelOf)),
      insert: (place: LatLon, pixelOf: (place: LatLon) => Pixel) =>
        update((drawing) => insertVertex(drawing, place, pixelOf)),
      move: (index: number, place: LatLon, before: readonly AreaVertex[]) =>
        update((drawing) => moveVertex(drawing, index, place, before)),
      select: (selected?: number) =>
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
      makeRoom(work: () => void) {
        if (latest().vertices.length < 3) work();
        else setWaiting({ work });
      },
      replace: (vertices: readonly AreaVertex[], takenFrom?: PublicFeature) =>
        update(() => ({ ...noDrawing, vertices, takenFrom })),
      setAside() {
        const drawing = latest();
        setAside((former) => former ?? drawing);
        update(() => noDrawing);
      },
    };
  }, [latest, update]);
  const takeBack = () => {
    if (aside) update(() => aside);
    setAside(undefined);
  };
  const answerForRoom = (isAgreed: boolean) => {
    setWaiting(undefined);
    if (isAgreed) waiting?.work();
  };
  const { vertices } = value;
  // What a review draws on the map is stored with the review, not here.
  useDrawingDraft(
    aside ?? value,
    useCallback(
      (isKept: boolean) => (isKept ? clear('storage') : tell('storage', fullStoreText)),
      [tell, clear],
    ),
  );
  const size = useMemo(() => {
    const positions = projectRing(vertices);
    return {
      positions,
      areaM2: vertices.length < 3 ? 0 : computeRingAreaEn(positions),
      perimeterM: vertices.length < 2 ? 0 : computeRingPerimeterEn(positions),
      isCrossed: vertices.length > 3 && detectPolygonOrientation(positions) === 'indeterminate',
    };
  }, [vertices]);
  return {
    ...value,
    ...size,
    ...actions,
    isAskingForRoom: waiting !== undefined,
    answerForRoom,
    takeBack,
  };
}
