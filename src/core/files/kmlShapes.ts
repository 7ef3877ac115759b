import type { LonLat } from '../records';

/** What KML files draw, read with the liberties that other programs take. */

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

/** The document; none when the text is no XML, even with the liberties that other map programs put up with. */
export function parseKml(text: string): Document | undefined {
  const markup = text.trimStart();
  for (const attempt of [() => markup, () => mendMarkup(markup)]) {
    const document = new DOMParser().parseFromString(attempt(), 'application/xml');
    if (elementsNamed(document, 'parsererror').length === 0) return document;
  }
  return undefined;
}

/** Escapes a bare "&" ("Silva & Filhos") and declares the prefixes that phone apps use undeclared. */
function mendMarkup(markup: string): string {
  const escaped = markup.replace(
    /<!\[CDATA\[[\s\S]*?\]\]>|&(?!(?:amp|lt|gt|quot|apos|#\d+|#x[\da-f]+);)/gi,
    (part) => (part === '&' ? '&amp;' : part),
  );
  const used = escaped.matchAll(/[<\s]([a-z][\w-]*):[a-z][\w-]*(?=[\s=>/])/gi);
  const undeclared = [...new Set(Array.from(used, ([, prefix]) => prefix!))].filter(
    (prefix) => !/^xml/i.test(prefix) && !escaped.includes(`xmlns:${prefix}=`),
  );
  const declarations = undeclared.map((prefix) => ` xmlns:${prefix}="urn:${prefix}"`).join('');
  return escaped.replace(/<kml(?=[\s>])/i, `$&${declarations}`);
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

/** What the author wrote about a placemark, by name. */
export function readKmlData(placemark: Element): Record<string, string> {
  const values = [
    ...elementsNamed(placemark, 'Data').map((element) => [element, childText(element, 'value')] as const),
    ...elementsNamed(placemark, 'SimpleData').map(
      (element) => [element, element.textContent?.trim()] as const,
    ),
  ];
  return Object.fromEntries(
    values.flatMap(([element, value]) => {
      const name = element.getAttribute('name')?.trim();
      return name && value ? [[name, value]] : [];
    }),
  );
}

/** A position as the file writes it: its texts need not be numbers. */
export interface KmlPosition {
  lon?: string;
  lat?: string;
  h?: string;
}

/** The positions in a shape's `coordinates`. A height above the ground says nothing of the ground's own: it is left out. */
export function readKmlPositions(coordinates: Element): KmlPosition[] {
  const positions = readKmlCoordinateTuples(coordinates.textContent);
  const shape = coordinates.closest('Polygon, LineString, Point');
  const isAboveGround = shape && childText(shape, 'altitudeMode') === 'relativeToGround';
  return isAboveGround ? positions.map(({ lon, lat }) => ({ lon, lat })) : positions;
}

export function readKmlCoordinateTuples(text: string | null | undefined): KmlPosition[] {
  const tuples = splitTuples(text ?? '');
  const isWhole = tuples.every(([lon, lat]) => lon && lat);
  // Some programs write a blank after each comma.
  const joined = isWhole ? tuples : splitTuples((text ?? '').replace(/\s*,\s*/g, ','));
  return joined.filter((parts) => parts.length >= 2).map(([lon, lat, h]) => ({ lon, lat, h }));
}

const splitTuples = (text: string) =>
  text
    .split(/\s+/)
    .filter(Boolean)
    .map((tuple) => tuple.split(','));

/** Elements are matched by local name: files differ in prefix and in namespace version. */
export const elementsNamed = (root: Document | Element, name: string) => [
  ...root.getElementsByTagNameNS('*', name),
];

export const childText = (element: Element, name: string) =>
  [...element.children].find((child) => child.localName === name)?.textContent?.trim();
