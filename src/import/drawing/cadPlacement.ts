import { type DrawingUnit, findDrawingUnit, isSurveyedPlace } from '../../core/drawing/drawingUnits';
import { extentDiagonal, findBox, type PlanePoint } from '../../core/geometry/ring';
import {
  findNamedDatum,
  findRemarkedSystem,
  findUnreadDatum,
  mayNameSystem,
} from '../../core/systems/namedSystem';
import { isEasting, isNorthing, leastEasting } from '../../core/systems/utmZones';
import type { ImportIssue } from '../results';
import { describeUnreadDatum } from '../surveyNotices';
import { isOnEarth } from '../writtenAngles';
import type { CadDrawing, CadPoint, CadPolyline } from './cadRecords';

/** What a drawing's numbers mean: places on the ground in metres or degrees, or nothing. */

export const hasFinitePosition = ({ x, y }: PlanePoint) => Number.isFinite(x) && Number.isFinite(y);

/** The drawing without what stands nowhere: a coordinate counts only when it is a finite number. */
export function keepFinitePositions(drawing: CadDrawing): CadDrawing {
  return {
    ...drawing,
    polylines: drawing.polylines.map((polyline) =>
      polyline.vertices.every(hasFinitePosition)
        ? polyline
        : { ...polyline, vertices: polyline.vertices.filter(hasFinitePosition) },
    ),
    points: drawing.points.filter(hasFinitePosition),
    texts: drawing.texts.filter(hasFinitePosition),
    inserts: drawing.inserts.filter(hasFinitePosition),
    arcs: drawing.arcs?.filter(({ vertices }) => vertices.every(hasFinitePosition)),
    splines: drawing.splines?.filter(({ vertices }) => vertices.every(hasFinitePosition)),
    leaders: drawing.leaders?.filter(({ vertices }) => vertices.every(hasFinitePosition)),
  };
}

/** Degrees: no property spans more, and few drawings in metres span less. */
const largestGeographicExtent = 2;

/** Longitude and latitude in degrees, not metres. */
export function isGeographicVertexSet(vertices: readonly PlanePoint[]): boolean {
  return (
    vertices.length > 0 &&
    vertices.every(({ x, y }) => isOnEarth(y, x)) &&
    extentDiagonal(vertices) <= largestGeographicExtent
  );
}

export interface MetricDrawing {
  drawing: CadDrawing;
  /** The unit that it had, or that only its header names: then nothing is converted. */
  otherUnit?: { unit: DrawingUnit; isConverted: boolean };
}

export function convertToMetres(drawing: CadDrawing): MetricDrawing {
  const { polylines, points, texts, inserts, arcs, splines, leaders } = drawing;
  const corners = polylines.flatMap(({ vertices }) => vertices);
  const found = findDrawingUnit(corners.length > 0 ? corners : [...points, ...inserts], drawing.headerUnit);
  if (!found) return { drawing };
  const { unit, isCertain } = found;
  if (!isCertain) return { drawing, otherUnit: { unit, isConverted: false } };
  const { metres } = unit;
  const scale = <Place extends CadPoint>(place: Place): Place => ({
    ...place,
    x: place.x * metres,
    y: place.y * metres,
    ...(place.z !== undefined && { z: place.z * metres }),
  });
  const scaleLines = (lines: readonly CadPolyline[]) =>
    lines.map((line) => ({ ...line, vertices: line.vertices.map(scale) }));
  const converted = {
    ...drawing,
    polylines: scaleLines(polylines),
    points: points.map(scale),
    texts: texts.map((text) => ({
      ...scale(text),
      ...(text.height && { height: text.height * metres }),
      ...(text.body && { body: [scale(text.body[0]), scale(text.body[1])] as const }),
    })),
    inserts: inserts.map((insert) =>
      insert.hasWrittenHeight ? { ...scale(insert), z: insert.z } : scale(insert),
    ),
    arcs: arcs && scaleLines(arcs),
    splines: splines && scaleLines(splines),
    leaders: leaders && scaleLines(leaders),
  };
  return { drawing: converted, otherUnit: { unit, isConverted: true } };
}

const isAtOrigin = ({ x, y }: PlanePoint) => Math.abs(x) < leastEasting && Math.abs(y) < leastEasting;
const isElsewhere = (place: PlanePoint) => !isAtOrigin(place);

/** How large a survey may be, as a share of its distance from the drawing's origin. */
const largestSurveyShare = 0.1;

/** Whether these places, none of which is at the drawing's origin, are a survey in UTM. */
function areSurveyed(places: readonly PlanePoint[]): boolean {
  // One or two may be a leftover, and the survey lie at the origin.
  if (places.filter((place) => isSurveyedPlace(place)).length >= 3) return true;
  // North of the equator northings are small, too: there the empty stretch before the survey tells.
  const areInUtm = places.length >= 3 && places.every(({ x, y }) => isEasting(x) && isNorthing(y));
  return areInUtm && extentDiagonal(places) < findBox(places).minX * largestSurveyShare;
}

/**
 * Beside a survey in UTM many drawings keep a frame, a legend or a forgotten line at their origin. Thousands of
 * kilometres away, these would make every tolerance and comparison by the drawing's extent meaningless, and a title
 * block would pass for a marker.
 */
export function dropWhatLiesAtOrigin(drawing: CadDrawing): CadDrawing {
  const keepElsewhere = (polylines: CadPolyline[]) =>
    polylines.filter(({ vertices }) => !vertices.every(isAtOrigin));
  const [polylines, points, inserts] = [
    keepElsewhere(drawing.polylines),
    drawing.points.filter(isElsewhere),
    drawing.inserts.filter(isElsewhere),
  ];
  const corners = polylines.flatMap(({ vertices }) => vertices);
  if (!areSurveyed([...corners, ...points, ...inserts])) return drawing;
  return {
    ...drawing,
    polylines,
    points,
    inserts,
    texts: drawing.texts.filter(isElsewhere),
    arcs: drawing.arcs && keepElsewhere(drawing.arcs),
    splines: drawing.splines && keepElsewhere(drawing.splines),
  };
}

// --- The system that the title block names ---

/** Of a datum in the drawing's legend that can't be converted: where the user is asked for the system, it isn't offered. */
export function noticeUnreadDatum(drawing: CadDrawing): ImportIssue[] {
  const datums = listSystemTexts(drawing).flatMap((text) => findNamedDatum(text) ?? []);
  const unread = datums.every((datum) => findUnreadDatum(datum)) ? datums[0] : undefined;
  return unread ? [{ code: 'ZONE_METADATA_IGNORED', message: describeUnreadDatum(unread) }] : [];
}

/** The system that the title block names, unless it is one that can't be converted. */
export function findDrawingSystem(drawing: CadDrawing, northing: number): string | undefined {
  const { system } = findRemarkedSystem(listSystemTexts(drawing), northing);
  return findUnreadDatum(system) ? undefined : system;
}

const listSystemTexts = ({ texts, remarks = [] }: CadDrawing) =>
  [...texts.map(({ content }) => content), ...remarks].filter(mayNameSystem);
