import { formatDecimal } from './format';
import { sidesOf, signedRingArea, valueAround } from './geometry/ring';
import type { LatLon, ParsedData, SurveyPoint } from './records';
import { computeSideDistance, type PlaneVertex } from './ringGeometry';
import { utmToLatLon } from './utmCoordinates';
import { isEasting, isNorthing } from './utmRanges';
import type { VertexSource } from './vertexSources';

/** A typed, pasted or captured perimeter vertex in UTM metres. */
export interface ManualVertex {
  e: number;
  n: number;
  name?: string;
  /** The id of its survey point, once a project was made from it: photos and neighbours are stored under it. */
  id?: string;
  /** How it came about, when it wasn't typed. */
  source?: VertexSource;
}

export type Hemisphere = 'S' | 'N';

/** Stands where measured points name their GNSS solution. */
const typedSolution = 'Manual';

export function vertexName(vertex: ManualVertex, index: number): string {
  return vertex.name?.trim() || `P${index + 1}`;
}

/** The zone number at the start of the text (22S counts as 22), or undefined outside 1 to 60. */
export function parseZoneNumber(text: string): number | undefined {
  const zone = Number.parseInt(text, 10);
  return zone >= 1 && zone <= 60 ? zone : undefined;
}

/** Where the coordinates lie on the globe, or undefined when the zone has no such place. */
export function locateVertex({ e, n }: PlaneVertex, zoneLabel: string): LatLon | undefined {
  if (!Number.isFinite(e) || !Number.isFinite(n)) return undefined;
  const { lat, lon } = utmToLatLon(e, n, zoneLabel);
  return Math.abs(lat) <= 90 && Math.abs(lon) <= 180 ? { lat, lon } : undefined;
}

/** Thousands in groups of three, with a decimal mark of the other kind or with the group mark repeated. */
const groupedNumber = /^[+-]?\d{1,3}(?:(?:\.\d{3})+,\d+|(?:,\d{3})+\.\d+|(?:\.\d{3}){2,}|(?:,\d{3}){2,})$/;

function parseGroupedNumber(text: string): number | undefined {
  if (!groupedNumber.test(text)) return undefined;
  const hasBothMarks = text.includes('.') && text.includes(',');
  const decimalAt = hasBothMarks ? Math.max(text.lastIndexOf('.'), text.lastIndexOf(',')) : text.length;
  return Number(`${text.slice(0, decimalAt).replace(/[.,]/g, '')}.${text.slice(decimalAt + 1)}`);
}

/**
 * The number at the start of a typed text; NaN when there is none. One mark is the decimal mark, comma or
 * point; thousands may be grouped by marks or blanks, and a text that groups them wrongly is no number.
 */
export function parseTypedNumber(text: string): number {
  const joined = text
    .trim()
    .replace(/^[+-]?\d{1,3}(?:\s\d{3})+(?!\d)/, (groups) => groups.replace(/\s/g, ''));
  const written = /^[+-]?[\d.,]*\d/.exec(joined)?.[0] ?? '';
  const grouped = parseGroupedNumber(written);
  if (grouped !== undefined) return grouped;
  if (/[.,].*[.,]/.test(written)) return Number.NaN;
  return Number.parseFloat(joined.replace(',', '.'));
}

/** A comma with more than four digits after it separates two coordinates. A unit may follow the number. */
const writtenNumber = /^([+-]?\d+(?:\.\d+|,\d{1,4})?)[a-z]*$/i;

function readNumber(text: string): number {
  const written = writtenNumber.exec(text)?.[1];
  return parseGroupedNumber(text) ?? Number(written?.replace(',', '.') ?? Number.NaN);
}

/** A unit may follow a typed coordinate, nothing else: "51200O,12" has a letter for a digit. */
const typedCoordinate = /^[+-]?(?:\d{1,3}(?:\s\d{3})+(?:[.,]\d+)?|[\d.,]*\d)\s*m?$/i;

function readTypedCoordinate(text: string): number {
  return typedCoordinate.test(text.trim()) ? parseTypedNumber(text) : Number.NaN;
}

/** The vertex that the two fields hold, or what keeps them from being one; neither while a field is empty. */
export function readTypedVertex(eastText: string, northText: string): PlaneVertex | string | undefined {
  if (!eastText.trim() || !northText.trim()) return undefined;
  const e = readTypedCoordinate(eastText);
  const n = readTypedCoordinate(northText);
  if (Number.isNaN(e)) return 'E não é um número. Confira se há uma letra ou um sinal no meio.';
  if (Number.isNaN(n)) return 'N não é um número. Confira se há uma letra ou um sinal no meio.';
  if (isEasting(e) && isNorthing(n)) return { e, n };
  if (Math.abs(e) <= 180 && Math.abs(n) <= 180) {
    return 'Parecem graus. Informe E e N em metros UTM.';
  }
  if (isEasting(n) && isNorthing(e)) return 'E e N parecem trocados.';
  return isEasting(e)
    ? 'N não é uma coordenada UTM: vai de 0 a 10.000.000 m.'
    : 'E não é uma coordenada UTM: vai de 100.000 a 900.000 m.';
}

/**
 * The first number that can be an easting is E, the next one N, and all the rest the name. A text with digits
 * between the two is a coordinate with a slip in it, as scanned lists have them (82457O8,12).
 */
function readVertex(tokens: string[]): ManualVertex | undefined {
  const values = tokens.map(readNumber);
  const east = values.findIndex(isEasting);
  const north = tokens.findIndex((token, index) => index > east && /\d/.test(token));
  const [e, n] = [values[east], values[north]];
  if (e === undefined || n === undefined || !isNorthing(n)) return undefined;
  const name = tokens.filter((token, index) => token && index !== east && index !== north).join(' ');
  return { e, n, ...(name && { name }) };
}

/**
 * Spreadsheets write as many decimals as they have (700000,12345 8000000,54321). Such a comma is a decimal mark where
 * the northing stands apart from it, not where easting and northing stand on its two sides (234667,8245678 412,5).
 */
function readLongDecimals(pieces: string[]): ManualVertex | undefined {
  const mayHoldBoth = pieces.some((piece) => /^\d{6},\d{7}$/.test(piece));
  const vertex = readVertex(pieces.map((piece) => piece.replace(/^(\d+),(\d{5,})$/, '$1.$2')));
  return vertex && vertex.n >= (mayHoldBoth ? 1_000_000 : 100_000) ? vertex : undefined;
}

interface PastedList {
  vertices: ManualVertex[];
  /** Numbers of the lines, from 1, that hold digits but no vertex. */
  unreadLines: number[];
}

/**
 * One vertex a line: E, N and whatever else as its name. Commas separate fields, except in a line that
 * separates them otherwise and writes its coordinates with decimal commas (234.567,89 8245678,12).
 */
export function parseVertexList(text: string): PastedList {
  const vertices: ManualVertex[] = [];
  const unreadLines: number[] = [];
  text.split(/\r?\n/).forEach((line, index) => {
    const pieces = line.split(/[;\s]+/).map((piece) => piece.replace(/^,+|,+$/g, ''));
    // A piece that is one number stays whole.
    const tokens = pieces.flatMap((piece) => (Number.isNaN(readNumber(piece)) ? piece.split(',') : piece));
    const vertex = readVertex(pieces) ?? readLongDecimals(pieces) ?? readVertex(tokens);
    if (vertex) vertices.push(vertex);
    else if (/\d/.test(line)) unreadLines.push(index + 1);
  });
  return { vertices, unreadLines };
}

/** The sides from vertex to vertex; from three vertices on, the closing one too. */
export function computePathLength(vertices: readonly PlaneVertex[]): number {
  const sides = sidesOf(vertices);
  if (vertices.length < 3) sides.pop();
  return sides.reduce((length, [from, to]) => length + computeSideDistance(from, to), 0);
}

/** The angle inside the ring at each vertex, in degrees, whichever way the ring runs. */
export function computeInternalAngles(ring: readonly PlaneVertex[]): number[] {
  if (ring.length < 3) return [];
  const turn = signedRingArea(ring.map(({ e, n }) => ({ x: e, y: n }))) >= 0 ? 1 : -1;
  return ring.map((vertex, index) => {
    const before = valueAround(ring, index - 1);
    const after = valueAround(ring, index + 1);
    const inE = vertex.e - before.e;
    const inN = vertex.n - before.n;
    const outE = after.e - vertex.e;
    const outN = after.n - vertex.n;
    const deflection = Math.atan2(inE * outN - inN * outE, inE * outE + inN * outN) * (180 / Math.PI);
    return (((180 - turn * deflection) % 360) + 360) % 360;
  });
}

export function formatDistanceCompact(distanceM: number): string {
  return distanceM >= 1000 ? `${formatDecimal(distanceM / 1000, 3)} km` : `${formatDecimal(distanceM, 2)} m`;
}

/** Whole seconds; a rounded-up 60 carries on into the minutes and the degrees. */
export function formatDmsCompact(angleDeg: number): string {
  const totalSeconds = Math.round(angleDeg * 3600);
  const minutes = Math.floor(totalSeconds / 60) % 60;
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${Math.floor(totalSeconds / 3600)}°${twoDigits(minutes)}'${twoDigits(totalSeconds % 60)}"`;
}

export function formatUtmCoordinateSystem(zone: number, hemisphere: Hemisphere): string {
  return `SIRGAS 2000 / UTM zone ${zone}${hemisphere}`;
}

export function buildManualPoints(vertices: readonly ManualVertex[]): SurveyPoint[] {
  return vertices.map((vertex, index) => ({
    id: vertex.id ?? `man_${index}`,
    name: vertexName(vertex, index),
    e: vertex.e,
    n: vertex.n,
    h: 0,
    solution: typedSolution,
    pdop: 0,
    hrms: 0,
    vrms: 0,
    source: vertex.source ?? 'typed',
  }));
}

/** Throws below three vertices; the message is for the user. */
export function buildManualSurvey(
  vertices: ManualVertex[],
  zone: number,
  hemisphere: Hemisphere,
  name = 'Projeto Manual',
): ParsedData {
  if (vertices.length < 3) throw new Error('São necessários pelo menos 3 vértices para criar um projeto.');
  return {
    info: { name, coordinateSystem: formatUtmCoordinateSystem(zone, hemisphere), distanceUnit: 'm' },
    points: buildManualPoints(vertices),
    format: 'LS7',
  };
}

interface TypedSurvey {
  zone: number;
  hemisphere: Hemisphere;
  vertices: ManualVertex[];
}

/** What was typed for a survey, so that it can be corrected; nothing for a survey that came about otherwise. */
export function readManualSurvey({ info, points }: ParsedData): TypedSurvey | undefined {
  const [, zone, hemisphere] = /^SIRGAS 2000 \/ UTM zone (\d{1,2})([NS])$/.exec(info.coordinateSystem) ?? [];
  if (!zone || !points.every(({ solution }) => solution === typedSolution)) return undefined;
  return {
    zone: Number(zone),
    hemisphere: hemisphere as Hemisphere,
    vertices: points.map(({ id, name, e, n, source }) => ({ id, name, e, n, source })),
  };
}
