/*
 * Builds one KML string from a perimeter: a description of the property, two shared styles, a
 * closed polygon and a point for each vertex. The coordinate system is read once, then each vertex
 * gets its printed name and its position text. The polygon and the points draw on that same list,
 * so a corner and its marker cannot drift apart. Free text is escaped where it enters the markup,
 * in the way that the place asks for: XML in elements, HTML inside CDATA.
 */
import { escapeCdata, escapeHtml, escapeXml } from '../core/format/escapeText';
import { formatArea, formatCoordinate, formatDistance } from '../core/format/format';
import { formatPlace, formatTextOrDash, missingMark } from '../core/format/formatText';
import { formatCreaNumber } from '../core/format/registrationLabels';
import { nameProperty } from '../core/memorial/propertyInfo';
import type { MemorialModel, PropertyInfo, SurveyPoint } from '../core/records';
import { countHeightDecimals, formatHeight, isHeightKnown } from '../core/survey/vertexHeights';
import { nameVertex } from '../core/survey/vertexNames';
import { readCoordinateSystem, type SurveySystem, surveyToLatLon } from '../core/systems/coordinateSystem';
import { settings } from '../platform/settings';

/** The perimeter and its vertices for globe and map viewers. */
export function buildKml(polygon: MemorialModel, info: PropertyInfo, coordinateSystem: string): string {
  const system = readCoordinateSystem(coordinateSystem);
  // The order of the polygon has to be kept: nameVertex gets the index, and the ring is drawn in
  // the order of this list.
  const vertices = polygon.vertices.map((vertex, i) => ({
    vertex,
    name: nameVertex(polygon, i, vertex.name),
    position: writePosition(vertex, system),
  }));
  const property = nameProperty(info);
  return `<?xml version="1.0" encoding="UTF-8"?>
<kml xmlns="http://www.opengis.net/kml/2.2" xmlns:gx="http://www.google.com/kml/ext/2.2">
  <Document>
    <name>${escapeXml(property)}</name>
    <description><![CDATA[${escapeCdata(describeProperty(polygon, info, coordinateSystem))}]]></description>
${renderStyles()}
${renderPerimeterPlacemark(polygon, property, vertices)}
${vertices.map(renderVertexPlacemark).join('\n')}
  </Document>
</kml>`;
}

interface PlacedVertex {
  vertex: SurveyPoint;
  /** As documents print it. */
  name: string;
  /** Longitude, latitude and, where it is known, height. */
  position: string;
}

/**
 * KML wants longitude before latitude. Eight decimals of a degree are about a millimetre on the
 * ground. An unknown height leaves the third number out, since a 0 there would read as a real
 * height.
 */
function writePosition(vertex: SurveyPoint, system: SurveySystem): string {
  const { lat, lon } = surveyToLatLon(vertex, system);
  const height = isHeightKnown(vertex) ? `,${vertex.h.toFixed(countHeightDecimals(vertex))}` : '';
  return `${lon.toFixed(8)},${lat.toFixed(8)}${height}`;
}

/** Viewers show it as HTML: markup in an imported name has to stay text. */
function describeProperty(
  { area, perimeter }: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
): string {
  const facts = [
    ['Imóvel:', nameProperty(info)],
    ['Proprietário:', formatTextOrDash(info.proprietario)],
    ['Matrícula:', formatTextOrDash(info.matricula)],
    ['Município/UF:', formatPlace(info)],
    ['Sistema de Coordenadas:', coordinateSystem],
    ['Área Total:', formatArea(area)],
    ['Perímetro:', formatDistance(perimeter)],
    ['Técnico:', `${formatTextOrDash(info.tecnico)} — ${formatCreaNumber(formatTextOrDash(info.crea))}`],
  ] as const;
  // Each value is escaped for HTML on its own, so that the tags around it stay markup; buildKml
  // then passes the joined text through escapeCdata.
  return facts.map(([label, value]) => `<b>${label}</b> ${escapeHtml(value)}`).join('<br/>\n');
}

function renderStyles(): string {
  // KML writes colours as alpha, blue, green, red; this is #1e40af.
  const blue = 'af401e';
  // The first pair of a colour is its opacity: ff is opaque, 33 is 51 of 255, a fill of 20 % that
  // lets the map show through. Placemarks find both styles by id, so a renamed id has to change in
  // their styleUrl too.
  return `    <Style id="polyStyle">
      <LineStyle><color>ff${blue}</color><width>3</width></LineStyle>
      <PolyStyle><color>33${blue}</color><fill>1</fill></PolyStyle>
    </Style>
    <Style id="vtxStyle">
      <IconStyle>
        <color>ff${blue}</color>
        <scale>0.8</scale>
        <Icon><href>${escapeXml(settings.kmlVertexIconUrl)}</href></Icon>
      </IconStyle>
      <LabelStyle><color>ff${blue}</color><scale>0.7</scale></LabelStyle>
    </Style>`;
}

function renderPerimeterPlacemark(
  { area, perimeter }: MemorialModel,
  property: string,
  vertices: readonly PlacedVertex[],
): string {
  const positions = vertices.map(({ position }) => position);
  // A KML ring must end on the point where it starts, so the first position is repeated: 4
  // vertices give 5 lines. With clampToGround viewers ignore the heights in the positions, and
  // tessellate lets long edges follow the terrain.
  return `    <Placemark>
      <name>${escapeXml(property)} — Perímetro</name>
      <description><![CDATA[Área: ${formatArea(area)} · Perímetro: ${formatDistance(perimeter)}]]></description>
      <styleUrl>#polyStyle</styleUrl>
      <Polygon>
        <extrude>0</extrude>
        <tessellate>1</tessellate>
        <altitudeMode>clampToGround</altitudeMode>
        <outerBoundaryIs>
          <LinearRing>
            <coordinates>
${[...positions, positions[0]].join('\n')}
            </coordinates>
          </LinearRing>
        </outerBoundaryIs>
      </Polygon>
    </Placemark>`;
}

function renderVertexPlacemark({ vertex, name, position }: PlacedVertex): string {
  // Here an unknown height shows as the missing mark, whereas the position simply omits it.
  const height = isHeightKnown(vertex) ? `${formatHeight(vertex)} m` : missingMark;
  return `    <Placemark>
      <name>${escapeXml(name)}</name>
      <description>E: ${formatCoordinate(vertex.e)} m | N: ${formatCoordinate(vertex.n)} m | Alt: ${height}</description>
      <styleUrl>#vtxStyle</styleUrl>
      <Point><coordinates>${position}</coordinates></Point>
    </Placemark>`;
}
