import type { CadEntity, CadVertex } from '../../core/drawing/drawing';
import { latLonToTile } from '../../core/earth/webMercator';
import { findInteriorPoint } from '../../core/geometry/interiorPoint';
import { areBoxesApart, isPointInRing, type PlanePoint, signedRingArea } from '../../core/geometry/ring';
import { squaredDistanceToRing } from '../../core/geometry/segment';
import type { LatLon } from '../../core/records';
import { extentOf, type SurfaceView } from '../../surface/view';
import { partByVisibility, perimeterLayerId } from '../drawing/cadModel';
import { getEntityShape } from '../drawing/entityShape';
import type { EditorState } from './editorState';

/** What is being drawn has no id yet. */
const draftId = 'draft';

interface FoundOutline {
  figure: CadEntity;
  /** It is still being drawn. */
  isDraft: boolean;
  /** It was there when the editor opened, and nobody selected or changed it since. */
  isOld: boolean;
  /** Another one in view may be meant, or it can't be seen itself: the user is shown it before a paper is made. */
  isDoubtful: boolean;
}

/**
 * The one answer to which outline is meant, for papers, lots and the map: the selected one; else what is being
 * drawn; else one that was drawn or changed since the editor opened; else one that was there. Never a hidden one.
 */
export function findOutline(
  state: Pick<EditorState, 'drawing' | 'draft' | 'activeLayerId' | 'tool' | 'selection' | 'opened'>,
  view: SurfaceView,
): FoundOutline | undefined {
  const all = listOutlines(state);
  const properties = leaveOutParts(all);
  const isOld = (figure: CadEntity) => state.opened.has(figure);
  const selected = all.filter(({ id }) => state.selection.includes(id));
  const touched = properties.filter((figure) => !isOld(figure));
  // A line that is being drawn may be a fence.
  const isOpen = ({ id, closed }: CadEntity) => !closed || (id === draftId && state.tool === 'line');
  const inHand = properties.filter((figure) => figure.id === draftId && !isOpen(figure));
  const [meant] = [selected, inHand, touched, properties].filter(({ length }) => length > 0);
  if (!meant) return undefined;
  const figure = chooseOutline(meant, view, isOpen);
  const isSeen = isInView(view);
  const rivals = selected.length > 0 ? selected : properties;
  return {
    figure,
    isDraft: figure.id === draftId,
    isOld: selected.length === 0 && isOld(figure),
    isDoubtful: !isSeen(figure) || rivals.some((other) => other !== figure && isSeen(other)),
  };
}

/** Every figure that can be seen and encloses an area, with what is being drawn as the last one. */
function listOutlines({
  drawing,
  draft,
  activeLayerId,
}: Pick<EditorState, 'drawing' | 'draft' | 'activeLayerId'>): CadEntity[] {
  const outlines = partByVisibility(drawing).visible.filter(
    ({ type, vertices }) => type === 'polygon' && vertices.length >= 3,
  );
  return draft.length < 3 ? outlines : [...outlines, drawnFigure(draft, activeLayerId)];
}

const drawnFigure = (vertices: readonly CadVertex[], layerId: string): CadEntity => ({
  id: draftId,
  type: 'polygon',
  layerId,
  vertices,
  closed: true,
});

/** Houses, lots and ponds of other layers belong to the property around them. */
function leaveOutParts(outlines: readonly CadEntity[]): CadEntity[] {
  const isPerimeter = ({ layerId }: CadEntity) => layerId === perimeterLayerId;
  const perimeters = outlines.filter(isPerimeter);
  return outlines.filter(
    (outline) => isPerimeter(outline) || !perimeters.some((around) => isFigureWithin(outline, around)),
  );
}

function isFigureWithin(figure: CadEntity, around: CadEntity): boolean {
  if (areBoxesApart(getEntityShape(figure).box, getEntityShape(around).box)) return false;
  return isRingWithin(figure.vertices, around.vertices);
}

/** Whether a ring is a part of another one; both may have sides in common. */
export function isRingWithin(ring: readonly LatLon[], around: readonly LatLon[]): boolean {
  const [inner, outer] = [toWorldRing(ring), toWorldRing(around)];
  const isSmaller = Math.abs(signedRingArea(inner)) < Math.abs(signedRingArea(outer));
  return isSmaller && isPointInRing(findInteriorPoint(inner), outer);
}

const toWorldRing = (ring: readonly LatLon[]): PlanePoint[] =>
  ring.map(({ lat, lon }) => latLonToTile(lat, lon, 0));

/** The nearest to the middle of the view; of several around it one on the perimeter's own layer, then the largest. */
function chooseOutline(
  outlines: readonly CadEntity[],
  view: SurfaceView,
  isLast: (figure: CadEntity) => boolean,
): CadEntity {
  const middle = latLonToTile(view.lat, view.lon, 0);
  const ranked = outlines.map((figure) => {
    const ring = toWorldRing(figure.vertices);
    return {
      figure,
      rank: [
        Number(isLast(figure)),
        squaredDistanceToRing(middle, ring),
        Number(figure.layerId !== perimeterLayerId),
        -Math.abs(signedRingArea(ring)),
      ],
    };
  });
  const first = ranked.reduce((best, other) => (isBefore(other.rank, best.rank) ? other : best));
  return first.figure;
}

function isBefore(rank: readonly number[], other: readonly number[]): boolean {
  const place = rank.findIndex((value, i) => value !== other[i]);
  return place !== -1 && rank[place]! < other[place]!;
}

/** Tells whether any of a figure can be seen. */
function isInView(view: SurfaceView): (figure: CadEntity) => boolean {
  const [west, south, east, north] = extentOf(view);
  const low = latLonToTile(north, west, 0);
  const high = latLonToTile(south, east, 0);
  const seen = { minX: low.x, minY: low.y, maxX: high.x, maxY: high.y };
  return (figure) => !areBoxesApart(getEntityShape(figure).box, seen);
}

/** The outline under a finger, the smallest first; another tap there goes on to the one around it. */
export function chooseOutlineAt(state: EditorState, place: LatLon): EditorState {
  const { x, y } = latLonToTile(place.lat, place.lon, 0);
  const around = listOutlines(state)
    .filter(({ id, vertices }) => id !== draftId && isPointInRing({ x, y }, toWorldRing(vertices)))
    .map((figure) => ({ id: figure.id, area: Math.abs(signedRingArea(toWorldRing(figure.vertices))) }))
    .sort((a, b) => a.area - b.area);
  if (around.length === 0) return state;
  const next = around.findIndex(({ id }) => state.selection.includes(id)) + 1;
  return { ...state, selection: [around[next % around.length]!.id], selectedVertex: undefined };
}

/** The closed figure that is divided, or whose corners are listed. */
export function findPerimeterPolygon(
  state: Parameters<typeof findOutline>[0],
  view: SurfaceView,
): CadEntity | undefined {
  const outline = findOutline(state, view);
  return outline?.isDraft ? undefined : outline?.figure;
}
