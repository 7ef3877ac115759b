/*
 * Reads KML text into survey points, from the parsed document to the finished import result. Each
 * placemark is first reduced to its name, description and paths, whose positions stay as written
 * text. From these either the marked points or the vertices of lines and areas are chosen, never
 * both, and a notice tells what was left out. The chosen rows are then normalized, and rows that
 * fail there are handed back as skipped. Nothing is kept between calls.
 */
import { hasExtension } from '../core/fileNames';
import { countOf } from '../core/format';
import {
  childText,
  elementsNamed,
  type KmlPosition,
  parseKml,
  readKmlCoordinateTuples,
  readKmlData,
} from '../core/kmlReader';
import { nameUtmSystem } from '../core/utmCoordinates';
import { isPlausibleVertexName } from './cadAttributes';
import { checkPointRanges } from './checkPointRanges';
import { mapHeaderColumns } from './columnHeadings';
import { importFormatRows } from './formats';
import { normalizeRawPoints } from './normalize';
import { type ImportIssue, ImportParseError, type RawPoint, type TextImporter } from './results';

/** Degrees within which the last tuple of a ring repeats the first. */
const closingToleranceDeg = 1e-9;

function isSamePosition(a: KmlPosition, b: KmlPosition): boolean {
  // A missing or unreadable number becomes NaN, and no comparison with NaN holds, so such
  // positions never count as the same. Heights aren't compared.
  const isNear = (first?: string, second?: string) =>
    Math.abs(Number(first) - Number(second)) < closingToleranceDeg;
  return isNear(a.lon, b.lon) && isNear(a.lat, b.lat);
}

/** One element of a placemark's geometry. */
interface KmlPath {
  isPoint: boolean;
  /**
   * Coordinates stay as text, so that a position that can't be read can be handed back as it was
   * written.
   */
  positions: KmlPosition[];
}

interface KmlPlacemark {
  /**
   * Kept because a point's missing name or height is looked up in the element's data later.
   */
  element: Element;
  name?: string;
  description?: string;
  paths: KmlPath[];
}

/** What a placemark draws. The point in an area's own placemark is only where its label stands. */
function listPaths(placemark: Element): KmlPath[] {
  // Only a polygon makes a point a mere label. A point beside a line in one placemark stays a
  // marked point.
  const hasArea = elementsNamed(placemark, 'Polygon').length > 0;
  const drawn = elementsNamed(placemark, 'coordinates').map(({ parentElement, textContent }) => ({
    isPoint: parentElement?.localName === 'Point',
    positions: readKmlCoordinateTuples(textContent),
  }));
  // A recorded walk has its places and its times in separate elements.
  const walked = elementsNamed(placemark, 'Track').map((track) => ({
    isPoint: false,
    positions: elementsNamed(track, 'coord').map(({ textContent }): KmlPosition => {
      // A track separates its numbers by blanks, in the order longitude, latitude, height. A
      // missing height stays undefined.
      const [lon, lat, h] = (textContent ?? '').trim().split(/\s+/);
      return { lon, lat, h };
    }),
  }));
  return [...drawn, ...walked].filter(({ isPoint }) => !isPoint || !hasArea);
}

function listPlacemarks(document: Document): KmlPlacemark[] {
  return elementsNamed(document, 'Placemark').map((element) => ({
    element,
    name: childText(element, 'name'),
    description: childText(element, 'description'),
    paths: listPaths(element),
  }));
}

const listOutlines = ({ paths }: KmlPlacemark) => paths.filter(({ isPoint }) => !isPoint);

function listMarkedPoints(placemarks: readonly KmlPlacemark[]): RawPoint[] {
  // Just the first position of a point element counts, and an element without positions gives no
  // row.
  return placemarks.flatMap(({ element, name, description, paths }) =>
    paths.flatMap(({ isPoint, positions: [position] }) =>
      isPoint && position ? [completePoint({ name, ...position, description }, element)] : [],
    ),
  );
}

/** The vertices of lines and areas. */
function listOutlineVertices(placemarks: readonly KmlPlacemark[]): RawPoint[] {
  return placemarks.flatMap((placemark) => {
    const { name, description } = placemark;
    // The closing repeat is dropped from each path before the paths are joined, since afterwards
    // the ends of a ring could no longer be told. Numbering then runs on: rings of 3 and 4
    // vertices in placemark L give L-1 to L-7.
    const vertices = listOutlines(placemark).flatMap(({ positions }) => dropClosingRepeat(positions));
    // A single vertex needs no number and keeps the placemark's name and description. Several
    // vertices carry no description.
    if (vertices.length === 1) return [{ name, ...vertices[0], description }];
    return vertices.map((position, i) => ({ name: name ? `${name}-${i + 1}` : undefined, ...position }));
  });
}

/** Many draw a boundary as a path that ends where it began. */
function dropClosingRepeat(positions: readonly KmlPosition[]): readonly KmlPosition[] {
  const [first, last] = [positions[0], positions.at(-1)];
  // A closed triangle has four tuples, the fewest that leave three corners once the last is
  // dropped. A path of three tuples that returns to its start is left as it is.
  const isRepeated = positions.length > 3 && first && last && isSamePosition(first, last);
  return isRepeated ? positions.slice(0, -1) : positions;
}

/** Fewer corners make no perimeter. */
const fewestCorners = 3;

/**
 * The marked points; a document without enough of them for a perimeter gives the vertices of its lines and areas, if
 * there are more.
 */
function choosePoints(placemarks: readonly KmlPlacemark[]): { rows: RawPoint[]; warnings: ImportIssue[] } {
  const marked = listMarkedPoints(placemarks);
  // Three or more marked points settle the choice, so the outlines aren't even listed. The empty
  // list then also meets the condition below.
  const vertices = marked.length < fewestCorners ? listOutlineVertices(placemarks) : [];
  // One pin beside a polygon of four corners gives the corners; one pin beside a line of two
  // vertices gives the pin. Without pins the vertices are taken, however few.
  if (marked.length > 0 && vertices.length < fewestCorners) {
    return {
      rows: restoreSurveyNames(marked),
      warnings: hasUnreadOutlines(placemarks) ? [unreadOutlines] : [],
    };
  }
  const warnings: ImportIssue[] = [];
  if (marked.length > 0) {
    const count = countOf(marked.length, 'ponto marcado', 'pontos marcados');
    warnings.push({
      code: 'INCOMPLETE_FILE',
      message: `O arquivo também tem ${count}, que não ${marked.length === 1 ? 'entrou' : 'entraram'}: foi lido o contorno.`,
    });
  }
  // Paths of a single position aren't counted, but the inner rings of areas are.
  const outlineCount = countOutlines(placemarks);
  if (outlineCount > 1) {
    warnings.push({
      code: 'CAD_MULTIPLE_BOUNDARIES',
      message: `O arquivo tem ${outlineCount} contornos (linhas, áreas ou furos), lidos como uma só lista de pontos. Na seleção do perímetro, deixe só os vértices que formam a poligonal.`,
    });
  }
  return { rows: vertices, warnings };
}

/** GIS programs write a point's name and height among its data, under the names that the columns of lists have. */
function completePoint(point: RawPoint, placemark: Element): RawPoint {
  // A height of 0, a missing one and one that is no number all count as not given, so the data is
  // searched for them.
  if (point.name && Number(point.h)) return point;
  const data = readKmlData(placemark);
  // The mapping holds places in the list of keys. Keys and values of one object come in the same
  // order, so the same index finds the value.
  const { mapping } = mapHeaderColumns(Object.keys(data));
  const values = Object.values(data);
  const name = mapping.name === undefined ? undefined : values[mapping.name];
  const height = mapping.h === undefined ? undefined : values[mapping.h];
  // What the point itself says goes before the data. A height of 0 stays when the data has no
  // column for it.
  return {
    ...point,
    name: point.name || (name && isPlausibleVertexName(name) ? name : undefined),
    h: Number(point.h) ? point.h : (height ?? point.h),
  };
}

/** "P1 (M-01)" is what this program's own KML calls the vertex M-01. */
function restoreSurveyNames(points: RawPoint[]): RawPoint[] {
  // The number in the label must be the point's place, counted from 1. For the first point "P1
  // (M-01)" gives M-01 and a bare "P1" gives P1.
  const names = points.map(({ name }, i) => {
    const [label, surveyName] = /^(P\d+)(?: \((.+)\))?$/s.exec(String(name))?.slice(1) ?? [];
    return label === `P${i + 1}` ? (surveyName ?? label) : undefined;
  });
  // All names must fit, or the list is taken to come from elsewhere and keeps its own.
  return names.every(Boolean) ? points.map((point, i) => ({ ...point, name: names[i] })) : points;
}

/** Lines and areas that became one list of points. */
const countOutlines = (placemarks: readonly KmlPlacemark[]) =>
  placemarks.flatMap(listOutlines).filter(({ positions }) => positions.length > 1).length;

const unreadOutlines: ImportIssue = {
  code: 'INCOMPLETE_FILE',
  message:
    'O arquivo também tem linhas ou áreas, que ficaram de fora: havendo pontos marcados, só eles são lidos. Para importar um contorno, salve-o sozinho num KML.',
};

/**
 * Whether a line or an area was left out, because the file has points, that passes through other places than these.
 */
function hasUnreadOutlines(placemarks: readonly KmlPlacemark[]): boolean {
  // Six decimals of a degree are about 0.1 m on the ground, so a pin and a corner that differ by
  // less than the rounding count as one place. Heights are ignored.
  const placeOf = ({ lon, lat }: KmlPosition) => `${Number(lon).toFixed(6)} ${Number(lat).toFixed(6)}`;
  const paths = placemarks.flatMap((placemark) => placemark.paths);
  const points = new Set(
    paths.filter(({ isPoint }) => isPoint).flatMap(({ positions }) => positions.map(placeOf)),
  );
  // One vertex away from all pins is enough. A line drawn only through the pins adds nothing and
  // isn't reported.
  return paths.some(
    ({ isPoint, positions }) => !isPoint && positions.some((place) => !points.has(placeOf(place))),
  );
}

export const kmlImporter: TextImporter = {
  id: 'kml',
  label: 'KML (Google Earth)',
  extensions: importFormatRows.kml.extensions,

  canParse(text, fileName) {
    // A prefixed root such as "<kml:kml" isn't found by this search, which leaves only the file
    // name to go by.
    const start = text.search(/<kml[\s>]/i);
    const isNamedKml = hasExtension(fileName, kmlImporter.extensions);
    if (start >= 0 && isNamedKml) return 0.99;
    // Under another file name the tag alone isn't enough: a namespace must be declared somewhere
    // after it, or the score is 0.
    if (start >= 0 && /xmlns/i.test(text.slice(start))) return 0.95;
    return isNamedKml ? 0.7 : 0;
  },

  parse(text, _fileName, options) {
    const document = parseKml(text);
    if (!document) {
      throw new ImportParseError('CORRUPT_FILE', 'O arquivo KML está corrompido ou mal formado.');
    }
    const { rows, warnings: notices } = choosePoints(listPlacemarks(document));
    // Must come before normalizing: a document without any rows is refused, while one whose rows
    // are all invalid returns them as skipped, with an error.
    if (rows.length === 0) {
      throw new ImportParseError(
        'NO_POINTS_FOUND',
        'Nenhum ponto (Placemark) foi encontrado no arquivo KML.',
      );
    }
    const { points, warnings, invalidIndices, usedZone } = normalizeRawPoints(rows, {
      utmZone: options.utmZone,
      parserId: 'kml',
    });
    // The skipped rows are found by their index, so normalizing must get the same list in the same
    // order. The datum counts as assumed when a zone was used and the user named no system.
    return {
      points,
      skipped: invalidIndices.flatMap((i) => rows[i] ?? []),
      warnings: [...warnings, ...notices, ...checkPointRanges(points).warnings],
      errors:
        points.length > 0
          ? []
          : [{ code: 'NO_POINTS_FOUND', message: 'Nenhum ponto válido foi encontrado no KML.' }],
      detectedFormat: 'kml',
      coordSystem: options.coordSystem ?? (usedZone && nameUtmSystem('WGS84', usedZone)),
      isDatumAssumed: usedZone !== undefined && !options.coordSystem,
    };
  },
};
