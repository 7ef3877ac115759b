import {
  childText,
  elementsNamed,
  type KmlPosition,
  readKmlData,
  readKmlPositions,
} from '../../core/files/kmlShapes';
import { isPlausibleVertexName } from '../drawing/plausibleNames';
import { mapHeaderColumns } from '../list/columnHeadings';
import type { RawPoint } from '../rawPoints';

/** One element of a placemark's geometry. */
interface KmlPath {
  isPoint: boolean;
  positions: KmlPosition[];
}

export interface KmlPlacemark {
  element: Element;
  name?: string;
  description?: string;
  paths: KmlPath[];
}

export function listPlacemarks(document: Document): KmlPlacemark[] {
  return elementsNamed(document, 'Placemark').map((element) => ({
    element,
    name: childText(element, 'name'),
    description: childText(element, 'description'),
    paths: listPaths(element),
  }));
}

/** What a placemark draws. The point in an area's own placemark is only where its label stands. */
function listPaths(placemark: Element): KmlPath[] {
  const hasArea = elementsNamed(placemark, 'Polygon').length > 0;
  const drawn = elementsNamed(placemark, 'coordinates').map((coordinates) => ({
    isPoint: coordinates.parentElement?.localName === 'Point',
    positions: readKmlPositions(coordinates),
  }));
  // A recorded walk has its places and its times in separate elements.
  const walked = elementsNamed(placemark, 'Track').map((track) => ({
    isPoint: false,
    positions: elementsNamed(track, 'coord').map(({ textContent }): KmlPosition => {
      const [lon, lat, h] = (textContent ?? '').trim().split(/\s+/);
      return { lon, lat, h };
    }),
  }));
  return [...drawn, ...walked].filter(({ isPoint }) => !isPoint || !hasArea);
}

const listOutlines = ({ paths }: KmlPlacemark) => paths.filter(({ isPoint }) => !isPoint);

export function listMarkedPoints(placemarks: readonly KmlPlacemark[]): RawPoint[] {
  return placemarks.flatMap(({ element, name, description, paths }) =>
    paths.flatMap(({ isPoint, positions: [position] }) =>
      isPoint && position ? [completePoint({ name, ...position, description }, element)] : [],
    ),
  );
}

/** The vertices of lines and areas. */
export function listOutlineVertices(placemarks: readonly KmlPlacemark[]): RawPoint[] {
  return placemarks.flatMap((placemark) => {
    const { name, description } = placemark;
    const vertices = listOutlines(placemark).flatMap(({ positions }) => dropClosingRepeat(positions));
    if (vertices.length === 1) return [{ name, ...vertices[0], description }];
    return vertices.map((position, i) => ({ name: name ? `${name}-${i + 1}` : undefined, ...position }));
  });
}

/** Many draw a boundary as a path that ends where it began. */
function dropClosingRepeat(positions: readonly KmlPosition[]): readonly KmlPosition[] {
  const [first, last] = [positions[0], positions.at(-1)];
  const isRepeated = positions.length > 3 && first && last && isSamePosition(first, last);
  return isRepeated ? positions.slice(0, -1) : positions;
}

/** Degrees within which the last tuple of a ring repeats the first. */
const closingToleranceDeg = 1e-9;

function isSamePosition(a: KmlPosition, b: KmlPosition): boolean {
  const isNear = (first?: string, second?: string) =>
    Math.abs(Number(first) - Number(second)) < closingToleranceDeg;
  return isNear(a.lon, b.lon) && isNear(a.lat, b.lat);
}

/** GIS programs write a point's name and height among its data, under the names that the columns of lists have. */
function completePoint(point: RawPoint, placemark: Element): RawPoint {
  if (point.name && Number(point.h)) return point;
  const data = readKmlData(placemark);
  const { mapping } = mapHeaderColumns(Object.keys(data));
  const values = Object.values(data);
  const name = mapping.name === undefined ? undefined : values[mapping.name];
  const height = mapping.h === undefined ? undefined : values[mapping.h];
  return {
    ...point,
    name: point.name || (name && isPlausibleVertexName(name) ? name : undefined),
    h: Number(point.h) ? point.h : (height ?? point.h),
  };
}

/** Lines and areas that became one list of points. */
export const countOutlines = (placemarks: readonly KmlPlacemark[]) =>
  placemarks.flatMap(listOutlines).filter(({ positions }) => positions.length > 1).length;

export const countAreas = (placemarks: readonly KmlPlacemark[]) =>
  placemarks.flatMap(({ element }) => elementsNamed(element, 'Polygon')).length;

/**
 * Whether a line or an area was left out, because the file has points, that passes through other places than these.
 */
export function hasUnreadOutlines(placemarks: readonly KmlPlacemark[]): boolean {
  const placeOf = ({ lon, lat }: KmlPosition) => `${Number(lon).toFixed(6)} ${Number(lat).toFixed(6)}`;
  const paths = placemarks.flatMap((placemark) => placemark.paths);
  const points = new Set(
    paths.filter(({ isPoint }) => isPoint).flatMap(({ positions }) => positions.map(placeOf)),
  );
  return paths.some(
    ({ isPoint, positions }) => !isPoint && positions.some((place) => !points.has(placeOf(place))),
  );
}
