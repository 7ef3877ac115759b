import type { LonLat } from '../earth/webMercator';
import { childText, elementsNamed, parseKml, readKmlData, readKmlPositions } from './kmlElements';

/** The placemarks of a file by what they draw. */
export interface KmlShapes {
  areas: KmlOutlines[];
  /** The places of those that are only points, in the order of the file. */
  points: LonLat[];
  /** How many are only lines. */
  lineCount: number;
}

interface KmlOutlines {
  name?: string;
  /** What its author wrote about it, by name. */
  data: Readonly<Record<string, string>>;
  polygons: KmlPolygon[];
}

/** Rings, the outer one first. */
type KmlPolygon = KmlCorner[][];
type KmlCorner = [lon: number, lat: number, h: number];

type KmlShape = { kind: 'area'; area: KmlOutlines } | { kind: 'line' } | { kind: 'points'; places: LonLat[] };

/** Everything that the placemarks draw; none when the text is no KML. */
export function readKmlShapes(text: string): KmlShapes | undefined {
  const document = parseKml(text);
  if (!document) return undefined;
  const shapes = elementsNamed(document, 'Placemark').map(readShape);
  return {
    areas: shapes.flatMap((shape) => (shape.kind === 'area' ? shape.area : [])),
    points: shapes.flatMap((shape) => (shape.kind === 'points' ? shape.places : [])),
    lineCount: shapes.filter(({ kind }) => kind === 'line').length,
  };
}

function readShape(placemark: Element): KmlShape {
  const polygons = elementsNamed(placemark, 'Polygon').map(readPolygon);
  // A point beside an area only places its label.
  if (polygons.length > 0) {
    return {
      kind: 'area',
      area: { name: childText(placemark, 'name'), data: readKmlData(placemark), polygons },
    };
  }
  const drawn = elementsNamed(placemark, 'coordinates');
  const isOnlyPoints = drawn.every(({ parentElement }) => parentElement?.localName === 'Point');
  if (!isOnlyPoints || elementsNamed(placemark, 'Track').length > 0) return { kind: 'line' };
  return { kind: 'points', places: drawn.flatMap(readPlaces) };
}

const readPlaces = (coordinates: Element) =>
  readKmlPositions(coordinates).map(({ lon, lat }): LonLat => [Number(lon), Number(lat)]);

function readPolygon(polygon: Element): KmlPolygon {
  const readCorners = (coordinates: Element) =>
    readKmlPositions(coordinates).map(
      ({ lon, lat, h = 0 }): KmlCorner => [Number(lon), Number(lat), Number(h)],
    );
  return ['outerBoundaryIs', 'innerBoundaryIs']
    .flatMap((boundary) => elementsNamed(polygon, boundary))
    .flatMap((boundary) => elementsNamed(boundary, 'coordinates'))
    .map(readCorners);
}
