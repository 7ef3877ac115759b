import { escapeXml } from './escapeText';
import { squareMetresPerHectare } from './format';
import { closeRing } from './geometry/ring';
import type { LatLon } from './records';
import type { LonLat } from './webMercator';

/** KML: areas for globe and map viewers, and the one reader of what other programs write. */

export { closeRing };

export const kmlMimeType = 'application/vnd.google-earth.kml+xml;charset=utf-8';

function kmlCoordinatesText(ring: readonly LonLat[]): string {
  return closeRing(ring)
    .map(([lon, lat]) => `${lon.toFixed(8)},${lat.toFixed(8)},0`)
    .join(' ');
}

function kmlBoundaryXml(name: string, ring: readonly LonLat[]): string {
  return `<${name}><LinearRing><coordinates>${kmlCoordinatesText(ring)}</coordinates></LinearRing></${name}>`;
}

/** The outer ring comes first. `details` are elements about how the polygon lies on the ground. */
export function kmlPolygonXml([outer = [], ...holes]: readonly (readonly LonLat[])[], details = ''): string {
  const inner = holes.map((hole) => kmlBoundaryXml('innerBoundaryIs', hole)).join('');
  return `<Polygon>${details}${kmlBoundaryXml('outerBoundaryIs', outer)}${inner}</Polygon>`;
}

/** For areas drawn as seen from above, which have no heights. */
export const clampedToGround = '<tessellate>1</tessellate><altitudeMode>clampToGround</altitudeMode>';

interface KmlArea {
  name: string;
  description?: string;
  /** Names and values that a viewer lists with the area. */
  data?: readonly (readonly [name: string, value: string])[];
  /** `kmlPolygonXml`, or several of them in a MultiGeometry. */
  geometryXml: string;
}

export function buildAreasKml(name: string, areas: readonly KmlArea[]): string {
  return `<?xml version="1.0" encoding="UTF-8"?>
<kml xmlns="http://www.opengis.net/kml/2.2">
  <Document>
    <name>${escapeXml(name)}</name>
    <Style id="velunor">
      <LineStyle><color>ff1e40af</color><width>3</width></LineStyle>
      <PolyStyle><color>331e40af</color><fill>1</fill></PolyStyle>
    </Style>
${areas.map(writePlacemark).join('\n')}
  </Document>
</kml>`;
}

function writePlacemark({ name, description, data, geometryXml }: KmlArea): string {
  const values = data?.map(
    ([key, value]) => `<Data name="${escapeXml(key)}"><value>${escapeXml(value)}</value></Data>`,
  );
  return [
    '    <Placemark>',
    `      <name>${escapeXml(name)}</name>`,
    ...(description === undefined ? [] : [`      <description>${escapeXml(description)}</description>`]),
    '      <styleUrl>#velunor</styleUrl>',
    ...(values ? [`      <ExtendedData>${values.join('')}</ExtendedData>`] : []),
    `      ${geometryXml}`,
    '    </Placemark>',
  ].join('\n');
}

/** The lots of a division, in their order. */
export function buildLotsKml(
  lots: readonly { name: string; ring: readonly LatLon[]; areaM2: number }[],
): string {
  return buildAreasKml(
    'Subdivisão Velunor',
    lots.map(({ name, ring, areaM2 }) => ({
      name,
      description: `Área: ${areaM2.toFixed(2)} m² (${(areaM2 / squareMetresPerHectare).toFixed(2)} ha)`,
      geometryXml: kmlPolygonXml([ring.map(({ lat, lon }) => [lon, lat] as const)], clampedToGround),
    })),
  );
}

// --- Reading ---

/** A position as the file writes it: its texts need not be numbers. */
export interface KmlPosition {
  lon?: string;
  lat?: string;
  h?: string;
}

/** Elements are matched by local name: files differ in prefix and in namespace version. */
export const elementsNamed = (root: Document | Element, name: string) => [
  ...root.getElementsByTagNameNS('*', name),
];

export const childText = (element: Element, name: string) =>
  [...element.children].find((child) => child.localName === name)?.textContent?.trim();

const splitTuples = (text: string) =>
  text
    .split(/\s+/)
    .filter(Boolean)
    .map((tuple) => tuple.split(','));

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

export function readKmlCoordinateTuples(text: string | null | undefined): KmlPosition[] {
  const tuples = splitTuples(text ?? '');
  const isWhole = tuples.every(([lon, lat]) => lon && lat);
  // Some programs write a blank after each comma.
  const joined = isWhole ? tuples : splitTuples((text ?? '').replace(/\s*,\s*/g, ','));
  return joined.filter((parts) => parts.length >= 2).map(([lon, lat, h]) => ({ lon, lat, h }));
}

interface KmlOutlines {
  name?: string;
  /** What its author wrote about it, by name. */
  data: Readonly<Record<string, string>>;
  /** Its polygons, each with its outer ring first, of longitude, latitude and height. */
  polygons: number[][][][];
}

export interface KmlShapes {
  /** The placemarks that are areas, also where a point with their label belongs to them. */
  areas: KmlOutlines[];
  /** The placemarks that are only points: their places in the order of the file. */
  points: LonLat[];
  /** How many are only lines. */
  lineCount: number;
}

const readPositions = (element: Element) =>
  readKmlCoordinateTuples(element.textContent).map(({ lon, lat }): LonLat => [Number(lon), Number(lat)]);

/** A height above the ground says nothing of the ground's own. */
function readCorners(element: Element, polygon: Element): number[][] {
  const isAboveGround = childText(polygon, 'altitudeMode') === 'relativeToGround';
  return readKmlCoordinateTuples(element.textContent).map(({ lon, lat, h }) => [
    Number(lon),
    Number(lat),
    isAboveGround ? 0 : Number(h ?? 0),
  ]);
}

/** Everything that the placemarks draw; none when the text is no KML. */
export function readKmlShapes(text: string): KmlShapes | undefined {
  const document = parseKml(text);
  if (!document) return undefined;
  const shapes: KmlShapes = { areas: [], points: [], lineCount: 0 };
  for (const placemark of elementsNamed(document, 'Placemark')) {
    const polygons = elementsNamed(placemark, 'Polygon').map((polygon) =>
      ['outerBoundaryIs', 'innerBoundaryIs']
        .flatMap((boundary) => elementsNamed(polygon, boundary))
        .flatMap((boundary) => elementsNamed(boundary, 'coordinates'))
        .map((coordinates) => readCorners(coordinates, polygon)),
    );
    const others = polygons.length > 0 ? [] : elementsNamed(placemark, 'coordinates');
    const isPoint = ({ parentElement }: Element) => parentElement?.localName === 'Point';
    const hasTrack = elementsNamed(placemark, 'Track').length > 0;
    if (polygons.length > 0) {
      shapes.areas.push({ name: childText(placemark, 'name'), data: readKmlData(placemark), polygons });
    } else if (hasTrack || others.some((element) => !isPoint(element))) shapes.lineCount += 1;
    else shapes.points.push(...others.flatMap(readPositions));
  }
  return shapes;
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
