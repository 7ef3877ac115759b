import { roundToMillimetre } from '../core/numbers';
import type { SurveyPoint } from '../core/records';
import {
  buildManualPoints,
  formatUtmCoordinateSystem,
  type ManualVertex,
  parseZoneNumber,
  readManualSurvey,
} from '../core/survey/manualSurvey';
import type { OpenProject } from '../project/openProject';
import { changePerimeterSelection } from '../project/surveyChanges';
import { emptyManualDraft, type ManualDraft } from './manualDraft';

/** The open project's vertices for the form; undefined if the project wasn't typed. */
export function draftOfProject({ parsedData }: OpenProject): ManualDraft | undefined {
  const typed = parsedData ? readManualSurvey(parsedData) : undefined;
  if (!typed) return undefined;
  const { zone, hemisphere, vertices } = typed;
  return { ...emptyManualDraft, zoneText: String(zone), hemisphere, vertices };
}

/**
 * The project with the corrected vertices. Everything that belongs to a vertex stays with it: its place in the ring,
 * the neighbours of its sides, its photo and the name that it got in the project. A zone of one digit counts only when
 * the screen is left (`isZoneWhole`), since on the way from 22 to 23 the field holds a 2.
 */
export function correctTypedVertices(
  project: OpenProject,
  draft: ManualDraft,
  isZoneWhole = draft.zoneText.trim().length > 1,
): OpenProject {
  const { parsedData, orderedVertices, selectedIds } = project;
  if (!parsedData) return project;
  const zone = isZoneWhole ? parseZoneNumber(draft.zoneText) : undefined;
  const coordinateSystem =
    zone === undefined ? parsedData.info.coordinateSystem : formatUtmCoordinateSystem(zone, draft.hemisphere);
  const earlier = new Map(parsedData.points.map((point) => [point.id, point]));
  const points = buildManualPoints(draft.vertices).map((point) => {
    const { name, e, n, source } = roundToMillimetre(point);
    return { ...(earlier.get(point.id) ?? point), name, e, n, source };
  });
  const corrected = new Map(points.map((point) => [point.id, point]));
  const correctVertex = (vertex: SurveyPoint): SurveyPoint => {
    const point = corrected.get(vertex.id);
    if (!point) return vertex;
    const isRenamed = point.name !== earlier.get(vertex.id)?.name;
    return { ...point, name: isRenamed ? point.name : vertex.name };
  };
  const isWholeRing = selectedIds.size > 0 && parsedData.points.every(({ id }) => selectedIds.has(id));
  const isInRing = ({ id }: SurveyPoint) => selectedIds.has(id) || (isWholeRing && !earlier.has(id));
  return changePerimeterSelection(
    {
      ...project,
      parsedData: { ...parsedData, info: { ...parsedData.info, coordinateSystem }, points },
      orderedVertices: orderedVertices.map(correctVertex),
    },
    new Set(points.filter(isInRing).map(({ id }) => id)),
  );
}

/** Gives the vertices that were added to a project, or have lost their name, an id and a name that no other one has. */
export function identifyNewVertices(vertices: ManualVertex[]): ManualVertex[] {
  if (vertices.every(({ id, name }) => id && name?.trim())) return vertices;
  const names = new Set(vertices.map(({ name }) => name?.trim()));
  const takeFreeName = (place: number): string => {
    const name = `P${place}`;
    if (names.has(name)) return takeFreeName(place + 1);
    names.add(name);
    return name;
  };
  const stem = `man_${Date.now().toString(36)}`;
  return vertices.map((vertex, index) => ({
    ...vertex,
    id: vertex.id ?? `${stem}_${index}`,
    name: vertex.name?.trim() || takeFreeName(index + 1),
  }));
}
