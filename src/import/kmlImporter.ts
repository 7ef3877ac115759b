import { hasExtension } from '../core/fileNames';
import {
  childText,
  elementsNamed,
  type KmlPosition,
  parseKml,
  readKmlCoordinateTuples,
  readKmlData,
} from '../core/kml';
import { isPlausibleVertexName } from './cadAttributes';
import { mapHeaderColumns } from './columnHeadings';
import { importFormatRows } from './formats';
import { checkPointRanges, normalizeRawPoints } from './normalize';
import { ImportParseError, type RawPoint, type TextImporter } from './results';

/** Degrees within which the last tuple of a ring repeats the first. */
const closingTolerance = 1e-9;

function isSamePosition(a: KmlPosition, b: KmlPosition): boolean {
  const isNear = (first?: string, second?: string) =>
    Math.abs(Number(first) - Number(second)) < closingTolerance;
  return isNear(a.lon, b.lon) && isNear(a.lat, b.lat);
}

function readRingVertices(placemark: Element): KmlPosition[] {
  return elementsNamed(placemark, 'coordinates').flatMap((element) => {
    const tuples = readKmlCoordinateTuples(element.textContent);
    // Many draw a boundary as a path that ends where it began.
    const isRing = element.parentElement?.localName === 'LinearRing' || tuples.length > 3;
    if (isRing && tuples.length >= 2 && isSamePosition(tuples[0]!, tuples.at(-1)!)) tuples.pop();
    return tuples;
  });
}

/** The point placemarks; a document without any gives the vertices of its lines and polygons. */
export function readKmlPlacemarks(document: Document): RawPoint[] {
  const points: RawPoint[] = [];
  const vertices: RawPoint[] = [];
  for (const placemark of elementsNamed(document, 'Placemark')) {
    const name = childText(placemark, 'name');
    const description = childText(placemark, 'description');
    const pointElements = elementsNamed(placemark, 'Point');
    if (pointElements.length > 0) {
      for (const point of pointElements) {
        const [position] = readKmlCoordinateTuples(elementsNamed(point, 'coordinates')[0]?.textContent);
        if (position) points.push(completePoint({ name, ...position, description }, placemark));
      }
      continue;
    }
    const ring = readRingVertices(placemark);
    if (ring.length === 1) vertices.push({ name, ...ring[0], description });
    else {
      for (const [i, position] of ring.entries()) {
        vertices.push({ name: name ? `${name}-${i + 1}` : undefined, ...position });
      }
    }
  }
  return points.length > 0 ? restoreSurveyNames(points) : vertices;
}

/** GIS programs write a point's name and height among its data, under the names that the columns of lists have. */
function completePoint(point: RawPoint, placemark: Element): RawPoint {
  if (point.name && Number(point.h)) return point;
  const data = readKmlData(placemark);
  const { mapping } = mapHeaderColumns(Object.keys(data));
  const findValue = (field: 'name' | 'h') => Object.values(data)[Number(mapping[field])];
  const name = findValue('name');
  return {
    ...point,
    name: point.name || (name && isPlausibleVertexName(name) ? name : undefined),
    h: Number(point.h) ? point.h : (findValue('h') ?? point.h),
  };
}

/** "P1 (M-01)" is what this program's own KML calls the vertex M-01. */
function restoreSurveyNames(points: RawPoint[]): RawPoint[] {
  const names = points.map(({ name }, i) => {
    const [label, surveyName] = /^(P\d+)(?: \((.+)\))?$/s.exec(String(name))?.slice(1) ?? [];
    return label === `P${i + 1}` ? (surveyName ?? label) : undefined;
  });
  return names.every(Boolean) ? points.map((point, i) => ({ ...point, name: names[i] })) : points;
}

/** Lines and areas that became one list of points. */
function countOutlines(document: Document): number {
  const outlines = elementsNamed(document, 'coordinates').filter(
    ({ parentElement, textContent }) =>
      parentElement?.localName !== 'Point' && readKmlCoordinateTuples(textContent).length > 1,
  );
  return elementsNamed(document, 'Point').length > 0 ? 0 : outlines.length;
}

/** Whether point placemarks kept an outline from being read that runs anywhere but through them. */
function hasUnreadOutlines(document: Document): boolean {
  const placeOf = ({ lon, lat }: KmlPosition) => `${Number(lon).toFixed(6)} ${Number(lat).toFixed(6)}`;
  const coordinates = elementsNamed(document, 'coordinates').map((element) => ({
    isPoint: element.parentElement?.localName === 'Point',
    positions: readKmlCoordinateTuples(element.textContent),
  }));
  const points = new Set(
    coordinates.filter(({ isPoint }) => isPoint).flatMap((found) => found.positions.map(placeOf)),
  );
  return (
    points.size > 0 &&
    coordinates.some(
      ({ isPoint, positions }) => !isPoint && positions.some((place) => !points.has(placeOf(place))),
    )
  );
}

export const kmlImporter: TextImporter = {
  id: 'kml',
  label: 'KML (Google Earth)',
  extensions: importFormatRows.kml.extensions,

  canParse(text, fileName) {
    const start = text.search(/<kml[\s>]/i);
    const isNamedKml = hasExtension(fileName, kmlImporter.extensions);
    if (start >= 0 && isNamedKml) return 0.99;
    if (start >= 0 && /xmlns/i.test(text.slice(start))) return 0.95;
    return isNamedKml ? 0.7 : 0;
  },

  parse(text, _fileName, options) {
    const document = parseKml(text);
    if (!document) {
      throw new ImportParseError('CORRUPT_FILE', 'O arquivo KML está corrompido ou mal formado.');
    }
    const placemarks = readKmlPlacemarks(document);
    if (placemarks.length === 0) {
      throw new ImportParseError(
        'NO_POINTS_FOUND',
        'Nenhum ponto (Placemark) foi encontrado no arquivo KML.',
      );
    }
    const { points, warnings, invalidIndices, usedZone } = normalizeRawPoints(placemarks, {
      utmZone: options.utmZone,
      parserId: 'kml',
    });
    if (hasUnreadOutlines(document)) {
      warnings.push({
        code: 'INCOMPLETE_FILE',
        message:
          'O arquivo também tem linhas ou áreas, que ficaram de fora: havendo pontos marcados, só eles são lidos. Para importar um contorno, salve-o sozinho num KML.',
      });
    }
    const outlineCount = countOutlines(document);
    if (outlineCount > 1) {
      warnings.push({
        code: 'CAD_MULTIPLE_BOUNDARIES',
        message: `O arquivo tem ${outlineCount} contornos (linhas, áreas ou furos), lidos como uma só lista de pontos. Na seleção do perímetro, deixe só os vértices que formam a poligonal.`,
      });
    }
    return {
      points,
      skipped: invalidIndices.map((i) => placemarks[i]!),
      warnings: [...warnings, ...checkPointRanges(points).warnings],
      errors:
        points.length > 0
          ? []
          : [{ code: 'NO_POINTS_FOUND', message: 'Nenhum ponto válido foi encontrado no KML.' }],
      detectedFormat: 'kml',
      coordSystem: options.coordSystem ?? (usedZone && `WGS84 / UTM zone ${usedZone}`),
      isDatumAssumed: usedZone !== undefined && !options.coordSystem,
    };
  },
};
