import type { PolygonGeometry, PublicFeature } from '../../core/earth/publicFeature';
import type { ImportedBoundary, LatLon, ParsedData, SurveyPoint } from '../../core/records';
import { buildImportFromFeature } from '../../registries/card/featureImport';
import { isOutlineOf } from '../../temporal/review/record/surveyAreas';

/**
 * The survey of a corrected outline, with what the original feature tells of owner, registration and neighbours.
 * Undefined when the drawing is of other land by now.
 */
export function carryParcelFacts(
  survey: ParsedData,
  ring: readonly LatLon[],
  feature: PublicFeature,
): ParsedData | undefined {
  const drawn: PolygonGeometry = { type: 'Polygon', coordinates: [ring.map(({ lat, lon }) => [lon, lat])] };
  if (!isOutlineOf(feature.geometry, drawn)) return undefined;
  const { points, boundaries, prefilledInfo, importedSigef } = buildImportFromFeature(feature);
  return {
    ...survey,
    prefilledInfo,
    importedSigef,
    boundaries: boundaries && followCorners(boundaries, points, survey.points),
  };
}

/**
 * The neighbours of the sides, given to the corners of the corrected outline: these are found by their places, and
 * moved ones by their order, as long as none was added or removed.
 */
function followCorners(
  boundaries: readonly ImportedBoundary[],
  before: readonly SurveyPoint[],
  after: readonly SurveyPoint[],
): ImportedBoundary[] {
  const placeOf = ({ e, n }: SurveyPoint) => `${e.toFixed(3)} ${n.toFixed(3)}`;
  const idAt = new Map(after.map((point) => [placeOf(point), point.id]));
  const formerPlaces = new Set(before.map(placeOf));
  const movedIds =
    before.length === after.length
      ? after.map((point) => (formerPlaces.has(placeOf(point)) ? undefined : point.id))
      : [];
  const idOf = new Map(before.map((point, index) => [point.id, idAt.get(placeOf(point)) ?? movedIds[index]]));
  return boundaries.flatMap((boundary) => {
    const [fromPointId, toPointId] = [idOf.get(boundary.fromPointId), idOf.get(boundary.toPointId)];
    return fromPointId && toPointId ? { ...boundary, fromPointId, toPointId } : [];
  });
}
