import { readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { escapeCdata, escapeCsvCell, escapeHtml, escapeXml } from '../core/escapeText';
import {
  formatArea,
  formatCoordinate,
  formatCreaNumber,
  formatDistance,
  formatPlace,
  formatTextOrDash,
  missingMark,
} from '../core/format';
import { pointHasGnssData } from '../core/gnssSolution';
import type { MemorialModel, PropertyInfo, SurveyPoint } from '../core/records';
import { nameVertex } from '../core/vertexNames';
import { countHeightDecimals, formatHeight, isHeightKnown } from '../core/vertexSources';
import { settings } from '../platform/settings';

/** Decimal comma, no grouping: spreadsheets set to Brazilian conventions read it as a number. */
function csvNumber(value: number, decimals: number): string {
  return value.toFixed(decimals).replace('.', ',');
}

/** Without it a spreadsheet on Windows takes the accents for other letters. */
const byteOrderMark = '\ufeff';

/** A number nobody knows leaves its cell empty: as 0 it would count in every mean. */
const csvHeight = (point: SurveyPoint) =>
  isHeightKnown(point) ? csvNumber(point.h, countHeightDecimals(point)) : '';
const csvQuality = (value: number) => (value > 0 ? csvNumber(value, 4) : '');

/** The perimeter with the side that starts at each vertex, then its totals. */
export function buildPerimeterCsv(polygon: MemorialModel, coordinateSystem: string): string {
  const { vertices, segments, area, perimeter } = polygon;
  return [
    `${byteOrderMark}Vértice;Nome;E (m);N (m);Altitude (m);Distância até próximo (m);Azimute;Confrontante`,
    ...vertices.map((vertex, i) => {
      const side = segments[i];
      return [
        `P${i + 1}`,
        escapeCsvCell(vertex.name),
        csvNumber(vertex.e, 3),
        csvNumber(vertex.n, 3),
        csvHeight(vertex),
        side ? csvNumber(side.distance, 2) : '',
        escapeCsvCell(side?.azimuthDMS),
        escapeCsvCell(side?.confrontante.trim()),
      ].join(';');
    }),
    '',
    `Sistema de Coordenadas;${escapeCsvCell(coordinateSystem)}`,
    `Área Total (m²);${csvNumber(area, 4)}`,
    `Área Total (ha);${csvNumber(area / 10_000, 4)}`,
    `Perímetro (m);${csvNumber(perimeter, 2)}`,
  ].join('\n');
}

/** Every point of the survey with its GNSS quality. */
export function buildPointsCsv(points: readonly SurveyPoint[], coordinateSystem: string): string {
  return [
    `${byteOrderMark}Sistema de Coordenadas: ${escapeCsvCell(coordinateSystem)}`,
    'Nome;N (m);E (m);Altitude (m);Solução;PDOP;HRMS (m);VRMS (m);Data;Hora',
    ...points.map((point) =>
      [
        escapeCsvCell(point.name),
        csvNumber(point.n, 3),
        csvNumber(point.e, 3),
        csvHeight(point),
        escapeCsvCell(pointHasGnssData(point) ? point.solution : ''),
        ...[point.pdop, point.hrms, point.vrms].map(csvQuality),
        escapeCsvCell(point.date),
        escapeCsvCell(point.time),
      ].join(';'),
    ),
  ].join('\n');
}

/** KML writes colours as alpha, blue, green, red; this is #1e40af. */
const kmlBlue = 'af401e';

/** The perimeter and its vertices for globe and map viewers. */
export function buildKml(polygon: MemorialModel, info: PropertyInfo, coordinateSystem: string): string {
  const { vertices, area, perimeter } = polygon;
  const system = readCoordinateSystem(coordinateSystem);
  const positions = vertices.map((vertex) => {
    const { lat, lon } = surveyToLatLon(vertex, system);
    const height = isHeightKnown(vertex) ? `,${vertex.h.toFixed(countHeightDecimals(vertex))}` : '';
    return `${lon.toFixed(8)},${lat.toFixed(8)}${height}`;
  });
  const property = info.nomeImovel || 'Imóvel';
  const totals = { area: formatArea(area), perimeter: formatDistance(perimeter) };
  const facts = [
    ['Imóvel:', property],
    ['Proprietário:', formatTextOrDash(info.proprietario)],
    ['Matrícula:', formatTextOrDash(info.matricula)],
    ['Município/UF:', formatPlace(info)],
    ['Sistema de Coordenadas:', coordinateSystem],
    ['Área Total:', totals.area],
    ['Perímetro:', totals.perimeter],
    ['Técnico:', `${formatTextOrDash(info.tecnico)} — ${formatCreaNumber(formatTextOrDash(info.crea))}`],
  ] as const;
  // Viewers show the description as HTML: markup in an imported name has to stay text.
  const description = facts.map(([label, value]) => `<b>${label}</b> ${escapeHtml(value)}`).join('<br/>\n');

  const vertexPlacemarks = vertices.map((vertex, i) => {
    const { name, e, n } = vertex;
    const height = isHeightKnown(vertex) ? `${formatHeight(vertex)} m` : missingMark;
    return `    <Placemark>
      <name>${escapeXml(nameVertex(polygon, i, name))}</name>
      <description>E: ${formatCoordinate(e)} m | N: ${formatCoordinate(n)} m | Alt: ${height}</description>
      <styleUrl>#vtxStyle</styleUrl>
      <Point><coordinates>${positions[i]}</coordinates></Point>
    </Placemark>`;
  });
  return `<?xml version="1.0" encoding="UTF-8"?>
<kml xmlns="http://www.opengis.net/kml/2.2" xmlns:gx="http://www.google.com/kml/ext/2.2">
  <Document>
    <name>${escapeXml(property)}</name>
    <description><![CDATA[${escapeCdata(description)}]]></description>
    <Style id="polyStyle">
      <LineStyle><color>ff${kmlBlue}</color><width>3</width></LineStyle>
      <PolyStyle><color>33${kmlBlue}</color><fill>1</fill></PolyStyle>
    </Style>
    <Style id="vtxStyle">
      <IconStyle>
        <color>ff${kmlBlue}</color>
        <scale>0.8</scale>
        <Icon><href>${escapeXml(settings.kmlVertexIconUrl)}</href></Icon>
      </IconStyle>
      <LabelStyle><color>ff${kmlBlue}</color><scale>0.7</scale></LabelStyle>
    </Style>
    <Placemark>
      <name>${escapeXml(property)} — Perímetro</name>
      <description><![CDATA[Área: ${totals.area} · Perímetro: ${totals.perimeter}]]></description>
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
    </Placemark>
${vertexPlacemarks.join('\n')}
  </Document>
</kml>`;
}
