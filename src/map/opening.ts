import { hasAppliedLots } from '../cad/division/appliedLots';
import { bboxesOverlap, boxOfPlaces } from '../core/earth/lonLatBox';
import type { PublicFeature } from '../core/earth/publicFeature';
import { haveCommonLand } from '../core/geometry/commonGround';
import type { RingVertex } from '../core/survey/ringVertex';
import { outlineOfFeature } from '../registries/card/featureOutline';
import type { KeptSurveys } from '../temporal/review/surveySession';
import { isSameDrawing, loadDrawingDraft, loadTakenFrom } from './drawing/drawingDraft';
import type { AreaDrawing } from './drawing/drawnArea';
import type { MapMode, SoughtTool } from './useMapMode';

/** The public layers that the map can open with. */
export type FirstLayer = 'car' | 'sigef' | 'ibge' | 'ambiental';

/** What the screen before sends the user to the map for. */
export interface MapOpening {
  /** It is switched on. */
  initialLayer?: FirstLayer;
  /** The tool whose button is highlighted. */
  initialTool?: SoughtTool;
  /** The drawing begins with these, unless there are features. */
  initialVertices?: readonly RingVertex[];
  initialFeatures?: readonly PublicFeature[];
}

export interface FirstDrawing extends Pick<AreaDrawing, 'vertices' | 'takenFrom'> {
  /** Vertices that take the place of the drawn ones when the user agrees. */
  waiting?: readonly RingVertex[];
}

/**
 * What the map begins with. Vertices that another screen sends never replace an unfinished drawing without a question.
 */
export function chooseFirstDrawing(
  draft: readonly RingVertex[],
  sent: readonly RingVertex[] = [],
): FirstDrawing {
  if (sent.length === 0) return { vertices: draft };
  const isLoss = draft.length >= 3 && !isSameDrawing(draft, sent);
  return isLoss ? { vertices: draft, waiting: sent } : { vertices: sent };
}

/** The user's unfinished drawing, or the vertices that another screen sent. Beside sent features only the former. */
export function loadFirstDrawing({ initialFeatures = [], initialVertices }: MapOpening): FirstDrawing {
  const draft = loadDrawingDraft();
  const chosen = chooseFirstDrawing(draft, initialFeatures.length > 0 ? [] : initialVertices);
  return { ...chosen, takenFrom: chosen.vertices === draft ? loadTakenFrom() : undefined };
}

/**
 * What the first tap does: it must not draw a corner where the user means to tap on a parcel or a lot. A review that
 * goes on after a reload was begun on a parcel's card: when it is closed the map goes back to selecting.
 */
export function chooseFirstMode(
  {
    initialTool,
    initialLayer,
    initialFeatures = [],
    reviews,
  }: MapOpening & { reviews?: Pick<KeptSurveys, 'reviewed'> },
  drawn: readonly RingVertex[],
): MapMode {
  if (initialTool === 'navigate') return 'navigate';
  if (reviews?.reviewed) return 'select-public';
  const isDrawnThere =
    drawn.length > 0 && initialFeatures.length === 1 && isDrawnOn(initialFeatures[0]!, drawn);
  const isForAreas = initialLayer !== undefined || (initialFeatures.length > 0 && !isDrawnThere);
  if (isForAreas) return 'select-public';
  return hasAppliedLots(drawn) ? 'pan' : 'draw';
}

/** Whether the drawing is about this property, and not left over from another one. */
function isDrawnOn(feature: PublicFeature, drawn: readonly RingVertex[]): boolean {
  const outline = outlineOfFeature(feature);
  return drawn.length < 3
    ? bboxesOverlap(boxOfPlaces(outline), boxOfPlaces(drawn))
    : haveCommonLand(outline, drawn);
}
