/*
 * Turns a computed survey into text for other programs: two semicolon-separated CSV tables and a
 * KML document. Each table is a list of columns, and writeTable runs the rows through them, so the
 * order of the list is the order of the cells. buildKml converts the vertices to degrees once and
 * uses the same positions for the ring and for the vertex placemarks. The builders return strings
 * and leave the delivery to their caller.
 */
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
  squareMetresPerHectare,
} from '../core/format';
import { pointHasGnssData } from '../core/gnssSolution';
import type { MemorialModel, MemorialSegment, PropertyInfo, SurveyPoint } from '../core/records';
import { nameVertex } from '../core/vertexNames';
import { countHeightDecimals, formatHeight, isHeightKnown } from '../core/vertexSources';
import { settings } from '../platform/settings';

/** Decimal comma, no grouping: spreadsheets set to Brazilian conventions read it as a number. */
function csvNumber(value: number, decimals: number): string {
  // toFixed writes one point and no grouping, so a single replacement is enough: 685000 with 3
  // decimals gives 685000,000.
  return value.toFixed(decimals).replace('.', ',');
}

/** Without it a spreadsheet on Windows takes the accents for other letters. */
const byteOrderMark = '\ufeff';

/** A number nobody knows leaves its cell empty: as 0 it would count in every mean. */
const csvHeight = (point: SurveyPoint) =>
  isHeightKnown(point) ? csvNumber(point.h, countHeightDecimals(point)) : '';
/**
 * Zero, a negative value and NaN all fail the comparison and leave the cell empty; 0.0123 gives
 * 0,0123.
 */
const csvQuality = (value: number) => (value > 0 ? csvNumber(value, 4) : '');

interface CsvColumn<Row> {
  title: string;
  /** An escaped text or a number. */
  write: (row: Row) => string;
}

/**
 * Joins the cells as they come, so a `write` that returned raw text with a semicolon would shift
 * the cells after it. Without rows the line of titles still stands.
 */
function writeTable<Row>(columns: readonly CsvColumn<Row>[], rows: readonly Row[]): string[] {
  return [
    columns.map(({ title }) => title).join(';'),
    ...rows.map((row) => columns.map(({ write }) => write(row)).join(';')),
  ];
}

interface PerimeterRow {
  number: number;
  vertex: SurveyPoint;
  /** The one that starts at the vertex. */
  side: MemorialSegment | undefined;
}

/**
 * The azimuth is escaped because its seconds end in a double quote, which would otherwise upset
 * the quoting: 090°00'00.0000" is written as "090°00'00.0000""".
 */
const perimeterColumns: readonly CsvColumn<PerimeterRow>[] = [
  { title: 'Vértice', write: ({ number }) => `P${number}` },
  { title: 'Nome', write: ({ vertex }) => escapeCsvCell(vertex.name) },
  { title: 'E (m)', write: ({ vertex }) => csvNumber(vertex.e, 3) },
  { title: 'N (m)', write: ({ vertex }) => csvNumber(vertex.n, 3) },
  { title: 'Altitude (m)', write: ({ vertex }) => csvHeight(vertex) },
  { title: 'Distância até próximo (m)', write: ({ side }) => (side ? csvNumber(side.distance, 2) : '') },
  { title: 'Azimute', write: ({ side }) => escapeCsvCell(side?.azimuthDMS) },
  { title: 'Confrontante', write: ({ side }) => escapeCsvCell(side?.confrontante.trim()) },
];

/** The perimeter, then its totals. */
export function buildPerimeterCsv(polygon: MemorialModel, coordinateSystem: string): string {
  const { vertices, segments, area, perimeter } = polygon;
  // Pairs by position: segments[i] has to be the side that starts at vertices[i]. Numbers count
  // from 1, so the first row is P1.
  const rows = vertices.map((vertex, i) => ({ number: i + 1, vertex, side: segments[i] }));
  // Hectares are derived from the square metres, so 10000 m² gives 1,0000. The empty line parts
  // the totals from the table.
  const lines = [
    ...writeTable(perimeterColumns, rows),
    '',
    `Sistema de Coordenadas;${escapeCsvCell(coordinateSystem)}`,
    `Área Total (m²);${csvNumber(area, 4)}`,
    `Área Total (ha);${csvNumber(area / squareMetresPerHectare, 4)}`,
    `Perímetro (m);${csvNumber(perimeter, 2)}`,
  ];
  // The mark has to be the very first character of the file to be read as a mark.
  return byteOrderMark + lines.join('\n');
}

/**
 * Northing stands before easting here, the other way round than in the perimeter table. The
 * solution depends on whether the point has GNSS data at all, while PDOP, HRMS and VRMS each stay
 * empty by their own value.
 */
const pointColumns: readonly CsvColumn<SurveyPoint>[] = [
  { title: 'Nome', write: ({ name }) => escapeCsvCell(name) },
  { title: 'N (m)', write: ({ n }) => csvNumber(n, 3) },
  { title: 'E (m)', write: ({ e }) => csvNumber(e, 3) },
  { title: 'Altitude (m)', write: csvHeight },
  { title: 'Solução', write: (point) => escapeCsvCell(pointHasGnssData(point) ? point.solution : '') },
  { title: 'PDOP', write: ({ pdop }) => csvQuality(pdop) },
  { title: 'HRMS (m)', write: ({ hrms }) => csvQuality(hrms) },
  { title: 'VRMS (m)', write: ({ vrms }) => csvQuality(vrms) },
  { title: 'Data', write: ({ date }) => escapeCsvCell(date) },
  { title: 'Hora', write: ({ time }) => escapeCsvCell(time) },
];

/** Every point of the survey with its GNSS quality. */
export function buildPointsCsv(points: readonly SurveyPoint[], coordinateSystem: string): string {
  const lines = [
    `Sistema de Coordenadas: ${escapeCsvCell(coordinateSystem)}`,
    ...writeTable(pointColumns, points),
  ];
  return byteOrderMark + lines.join('\n');
}

/** KML writes colours as alpha, blue, green, red; this is #1e40af. */
const kmlBlue = 'af401e';

/** Viewers show it as HTML: markup in an imported name has to stay text. */
function describeProperty(
  { area, perimeter }: MemorialModel,
  info: PropertyInfo,
  coordinateSystem: string,
): string {
  const facts = [
    ['Imóvel:', info.nomeImovel || 'Imóvel'],
    ['Proprietário:', formatTextOrDash(info.proprietario)],
    ['Matrícula:', formatTextOrDash(info.matricula)],
    ['Município/UF:', formatPlace(info)],
    ['Sistema de Coordenadas:', coordinateSystem],
    ['Área Total:', formatArea(area)],
    ['Perímetro:', formatDistance(perimeter)],
    ['Técnico:', `${formatTextOrDash(info.tecnico)} — ${formatCreaNumber(formatTextOrDash(info.crea))}`],
  ] as const;
  // Only the values are escaped: the labels are fixed texts, and the tags have to work as tags.
  // This comes before the CDATA escaping in buildKml, so a `]]>` in a name is already `]]&gt;` by
  // then.
  return facts.map(([label, value]) => `<b>${label}</b> ${escapeHtml(value)}`).join('<br/>\n');
}

/**
 * `position` is the finished coordinate text from buildKml, which puts the vertex exactly on its
 * corner of the ring.
 */
function renderVertexPlacemark(polygon: MemorialModel, index: number, position: string): string {
  const vertex = polygon.vertices[index]!;
  // The description says openly that a height is missing, while the position just goes without its
  // third number.
  const height = isHeightKnown(vertex) ? `${formatHeight(vertex)} m` : missingMark;
  return `    <Placemark>
      <name>${escapeXml(nameVertex(polygon, index, vertex.name))}</name>
      <description>E: ${formatCoordinate(vertex.e)} m | N: ${formatCoordinate(vertex.n)} m | Alt: ${height}</description>
      <styleUrl>#vtxStyle</styleUrl>
      <Point><coordinates>${position}</coordinates></Point>
    </Placemark>`;
}

/** The perimeter and its vertices for globe and map viewers. */
export function buildKml(polygon: MemorialModel, info: PropertyInfo, coordinateSystem: string): string {
  const { vertices } = polygon;
  // The zone comes from this text, not from the points: the same metres read in zone 23 lie about
  // 6° east of zone 22.
  const system = readCoordinateSystem(coordinateSystem);
  const positions = vertices.map((vertex) => {
    const { lat, lon } = surveyToLatLon(vertex, system);
    const height = isHeightKnown(vertex) ? `,${vertex.h.toFixed(countHeightDecimals(vertex))}` : '';
    // KML wants longitude before latitude, a decimal point, and commas only between the parts.
    // Eight decimals of a degree are about a millimetre on the ground.
    return `${lon.toFixed(8)},${lat.toFixed(8)}${height}`;
  });
  const property = info.nomeImovel || 'Imóvel';
  // The first position is repeated at the end because a KML ring has to be closed. The two digits
  // before kmlBlue are the alpha: ff is opaque, and 33, or 51 of 255, lets a fifth of the fill
  // show. Names in plain elements are escaped as XML, while the descriptions in CDATA follow their
  // own rule.
  return `<?xml version="1.0" encoding="UTF-8"?>
<kml xmlns="http://www.opengis.net/kml/2.2" xmlns:gx="http://www.google.com/kml/ext/2.2">
  <Document>
    <name>${escapeXml(property)}</name>
    <description><![CDATA[${escapeCdata(describeProperty(polygon, info, coordinateSystem))}]]></description>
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
      <description><![CDATA[Área: ${formatArea(polygon.area)} · Perímetro: ${formatDistance(polygon.perimeter)}]]></description>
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
${vertices.map((_, i) => renderVertexPlacemark(polygon, i, positions[i]!)).join('\n')}
  </Document>
</kml>`;
}
