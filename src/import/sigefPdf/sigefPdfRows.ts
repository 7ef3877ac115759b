import { parseLocaleNumber } from '../rawPoints';
import { ImportParseError } from '../results';
import { findLetter, parseAngle } from '../writtenAngles';
import type { PdfTextLine } from './sigefPdfText';

/** One line of a memorial's vertex table: a vertex and the side that leaves it. */
export interface SigefVertexRow {
  fromCode: string;
  toCode: string;
  /** Signed degrees, SIRGAS 2000. */
  lon: number;
  lat: number;
  altitude: number;
  confrontante?: string;
  page: number;
}

const codePart = '[A-Z0-9._/]+';
const code = `[A-Z0-9][A-Z0-9._/]*(?:-${codePart})+`;
/** No number ends in the middle of a longer one. */
const numberEnd = '(?![.,]?\\d)';
const sign = '[+\\-−]?\\s*';
const metres = `${sign}(?:\\d{1,3}(?:\\.\\d{3})+,\\d+|\\d+(?:[.,]\\d+)?)${numberEnd}`;
const degrees = `${sign}\\d{1,3}\\s*[°º˚]\\s*`;
const seconds = `\\d{1,2}(?:[.,]\\d+)?${numberEnd}\\s*["”″]?`;
const plainAngle = `${degrees}\\d{1,2}\\s*['’′]\\s*${seconds}`;
const angle = `[NSEWLO]\\s*${plainAngle}|${plainAngle}(?:\\s*[NSEWLO]\\b)?`;
const azimuth = `${degrees}\\d{1,2}(?:[.,]\\d+)?\\s*['’′]\\s*(?:${seconds})?`;

const vertexRowPattern = new RegExp(
  `^(${code})\\s+(${angle})\\s*(${angle})\\s*(${metres})\\s+(${code})\\s+${azimuth}\\s*(${metres})(.*)$`,
  'i',
);
const vertexStartPattern = new RegExp(`^${code}\\b`, 'i');

/** Neighbour texts stand right of this share of the page's width. */
const neighbourColumn = 0.64;
const footerPattern = /^(?:P[áa]gina|Este Memorial|CERTIFICA[ÇC][ÃA]O)/i;

/** The vertex table over all pages. Throws an ImportParseError for a vertex line that cannot be read. */
export function collectVertexRows(pages: readonly (readonly PdfTextLine[])[]): SigefVertexRow[] {
  return pages.flatMap(collectPageRows);
}

function collectPageRows(lines: readonly PdfTextLine[]): SigefVertexRow[] {
  const rows: SigefVertexRow[] = [];
  /** Lines of neighbour texts since the last line of another kind. */
  let parts: PdfTextLine[] = [];
  let above: PdfTextLine | undefined;
  for (const line of lines) {
    const row = parseVertexRow(line);
    if (!row && line.xMin >= neighbourColumn * line.pageWidth) {
      if (!footerPattern.test(line.text)) parts.push(line);
      continue;
    }
    const ownParts = row ? findPartsBelowBorder(above, parts, line) : [];
    appendNeighbour(rows.at(-1), parts.slice(0, parts.length - ownParts.length));
    if (row) {
      row.confrontante = joinTexts([...ownParts.map(({ text }) => text), row.confrontante]);
      rows.push(row);
    }
    parts = [];
    above = line;
  }
  appendNeighbour(rows.at(-1), parts);
  return rows;
}

/**
 * Which of the neighbour texts above a row belong to it: a long text runs over several lines, and its row stands
 * beside the first or in the middle of them. The widest gap is the border between two cells of the table.
 */
function findPartsBelowBorder(
  above: PdfTextLine | undefined,
  parts: readonly PdfTextLine[],
  row: PdfTextLine,
): readonly PdfTextLine[] {
  const lowest = parts.at(-1);
  if (!above || !lowest) return [];
  const gaps = [above, ...parts].map(({ y }, i) => y - (parts[i] ?? row).y);
  const widest = Math.max(...gaps);
  return widest > (lowest.y - row.y) * clearlyWider ? parts.slice(gaps.indexOf(widest)) : [];
}

const clearlyWider = 1.1;

const joinTexts = (texts: readonly (string | undefined)[]) =>
  texts.filter(Boolean).join(' ').replace(/\s+/g, ' ') || undefined;

function appendNeighbour(row: SigefVertexRow | undefined, parts: readonly PdfTextLine[]): void {
  if (row) row.confrontante = joinTexts([row.confrontante, ...parts.map(({ text }) => text)]);
}

/** None for a line of another kind. */
function parseVertexRow({ text, page }: PdfTextLine): SigefVertexRow | undefined {
  const match = vertexRowPattern.exec(text);
  if (!match) {
    const isVertex = vertexStartPattern.test(text) && (text.match(/[°º˚]/g)?.length ?? 0) >= 2;
    if (!isVertex) return undefined;
    throw new ImportParseError(
      'INVALID_NUMBER',
      `Não foi possível interpretar uma linha de vértice na página ${page}.`,
    );
  }
  const [, fromCode = '', lonText = '', latText = '', altitudeText = '', toCode = '', ...others] = match;
  const [distanceText = '', neighbour = ''] = others;
  const lon = parseDmsAngle(lonText, 'lon');
  const lat = parseDmsAngle(latText, 'lat');
  const altitude = parseMetres(altitudeText);
  const distance = parseMetres(distanceText);
  if (![lon, lat, altitude, distance].every(Number.isFinite) || distance < 0) {
    throw new ImportParseError(
      'INVALID_NUMBER',
      `A linha de vértice da página ${page} possui coordenada, altitude ou distância inválida.`,
    );
  }
  const confrontante = neighbour.trim().replace(/\s+/g, ' ') || undefined;
  return { fromCode, toCode, lon, lat, altitude, confrontante, page };
}

const parseMetres = (text: string) => parseLocaleNumber(text.replace(/\s/g, '').replace('−', '-'));

/** Signed degrees; NaN when the text is no latitude or longitude. */
export function parseDmsAngle(text: string, kind: 'lat' | 'lon'): number {
  const letter = findLetter(text)?.toUpperCase();
  const isOfKind = !letter || (kind === 'lat' ? 'NS' : 'EWLO').includes(letter);
  return isOfKind ? parseAngle(text, kind) : Number.NaN;
}
