import { nameFirst } from '../../core/texts';
import { hasPosition, type PointField, parseLocaleNumber, rawPointOf } from '../rawPoints';
import type { ImportIssue } from '../results';
import { isCommentLine } from './csvLines';

/** What tells that only a part of a list arrived. */

/**
 * Programs fill up fields with fewer of these characters: so many in a row are a block that never reached the card.
 */
export const leastLostCharacters = 256;
const lostStretch = `\0`.repeat(leastLostCharacters);

export const noticeLostStretch = (text: string): ImportIssue[] =>
  text.includes(lostStretch)
    ? [
        {
          code: 'INCOMPLETE_FILE',
          message:
            'Um trecho do arquivo está apagado e faltam pontos. Exporte-o de novo na coletora e importe-o outra vez.',
        },
      ]
    : [];

/** Takes out every such block with the two lines that it tore: what is left of them would pass for points. */
export function dropLostStretches(text: string): string {
  const kept: string[] = [];
  let from = 0;
  for (let at = text.indexOf(lostStretch); at >= 0; at = text.indexOf(lostStretch, from)) {
    kept.push(text.slice(from, Math.max(from, lineStart(text, at))));
    let end = at;
    while (text[end] === '\0') end++;
    from = lineEnd(text, end);
  }
  return kept.length > 0 ? kept.join('') + text.slice(from) : text;
}

const isLineBreak = (character: string | undefined) => character === '\n' || character === '\r';

function lineStart(text: string, at: number): number {
  let start = at;
  while (start > 0 && !isLineBreak(text[start - 1])) start--;
  return start;
}

function lineEnd(text: string, at: number): number {
  let end = at;
  while (end < text.length && !isLineBreak(text[end])) end++;
  return end;
}

/** Warns of points whose names begin as comments do: without a word a perimeter would lack their corners. */
export function findCommentedPoints(
  text: string,
  splitLine: (line: string) => string[],
  columns: readonly [PointField, number][],
): ImportIssue[] {
  const points = text
    .split(/[\r\n]+/)
    .filter((line) => /\d/.test(line) && isCommentLine(line))
    .map((line) => rawPointOf(splitLine(line), columns))
    .filter(hasPosition);
  if (points.length === 0) return [];
  const names = points.map(({ name }) => `"${name ?? ''}"`);
  return [
    {
      code: 'INCOMPLETE_FILE',
      message: `Linhas que começam com #, *, ! ou $ são comentários e ficaram de fora: ${nameFirst(names)}. Se forem pontos, mude os nomes no arquivo e importe de novo.`,
    },
  ];
}

/** Lines above the last one that show what a whole one is like. */
const sampleSize = 20;

const decimalsOf = (cell: string) => /^[+-]?\d+[.,](\d+)$/.exec(cell)?.[1]?.length ?? 0;

/**
 * Whether a cell was cut off: it is empty where all others are filled, half a word of theirs, a number with fewer
 * decimals, or half a clock time.
 */
function isCutCell(cell: string, others: readonly string[]): boolean {
  const [first = ''] = others;
  if (!cell) return others.every(Boolean);
  const isHalfOf = (other: string) =>
    other.startsWith(cell) && /^\p{L}{2}/u.test(other.slice(cell.length - 1));
  const isConstant = others.every((other) => other === first);
  if (!others.includes(cell) && (others.some(isHalfOf) || (isConstant && first.startsWith(cell))))
    return true;
  const decimals = decimalsOf(first);
  if (decimals > 0 && others.every((other) => decimalsOf(other) === decimals)) {
    return Number.isFinite(parseLocaleNumber(cell)) && decimalsOf(cell) < decimals;
  }
  const isClock = /\d[:/-]\d\d/.test(first) && others.every(({ length }) => length === first.length);
  return isClock && cell.length < first.length;
}

/**
 * Warns when the file ends in the middle of a line, which then has fewer columns than any other point, or half a last
 * cell. Most collectors write ten to forty columns behind the coordinates.
 */
export function findCutLine(
  text: string,
  lines: readonly string[],
  splitLine: (line: string) => string[],
  columns: readonly [PointField, number][],
): ImportIssue[] {
  if (/[\r\n]\s*$/.test(text.slice(-200))) return [];
  const [last, ...others] = lines
    .slice(-1 - sampleSize)
    .map(splitLine)
    .reverse();
  if (!last || others.length === 0 || !isCutLine(last, others, columns)) return [];
  const name = rawPointOf(last, columns).name;
  return [
    {
      code: 'INCOMPLETE_FILE',
      message: `A última linha do arquivo parece cortada${name ? ` (ponto "${name}")` : ''}. Confira as coordenadas e se faltam pontos.`,
      pointName: name === undefined ? undefined : String(name),
    },
  ];
}

function isCutLine(
  last: readonly string[],
  others: readonly string[][],
  columns: readonly [PointField, number][],
): boolean {
  const positions = columns.filter(([field]) => ['e', 'n', 'lat', 'lon', 'h'].includes(field));
  const lacksPosition = positions.some(([, column]) => column >= last.length && others[0]?.[column]);
  if (lacksPosition) return true;
  const places = positions.filter(([field]) => field !== 'h');
  const isPoint = (cells: readonly string[]) =>
    places.filter(([, column]) => Number.isFinite(parseLocaleNumber(cells[column]))).length >= 2;
  const points = others.filter(isPoint);
  // A list that breaks off in its first point is compared with its header.
  const whole = points.length > 0 ? points : others;
  return isPoint(last) && (whole.every(({ length }) => length > last.length) || endsInCutCell(last, points));
}

const endsInCutCell = (line: readonly string[], points: readonly string[][]) =>
  points.length > 1 &&
  points.every(({ length }) => length === line.length) &&
  isCutCell(
    line.at(-1) ?? '',
    points.map((cells) => cells.at(-1) ?? ''),
  );
