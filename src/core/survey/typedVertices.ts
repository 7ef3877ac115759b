import { formatDecimal } from '../format/format';
import type { PlaneVertex } from '../records';
import { greatestEasting, isEasting, isNorthing, leastEasting, southernNorthing } from '../systems/utmZones';
import { parseGroupedNumber, parseTypedNumber } from '../typedNumber';
import type { ManualVertex } from './manualSurvey';

/** The vertex that the two fields hold, or what keeps them from being one; neither while a field is empty. */
export function readTypedVertex(eastText: string, northText: string): PlaneVertex | string | undefined {
  if (!eastText.trim() || !northText.trim()) return undefined;
  const join = groupedEasting.test(eastText) ? joinThousands : String;
  const e = readTypedCoordinate(join(eastText));
  const n = readTypedCoordinate(join(northText));
  if (Number.isNaN(e)) return 'E não é um número. Confira se há uma letra ou um sinal no meio.';
  if (Number.isNaN(n)) return 'N não é um número. Confira se há uma letra ou um sinal no meio.';
  if (isEasting(e) && isNorthing(n)) return { e, n };
  if (Math.abs(e) <= 180 && Math.abs(n) <= 180) {
    return 'Parecem graus. Informe E e N em metros UTM.';
  }
  if (isEasting(n) && isNorthing(e)) return 'E e N parecem trocados.';
  return isEasting(e)
    ? 'N não é uma coordenada UTM: vai de 0 a 10.000.000 m.'
    : `E não é uma coordenada UTM: vai de ${formatDecimal(leastEasting, 0)} a ${formatDecimal(greatestEasting, 0)} m.`;
}

/** A unit may follow a typed coordinate, nothing else: "51200O,12" has a letter for a digit. */
const typedCoordinate = /^[+-]?(?:\d{1,3}(?:\s\d{3})+(?:[.,]\d+)?|[\d.,]*\d)\s*m?$/i;

function readTypedCoordinate(text: string): number {
  return typedCoordinate.test(text.trim()) ? parseTypedNumber(text) : Number.NaN;
}

/** "512.345" can't be an easting of 512 m: the mark groups thousands, and does so in the northing beside it, too. */
const groupedEasting = /^\s*\d{3}[.,]\d{3}(?![\d.,])/;
const joinThousands = (text: string) =>
  text.replace(/^\s*\d{1,3}(?:[.,]\d{3})+(?![\d.,])/, (groups) => groups.replace(/[.,]/g, ''));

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
    const joined = line.replace(tornCoordinates, '$1.$2 $3.$4').replace(wholeCoordinates, '$1$3$4$5$6$7');
    const pieces = joined.split(/[;\s]+/).map((piece) => piece.replace(/^,+|,+$/g, ''));
    // A piece that is one number stays whole.
    const tokens = pieces.flatMap((piece) => (Number.isNaN(readNumber(piece)) ? piece.split(',') : piece));
    const vertex = readVertex(pieces) ?? readLongDecimals(pieces) ?? readVertex(tokens);
    if (vertex) vertices.push(vertex);
    else if (/\d/.test(line)) unreadLines.push(index + 1);
  });
  return { vertices, unreadLines };
}

/** "512345,678,7456123,456": commas between the coordinates and within them. */
const tornCoordinates = /(?<!\d)(\d{6}),(\d{1,4}),(\d{5,7}),(\d{1,4})(?!\d)/;

/** "512.345 7.456.123": whole metres with grouped thousands. */
const wholeCoordinates = /(?<![\d.,])(\d{3})([.,])(\d{3})([;,\s]+)(\d{1,2})\2(\d{3})\2(\d{3})(?![\d.,])/;

/**
 * The first number that can be an easting is E, the next one N, and all the rest the name: a point's own number can
 * only be E where no pair further on has a southern northing. A text with digits between the two is a coordinate with a
 * slip in it, as scanned lists have them (82457O8,12).
 */
function readVertex(tokens: string[]): ManualVertex | undefined {
  const values = tokens.map(readNumber);
  const northAfter = (east: number) => tokens.findIndex((token, index) => index > east && /\d/.test(token));
  const eastings = [...values.keys()].filter((index) => isEasting(values[index]!));
  const isOfSouth = (index: number) => values[northAfter(index)]! > southernNorthing;
  const east = eastings.find(isOfSouth) ?? eastings[0] ?? -1;
  const north = northAfter(east);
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
  return vertex && vertex.n >= (mayHoldBoth ? southernNorthing : 100_000) ? vertex : undefined;
}

/** A comma with more than four digits after it separates two coordinates. */
const ungroupedNumber = /^[+-]?\d+(?:\.\d+|,\d{1,4})?$/;

/** A unit may follow the number. */
function readNumber(text: string): number {
  const written = text.replace(/[a-z]+$/i, '');
  const grouped = parseGroupedNumber(written);
  if (grouped !== undefined) return grouped;
  return ungroupedNumber.test(written) ? Number(written.replace(',', '.')) : Number.NaN;
}
