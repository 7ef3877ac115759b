/*
 * Writes two semicolon-separated tables for spreadsheets: the perimeter with its totals, and the
 * list of survey points. Each table is described by an array of columns, and writeTable turns such
 * an array and its rows into lines. The column functions do the number format and the escaping,
 * because writeTable joins their results as they are. Both builders put the byte order mark before
 * the first line.
 */
import { escapeCsvCell } from '../core/format/escapeText';
import { squareMetresPerHectare } from '../core/format/format';
import type { MemorialModel, MemorialSegment, SurveyPoint } from '../core/records';
import { pointHasGnssData } from '../core/survey/gnssSolution';
import { countHeightDecimals, isHeightKnown } from '../core/survey/vertexHeights';

/** Decimal comma, no grouping: spreadsheets set to Brazilian conventions read it as a number. */
function csvNumber(value: number, decimals: number): string {
  // toFixed writes a single point and no grouping, so replacing the first match is enough: 1234.5
  // with 2 decimals gives "1234,50".
  return value.toFixed(decimals).replace('.', ',');
}

/** Without it a spreadsheet on Windows takes the accents for other letters. */
const byteOrderMark = '\ufeff';

/** A number nobody knows leaves its cell empty: as 0 it would count in every mean. */
const csvHeight = (point: SurveyPoint) =>
  isHeightKnown(point) ? csvNumber(point.h, countHeightDecimals(point)) : '';
/**
 * Zero, negative values and NaN all fail the comparison and leave the cell empty; 0.0123 gives
 * "0,0123".
 */
const csvQuality = (value: number) => (value > 0 ? csvNumber(value, 4) : '');

/**
 * Title and cell stand in one object, so a column can be moved or added without the heading
 * slipping out of step. Titles are not escaped and must hold no semicolon.
 */
interface CsvColumn<Row> {
  title: string;
  /** An escaped text or a number. */
  write: (row: Row) => string;
}

interface PerimeterRow {
  number: number;
  vertex: SurveyPoint;
  /** The one that starts at the vertex. */
  side: MemorialSegment | undefined;
}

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
  // Pairs by position, so segments[i] must start at vertices[i]. With four vertices P4 gets the
  // fourth side, the one that closes the perimeter; if there are fewer sides, the cells for
  // distance, azimuth and neighbour have no value to show.
  const rows = vertices.map((vertex, i) => ({ number: i + 1, vertex, side: segments[i] }));
  // The empty line parts the table from the totals, which are pairs of label and value. An area of
  // 25000 m² gives "25000,0000" and then "2,5000" in hectares.
  const lines = [
    ...writeTable(perimeterColumns, rows),
    '',
    `Sistema de Coordenadas;${escapeCsvCell(coordinateSystem)}`,
    `Área Total (m²);${csvNumber(area, 4)}`,
    `Área Total (ha);${csvNumber(area / squareMetresPerHectare, 4)}`,
    `Perímetro (m);${csvNumber(perimeter, 2)}`,
  ];
  return byteOrderMark + lines.join('\n');
}

function writeTable<Row>(columns: readonly CsvColumn<Row>[], rows: readonly Row[]): string[] {
  return [
    columns.map(({ title }) => title).join(';'),
    ...rows.map((row) => columns.map(({ write }) => write(row)).join(';')),
  ];
}

/**
 * N comes before E here, the other way round than in the perimeter table, so a reader that goes by
 * position must treat the two files differently.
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
  // The whole sentence is escaped as one cell and comes first, which puts the column titles on the
  // second line.
  const lines = [
    escapeCsvCell(`Sistema de Coordenadas: ${coordinateSystem}`),
    ...writeTable(pointColumns, points),
  ];
  return byteOrderMark + lines.join('\n');
}
