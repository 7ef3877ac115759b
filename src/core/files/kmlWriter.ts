import { escapeXml } from '../format/escapeText';
import { squareMetresPerHectare } from '../format/format';
import { closeRing } from '../geometry/ring';
import type { LatLon, LonLat } from '../records';

/** KML files of areas, for globe and map viewers. */

export const kmlMimeType = 'application/vnd.google-earth.kml+xml;charset=utf-8';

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

/** The outer ring comes first. `details` are elements about how the polygon lies on the ground. */
export function kmlPolygonXml([outer = [], ...holes]: readonly (readonly LonLat[])[], details = ''): string {
  const inner = holes.map((hole) => kmlBoundaryXml('innerBoundaryIs', hole)).join('');
  return `<Polygon>${details}${kmlBoundaryXml('outerBoundaryIs', outer)}${inner}</Polygon>`;
}

/** For areas drawn as seen from above, which have no heights. */
export const clampedToGround = '<tessellate>1</tessellate><altitudeMode>clampToGround</altitudeMode>';

function kmlBoundaryXml(name: string, ring: readonly LonLat[]): string {
  return `<${name}><LinearRing><coordinates>${kmlCoordinatesText(ring)}</coordinates></LinearRing></${name}>`;
}

function kmlCoordinatesText(ring: readonly LonLat[]): string {
  return closeRing(ring)
    .map(([lon, lat]) => `${lon.toFixed(8)},${lat.toFixed(8)},0`)
    .join(' ');
}
