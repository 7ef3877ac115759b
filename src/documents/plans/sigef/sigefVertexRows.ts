/*
 * Turns a survey model into printed text: one row for each vertex, and a few figures for the whole
 * property. Both results hold finished strings, so whoever lays out a sheet needs no rounding or
 * unit rules of its own. The small formatters in between swap a value that is not finite for the
 * missing mark, which keeps NaN off the page. The column list names the row's fields by key, so
 * the two must change together.
 */
import { formatArea, formatCoordinate, formatDecimal, formatDistance } from '../../../core/format/format';
import { formatDmsPrecise, formatSheetDms } from '../../../core/format/formatAngle';
import { missingMark } from '../../../core/format/formatText';
import { sidesOf, valueAround } from '../../../core/geometry/ring';
import { computeSideAzimuth, computeSideDistance } from '../../../core/geometry/ringGeometry';
import type { MemorialModel } from '../../../core/records';
import { formatSigefHeights } from '../../../core/survey/vertexHeights';
import { getVertexLabel } from '../../../core/survey/vertexNames';
import {
  isOnGlobe,
  nameDegreeColumns,
  readCoordinateSystem,
  surveyToLatLon,
} from '../../../core/systems/coordinateSystem';
import { measureExtent } from '../planGeometry';

/** One vertex and the side that starts there, as printed. */
export interface PlanSheetVertexRow {
  label: string;
  azi: string;
  dist: string;
  lat: string;
  lon: string;
  e: string;
  nn: string;
  z: string;
}

/** The columns of the whole table. */
export function listVertexColumns(
  coordinateSystem: string,
): { title: string; key: keyof PlanSheetVertexRow }[] {
  // The degree columns take their titles from the coordinate system; the other titles are fixed.
  const [latitude, longitude] = nameDegreeColumns(coordinateSystem);
  return [
    { title: 'Vértice', key: 'label' },
    { title: 'Azimute', key: 'azi' },
    { title: 'Dist. (m)', key: 'dist' },
    { title: latitude, key: 'lat' },
    { title: longitude, key: 'lon' },
    { title: 'E (m)', key: 'e' },
    { title: 'N (m)', key: 'nn' },
    { title: 'Z (m)', key: 'z' },
  ];
}

/** Numbers are set flush right. */
export const isNumberColumn = (key: keyof PlanSheetVertexRow) => ['dist', 'e', 'nn', 'z'].includes(key);

const formatNumber = (value: number) => (Number.isFinite(value) ? formatDecimal(value, 2) : missingMark);
/**
 * A NaN azimuth fails the comparison in formatSheetAzimuth and arrives here unchanged, so it
 * prints as the missing mark and not as north. By contrast 359.99999° lies 0.036 seconds short of
 * the full circle, within the 0.05 allowed, and arrives as 0.
 */
const formatAngle = (degrees: number) => (Number.isFinite(degrees) ? formatSheetDms(degrees) : missingMark);

/** With thousandths of a second: a tenth is three metres on the ground. */
const formatDegrees = (degrees: number) =>
  Number.isFinite(degrees) ? (degrees < 0 ? '-' : '') + formatDmsPrecise(Math.abs(degrees)) : missingMark;
const formatMetres = (metres: number) => (Number.isFinite(metres) ? formatCoordinate(metres) : missingMark);

/** An azimuth that would print as 360° is north. */
const formatSheetAzimuth = (degrees: number) => formatAngle(degrees >= 360 - 0.05 / 3600 ? 0 : degrees);

/**
 * Relies on model.segments running parallel to model.vertices, segment i being the side that
 * starts at vertex i. A shorter list of segments makes the destructuring throw.
 */
export function buildPlanSheetVertexRows(
  model: MemorialModel,
  coordinateSystem: string,
): PlanSheetVertexRow[] {
  const system = readCoordinateSystem(coordinateSystem);
  // Decided once for the whole model: if it fails, each row shows the missing mark for latitude
  // and longitude but keeps its E and N.
  const isPlaced = isOnGlobe(model, coordinateSystem);
  const heights = formatSigefHeights(model.vertices, 2);
  return model.vertices.map((vertex, i) => {
    const { azimuth, distance } = model.segments[i]!;
    const { lat, lon } = surveyToLatLon(vertex, system);
    return {
      label: getVertexLabel(model, i),
      azi: formatSheetAzimuth(azimuth),
      dist: formatNumber(distance),
      lat: isPlaced ? formatDegrees(lat) : missingMark,
      lon: isPlaced ? formatDegrees(lon) : missingMark,
      e: formatMetres(vertex.e),
      nn: formatMetres(vertex.n),
      z: heights[i]!,
    };
  });
}

/** The property's figures, as printed. */
export interface SheetFigures {
  area: string;
  perimeter: string;
  extentE: string;
  extentN: string;
  longestSideAzimuth: string;
}

/**
 * Area and perimeter come from the model and are only formatted; the extents and the longest side
 * are measured here from the vertices.
 */
export function describeFigures({ vertices, area, perimeter }: MemorialModel): SheetFigures {
  const { minE, maxE, minN, maxN } = measureExtent(vertices);
  const lengths = sidesOf(vertices).map(([from, to]) => computeSideDistance(from, to));
  // Of several sides equally long, the first counts. The side's index is also that of its starting
  // vertex, and the end is looked up with valueAround because the index after the last vertex lies
  // outside the array.
  const longest = lengths.indexOf(Math.max(...lengths));
  const azimuth = computeSideAzimuth(valueAround(vertices, longest), valueAround(vertices, longest + 1));
  // Measured like a side, so that a rectangular lot's extent reads the same as the length of its sides.
  const southWest = { e: minE, n: minN };
  const extentE = computeSideDistance(southWest, { e: maxE, n: minN });
  const extentN = computeSideDistance(southWest, { e: minE, n: maxN });
  return {
    area: formatArea(area),
    perimeter: formatDistance(perimeter),
    extentE: formatDistance(extentE),
    extentN: formatDistance(extentN),
    longestSideAzimuth: formatSheetAzimuth(azimuth),
  };
}
